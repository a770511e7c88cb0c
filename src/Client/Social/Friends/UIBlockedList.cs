/*
 * Shows the blocked players and lets the player add or remove one. Clicks only send requests; the
 * list changes when a packet from the server arrives and is handled in OnCreate. The page hands
 * rows, empty text and footer to SocialList, which keeps the entries.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>A blocked player.</summary>
public sealed record SocialBlockedModel(uint Id, string Name) : IHasId
{
    public static SocialBlockedModel Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString());
}

/// <summary>The page of blocked players.</summary>
public sealed class UIBlockedList : SocialList<SocialBlockedModel>
{
    protected override Element MakeRow() => new UISocialBlocked(this);
    protected override EmptyState MakeEmpty() => new(Icon.BlockedPerson, T("Nobody is blocked"), T("A blocked player's words and letters do not reach you."));

    /// <summary>
    /// The list and removal packets also end the wait for an answer, since either one changes this
    /// list.
    /// </summary>
    protected override Footer MakeFooter() => new(new Button(Icon.BlockedPerson, T("Block a player"))
    {
        Name = "Block",
        Clicked = () => AskForName(T("Block a player"), T("Block"),
            PacketCode.SOCIAL_BLOCKED_ADD, PacketCode.SOCIAL_BLOCKED_LIST, PacketCode.SOCIAL_BLOCKED_REMOVE),
    });

    protected override void OnCreate()
    {
        On(PacketCode.SOCIAL_BLOCKED_LIST, packet => Fill(packet.List(packet.GetInt32(), SocialBlockedModel.Read)));
        // The result is checked first, because a player is read from the packet only after a
        // success. A refusal leaves the list as it is.
        On(PacketCode.SOCIAL_BLOCKED_ADD, packet => { if (SocialResults.BlockedAdd.CheckResult(packet)) Put(SocialBlockedModel.Read(packet)); });
        On(PacketCode.SOCIAL_BLOCKED_REMOVE, packet => { if (packet.GetSuccess()) Remove(packet.GetUInt32()); });
    }

    sealed class UISocialBlocked(UIBlockedList list) : Composite, IRow<SocialBlockedModel>
    {
        /// <summary>
        /// Set by Show, so that a click concerns the player whom the row shows at that time.
        /// </summary>
        uint _id;
        ListEntry _entry = null!;

        protected override Element Layout() => _entry = new ListEntry(new Glyph(Icon.BlockedPerson) { Color = Theme.Smoke })
        {
            Right = [new Button(T("Unblock")) { Name = "Unblock", Clicked = HandleClickBlockedRemove }],
        };

        public void Show(SocialBlockedModel blocked)
        {
            _id = blocked.Id;
            _entry.Title.Text = blocked.Name;
        }

        /// <summary>
        /// The row stays until the server confirms the removal. Being nested in the page lets the
        /// row call its protected ConfirmRemoval.
        /// </summary>
        void HandleClickBlockedRemove() =>
            list.ConfirmRemoval(T(933, "Blocklist"), T(934, "Remove this player from your blocklist?"), PacketCode.SOCIAL_BLOCKED_REMOVE, _id, _entry.Title.Text);
    }
}
