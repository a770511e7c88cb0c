/*
 * Keeps the list of friends in step with the server and offers whispers, letters and removal for
 * each of them. Packets are read into immutable models, and Put or Fill passes them through Sort,
 * so a friend who comes online moves up at once. Rows draw one model and send requests; they do
 * not change the list themselves. A timer in the row keeps the offline time current between
 * packets.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A friend, and for how long they have been offline.</summary>
public sealed record SocialFriendModel(uint Id, string Name, CharacterClassData ClassData, bool Online, OfflineTimer OfflineTime) : IHasId
{
    /// <summary>
    /// Arguments are evaluated from left to right, so their order here is the order of the fields
    /// in the packet.
    /// </summary>
    public static SocialFriendModel Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetString(), packet.GetCharacterClass(), packet.GetBool(), new(packet.GetInt32()));
}

/// <summary>The page of friends: first those online, then the others, the most recently online first.</summary>
public sealed class UIFriendList : SocialList<SocialFriendModel>
{
    protected override Element MakeRow() => new UISocialFriend(this);
    protected override EmptyState MakeEmpty() => new(Icon.People, T("No friends yet"), T("Add one by name, or from the menu of a player."));

    protected override Footer MakeFooter() => new(new Button(Icon.AddPerson, T("Add friend"))
    {
        Name = "AddFriend", Kind = ButtonKind.Primary,
        Clicked = () => AskForName(T("Add friend"), T("Add"),
            PacketCode.SOCIAL_FRIEND_ADD, PacketCode.SOCIAL_FRIEND_LIST, PacketCode.SOCIAL_FRIEND_REMOVE),
    });

    /// <summary>
    /// True sorts above false in descending order. A friend online, one away for 60 seconds and one
    /// away for 3600 come out in just that order.
    /// </summary>
    protected override IEnumerable<SocialFriendModel> Sort(IEnumerable<SocialFriendModel> models) =>
        models.OrderByDescending(static friend => friend.Online).ThenBy(static friend => friend.OfflineTime.Get());

    protected override void OnCreate()
    {
        On(PacketCode.SOCIAL_FRIEND_LIST, packet => Fill(packet.List(packet.GetInt32(), SocialFriendModel.Read)));
        On(PacketCode.SOCIAL_FRIEND_ADD, HandleFriendAdd);
        On(PacketCode.SOCIAL_FRIEND_REMOVE, packet => { if (packet.GetSuccess()) Remove(packet.GetUInt32()); });
        On(PacketCode.SOCIAL_FRIEND_STATE, HandleFriendState);
    }

    /// <summary>
    /// Runs for the answer to adding a friend. A refusal ends it before the friend is read, and
    /// only a success shows the message.
    /// </summary>
    void HandleFriendAdd(InPacket packet)
    {
        if (!SocialResults.FriendAdd.CheckResult(packet)) return;
        var friend = SocialFriendModel.Read(packet);
        Put(friend);
        PopUp.Show(SocialResults.Title, T(1916, "{0} is on your list of friends now.", friend.Name.ToSafeName()));
    }

    /// <summary>
    /// The packet carries a whole friend, not just the new state. A friend who is not in the list
    /// yet is added, without a message.
    /// </summary>
    void HandleFriendState(InPacket packet)
    {
        var friend = SocialFriendModel.Read(packet);
        // By design, this packet does not change the class of a friend who is already in the list.
        Put(Find(friend.Id) is { } known ? friend with { ClassData = known.ClassData } : friend);
    }

    sealed class UISocialFriend(UIFriendList list) : Composite, IRow<SocialFriendModel>
    {
        /// <summary>Seconds between updates of a friend's offline time.</summary>
        const double REFRESH = 20;

        SocialFriendModel _friend = null!;
        ListEntry _entry = null!;
        Portrait _stateImage = null!;
        Button _whisperButton = null!;

        protected override Element Layout() => _entry = new ListEntry(_stateImage = new Portrait())
        {
            LineIcon = Icon.Lozenge,
            Right =
            [
                _whisperButton = RowButton("Whisper", Icon.Chat, T("Whisper"), HandleClickWhisper),
                RowButton("Write", Icon.Mail, T("Write a letter"), () => Channels.WriteMail.Invoke(_friend.Name)),
                RowButton("Remove", Icon.RemovePerson, T(914, "Remove"), HandleClickRemove),
            ],
        };

        /// <summary>
        /// Sets button, colours and portrait for both states, so that nothing of an earlier friend
        /// remains when the row is given another one.
        /// </summary>
        public void Show(SocialFriendModel friend)
        {
            _friend = friend;
            _stateImage.Show(friend.ClassData);
            _entry.Title.Text = friend.Name;
            // Whispers need a friend who is online; letters and removal stay possible for the
            // others.
            _whisperButton.Interactable = friend.Online;
            _stateImage.IsOffline = !friend.Online;
            _entry.Title.Color = friend.Online ? Theme.Bone : Theme.Smoke;
            _entry.LineColor = friend.Online ? Theme.Good : Theme.Smoke;
            UpdateOfflineTime();
        }

        /// <summary>
        /// Returning true keeps the timer going. The pattern also fails for null, which covers the
        /// time before the first Show, and it skips friends who are online, as their line has no
        /// time in it.
        /// </summary>
        protected override void OnEnable() => Every(REFRESH, () =>
        {
            if (_friend is { Online: false }) UpdateOfflineTime();
            return true;
        });

        void UpdateOfflineTime() => _entry.Line = _friend.Online
            ? T(1811, "Online")
            : T(1814, "Away for {0}", MyUtil.SecToString(_friend.OfflineTime.Get(), seconds: false).ToLowerInvariant());

        void HandleClickWhisper()
        {
            Channels.WhisperRequest.Invoke(_friend.Name);
            // The object is kept in a variable because Withdraw needs the same one that was shown.
            var hint = new PopUpData { Content = T(1813, "Write your whisper in the chat.") };
            PopUp.Show(hint);
            // Closes the hint once the player has sent the whisper or left the chat's input field.
            Every(0.1, () =>
            {
                // The timer ends with the typing: once IsTyping is false, the hint is withdrawn
                // and the callback returns false.
                if (!Focus.IsTyping) PopUp.Withdraw(hint);
                return Focus.IsTyping;
            });
        }

        void HandleClickRemove() =>
            list.ConfirmRemoval(SocialResults.Title, T(913, "Remove this friend from your list?"), PacketCode.SOCIAL_FRIEND_REMOVE, _friend.Id, _friend.Name);
    }
}
