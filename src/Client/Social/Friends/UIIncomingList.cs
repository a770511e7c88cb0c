/*
 * Lists the friend requests that wait for an answer, and signals their number to the rest of the
 * client. Packets fill, extend or shorten the list; each change ends in OnChange, which publishes
 * the count on Channels.IncomingFriendNumber. The HUD button listens to that signal and needs no
 * reference to the page. An answer is only sent from the row, and the entry goes when the server
 * confirms it.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A player who has sent a friend request.</summary>
public sealed record SocialIncomingModel(uint Id, string Name, CharacterClassData ClassData) : IHasId
{
    public static SocialIncomingModel Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString(), packet.GetCharacterClass());
}

/// <summary>The page of unanswered friend requests.</summary>
public sealed class UIIncomingList : SocialList<SocialIncomingModel>
{
    protected override Element MakeRow() => new UISocialIncoming();
    protected override EmptyState MakeEmpty() => new(Icon.AddPerson, T("No requests"), T("Whoever wants to be your friend waits here."));

    protected override void OnCreate()
    {
        On(PacketCode.SOCIAL_INCOMING_LIST, packet => Fill(packet.List(packet.GetInt32(), SocialIncomingModel.Read)));
        On(PacketCode.SOCIAL_INCOMING_ADD, packet => Put(SocialIncomingModel.Read(packet)));
        // Refusing and accepting end alike here: a success removes the request. The id is read
        // only after the result has been checked.
        On(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => { if (SocialResults.Response.CheckResult(packet)) Remove(packet.GetUInt32()); });
    }

    /// <summary>
    /// SocialList calls this after filling, updating or removing, so the signal also carries 0 when
    /// the last request is gone.
    /// </summary>
    protected override void OnChange() => Channels.IncomingFriendNumber.Invoke(Models.Count);

    sealed class UISocialIncoming : Composite, IRow<SocialIncomingModel>
    {
        uint _id;
        ListEntry _entry = null!;
        Portrait _portrait = null!;

        protected override Element Layout() => _entry = new ListEntry(_portrait = new Portrait(), line: T("Wants to be your friend"))
        {
            Right =
            [
                new Row
                {
                    Gap = Theme.Gap,
                    Children =
                    [
                        new Button(T("Refuse")) { Name = "Refuse", Clicked = () => Answer(false) },
                        new Button(Icon.Check, Phrase.Accept) { Name = "Accept", Clicked = () => Answer(true) },
                    ],
                },
            ],
        };

        public void Show(SocialIncomingModel request)
        {
            _id = request.Id;
            _entry.Title.Text = request.Name;
            _portrait.Show(request.ClassData);
        }

        /// <summary>
        /// Leaves the row in place. If the server reports an error, the request is still there to
        /// be answered again.
        /// </summary>
        void Answer(bool accepts) => OutPacket.Create(PacketCode.SOCIAL_INCOMING_RESPONSE).AddUInt32(_id).AddBool(accepts).Send();
    }
}

/// <summary>The HUD button for unanswered friend requests. It plays a sound for the first one only.</summary>
public sealed class UIIncomingFriendButton() : HudButton(Icon.AddPerson, T("Friend requests"))
{
    /// <summary>
    /// Opening the window selects the friends page, so the tab has to be chosen after Open.
    /// </summary>
    [InGameplayScene(Dock.Signs, HudOrder.FriendRequests)]
    static UIIncomingFriendButton Sign() => new() { ShowsOnlyWithNews = true, Clicked = static () => UIWindow.Open<UISocial>()?.ShowTab(SocialTab.Incoming) };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.IncomingFriendNumber, count =>
        {
            // Count still holds the previous number here, so the comparison must come before the
            // assignment. Going from 0 to 1 plays the sound, 1 to 2 does not, and after a return
            // to 0 the next request plays it again.
            if (Count == 0 && count > 0) AudioManager.PlayClip(nameof(UIClip.iFMSGAlert));
            Count = count;
        });
    }
}
