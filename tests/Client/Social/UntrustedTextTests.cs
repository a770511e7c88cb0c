/*
 * Fills packets and a letter with one awkward text and measures the windows that show it. Most
 * tests first open a window or bring the game into a state in which one can open, and then call
 * AssertFits. This delivers a packet, if it is given one, lets the game run, and checks the size
 * and the visible contents of the window. The score of a match is measured by its height alone.
 */
using Talveria.Client.Events;
using Talveria.Client.ItemWindows;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Names and texts of other players must stay within the window that shows them.</summary>
public sealed class UntrustedTextTests : IDisposable
{
    /// <summary>
    /// Combines markup, a numbered placeholder, an unmatched brace, right-to-left letters, wide
    /// characters, emoji and line breaks, as each can upset a label in another way. The 500 letters
    /// at the end contain no space at which a line could wrap.
    /// </summary>
    static readonly string s_longText =
        string.Concat(Enumerable.Repeat("</color><size=900%>{9}{ مرحبا 灯台 😀😀 W<br>\n", 15)) + new string('W', 500);

    /// <summary>
    /// xUnit creates a new instance of this class for each test, so each test has its own game,
    /// which Dispose ends.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Evaluated only while a packet is being built, because Me must not be null by then.
    /// </summary>
    static CharacterClassData Class => ViewportManager.Me!.ClassData;

    static void WriteRelatedGuild(OutPacket packet) => packet.AddUInt32(9).AddString(s_longText).AddInt32(int.MaxValue).AddArray(new byte[64]);

    void AssertFits<T>(ushort code, Action<OutPacket> body) where T : Element
    {
        _game.Receive(code, body);
        AssertFits<T>();
    }

    /// <summary>
    /// Throws if no T is on, since First then finds nothing. Elements under the root are preferred
    /// to persistent ones.
    /// </summary>
    void AssertFits<T>() where T : Element
    {
        _game.Step(0.5);
        var panel = Game.Root.All<T>().Concat(Game.Persistent.All<T>()).First(static one => one.IsOn);
        // The margin tolerates small overlaps at the edges. The limits below follow the screen
        // scale: at 1.5, the box must be narrower than 1200 and lower than 1050.
        var box = Painter.Grow(panel.ScreenBox, 1);
        // A window that grew with the text would be larger than this.
        Assert.True(box.Width < 800 * Screen.Scale && box.Height < 700 * Screen.Scale, $"{panel.Node}: {box}");
        // Proves that a visible label holds the long text, including its markup. Without this, a
        // window that ignored the packet would pass.
        Assert.Contains(panel.Node.All<Label>(), static label => label.IsOn && label.Text.Contains("size=900%"));

        // Content that scrolls may extend above or below its window.
        Assert.All(panel.Node.All<Element>().Where(static part => part is Label or Button && part.IsOn), part => Assert.True(
            box.Contains(part.Node.GetAbove<ScrollView>() is null ? part.ScreenBox : part.ScreenBox with { Top = box.Top, Bottom = box.Bottom }),
            $"{part.Node}"));
    }

    [Fact]
    public void Names_fit_the_guild_window()
    {
        var guild = _game.Command("found").Open<UIGuild>();
        // The packet carries the ID of the player's own guild, so the guild must have been founded
        // before.
        _game.Receive(PacketCode.GUILD_INFO, static packet => packet.AddUInt8(0).AddUInt32(GuildManager.ID).AddString(s_longText));
        // The extreme integers test the width of numbers too: int.MinValue takes 11 characters
        // with its sign.
        AssertFits<UIGuild>(PacketCode.GUILD_DATA, static packet =>
            packet.AddInt32(int.MinValue).AddInt32(int.MaxValue).AddString(s_longText).AddUInt32(9).AddString(s_longText));
        // The tab is changed before the packet arrives because AssertFits looks only at parts that
        // are on.
        guild.Tab(2);
        AssertFits<UIGuild>(PacketCode.GUILD_ALLIANCE, WriteRelatedGuild);
        AssertFits<UIGuildAnnouncement>(PacketCode.GUILD_ANNOUNCEMENT_DISPLAY, static packet => packet.AddString(s_longText).AddFloat(9));
        AssertFits<UIGuildWarRequest>(PacketCode.GUILD_WAR_ANSWER, static packet =>
            packet.AddUInt8(0).AddString(s_longText).AddString(s_longText).AddUInt8(2).AddInt32(9));
    }

    [Fact]
    public void Names_fit_the_lists_of_guilds_duels_and_applicants()
    {
        _game.Open<UIGuildList>();
        AssertFits<UIGuildList>(PacketCode.GUILD_LIST, static packet => packet.AddInt32(1).AddInt32(1).AddInt32(int.MaxValue)
            .AddString(s_longText).AddInt32(int.MaxValue).AddInt32(int.MinValue).AddArray(new byte[64]).AddString(s_longText).AddUInt8(2));
        _game.Open<UIDuelList>();
        AssertFits<UIDuelList>(PacketCode.DUEL_LIST, static packet => packet.AddInt32(1).AddString(s_longText).AddString(s_longText));
        _game.Command("applicants").Open<UIFinderApplicantWindow>();
        AssertFits<UIFinderApplicantWindow>(PacketCode.FINDER_APPLICANT_UPDATE, static packet =>
            packet.AddUInt32(9).AddUInt8(0).AddBool(true).AddString(s_longText).AddString(s_longText).AddInt32(9).AddClass(Class));
    }

    [Fact]
    public void Texts_fit_the_mailbox_and_the_letter()
    {
        // The letter is posted before the mailbox opens, so that the list has a first row, which
        // is clicked below to open the letter.
        _game.Realm.Get<MailAnswers>().Post(_game.Player.Character, () => new(s_longText, s_longText, s_longText) { FromId = 7 });
        _game.Open<UISocial>().Tab((int)SocialTab.Mail);
        AssertFits<UISocial>();
        _game.Click(Game.Root.All<VirtualList<MailModel>>().First(static list => list.IsOn).RowAt(0)!.Node.GetBelow<ListEntry>()!);
        AssertFits<UIMailRead>();
    }

    [Fact]
    public void Names_fit_the_trade_confirmation_and_the_notice_of_a_kill()
    {
        _game.Receive(PacketCode.TRADE_OPEN, static packet => packet.AddString(s_longText).AddThing(new(7183)));
        _game.Receive(PacketCode.TRADE_ITEM_ADD, static packet => packet.AddUInt8(0).AddThing(new(1)));
        // An offer cannot be accepted in the first seconds after a change.
        _game.Step(5).Locate<UITrade>().Click("_acceptButton");
        // Measures the confirmation that the click has opened, not the trade window. It is
        // cancelled before the next notice is tested.
        AssertFits<UIPopUp>();
        _game.Cancel();
        AssertFits<UIEventMessage>(PacketCode.MONSTER_KILL_NOTIFICATION, static packet =>
            packet.AddString(s_longText).AddUInt16(1).AddString("the dry sea"));
    }

    [Fact]
    public void Names_fit_the_party_frame_and_an_invitation()
    {
        AssertFits<UIParty>(PacketCode.PARTY_UPDATE_INFO, static packet => packet.AddArray([1, 1, 0, 1, 1]).AddUInt32(77).AddString(s_longText));
        AssertFits<UIPopUp>(PacketCode.PARTY_ANSWER, static packet => packet.AddUInt8(0).AddUInt32(7).AddString(s_longText).AddInt32(20));
    }

    [Fact]
    public void Names_fit_the_score_of_a_match()
    {
        _game.Command("timer 90");
        _game.Receive(PacketCode.PVP_SCORE, static packet =>
            packet.AddInt32(1).AddInt32(2).AddString(s_longText).AddString(s_longText).AddUInt8(1).AddUInt8(2));
        // The time alone is lower than 60.
        Assert.InRange(_game.Find<Element>("UIUpperTimer").ScreenBox.Height / Screen.Scale, 60, 200);
    }
}
