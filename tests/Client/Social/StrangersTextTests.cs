/*
 * Feeds the client names full of markup, braces, foreign scripts and unbroken letters, and checks
 * that the windows showing them keep their size. The tests open a window or bring about its state,
 * then call AssertHolds with a packet; that overload delivers the packet and hands on to the one
 * without arguments, which finds the panel and measures it. The score of a match is measured by
 * its height instead.
 */
using Talveria.Client.Events;
using Talveria.Client.ItemWindows;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The names of other players and their guilds stay within the window that shows them, whatever they are.</summary>
public sealed class StrangersTextTests : IDisposable
{
    /// <summary>
    /// Fifteen rounds and 500 further letters. The closing tag and the size of 900% would act if a
    /// label took the name as markup, and the braces would make string.Format throw if the name
    /// were used as a format. The last 500 letters have no space at which a line could wrap.
    /// </summary>
    static readonly string s_wild = string.Concat(Enumerable.Repeat("</color><size=900%>{9}{ مرحبا 灯台 😀😀 W<br>\n", 15)) + new string('W', 500);

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static CharacterClassData Class => ViewportManager.Me!.ClassData;

    static void Related(OutPacket packet) => packet.AddUInt32(9).AddString(s_wild).AddInt32(int.MaxValue).AddArray(new byte[64]);

    void AssertHolds<T>(ushort code, Action<OutPacket> body) where T : Element
    {
        _game.Receive(code, body);
        AssertHolds<T>();
    }

    /// <summary>
    /// First looks under the game's root before the persistent objects and throws if no such panel
    /// is on, so a window that failed to open fails the test too.
    /// </summary>
    void AssertHolds<T>() where T : Element
    {
        _game.Step(0.5);
        var panel = Game.Root.All<T>().Concat(Game.Persistent.All<T>()).First(static one => one.IsOn);
        var box = Painter.Grow(panel.ScreenBox, 1);
        // A window that grew with the names would be larger than this.
        Assert.True(box.Width < 800 * Screen.Scale && box.Height < 700 * Screen.Scale, $"{panel.Node}: {box}");
        // Without this a window that showed no name at all would pass; the size tag must stand in
        // a visible label as readable text.
        Assert.Contains(panel.Node.All<Label>(), static label => label.IsOn && label.Text.Contains("size=900%"));

        // Lines that scroll may lie above or below their window.
        Assert.All(panel.Node.All<Element>().Where(static part => part is Label or Button && part.IsOn), part => Assert.True(
            box.Contains(part.Node.GetAbove<ScrollView>() is null ? part.ScreenBox : part.ScreenBox with { Top = box.Top, Bottom = box.Bottom }),
            $"{part.Node}"));
    }

    [Fact]
    public void In_the_guild_window()
    {
        var guild = _game.Command("found").Open<UIGuild>();
        _game.Receive(PacketCode.GUILD_INFO, static packet => packet.AddUInt8(0).AddUInt32(GuildManager.ID).AddString(s_wild));
        AssertHolds<UIGuild>(PacketCode.GUILD_DATA, static packet =>
            packet.AddInt32(int.MinValue).AddInt32(int.MaxValue).AddString(s_wild).AddUInt32(9).AddString(s_wild));
        // Labels on a hidden tab are not on and would not be found, so the tab of the alliance
        // comes first.
        guild.Tab(2);
        AssertHolds<UIGuild>(PacketCode.GUILD_ALLIANCE, Related);
        AssertHolds<UIGuildAnnouncement>(PacketCode.GUILD_ANNOUNCEMENT_DISPLAY, static packet => packet.AddString(s_wild).AddFloat(9));
        AssertHolds<UIGuildWarRequest>(PacketCode.GUILD_WAR_ANSWER, static packet =>
            packet.AddUInt8(0).AddString(s_wild).AddString(s_wild).AddUInt8(2).AddInt32(9));
    }

    [Fact]
    public void In_the_lists_of_guilds_duels_and_applicants()
    {
        _game.Open<UIGuildList>();
        AssertHolds<UIGuildList>(PacketCode.GUILD_LIST, static packet => packet.AddInt32(1).AddInt32(1).AddInt32(int.MaxValue)
            .AddString(s_wild).AddInt32(int.MaxValue).AddInt32(int.MinValue).AddArray(new byte[64]).AddString(s_wild).AddUInt8(2));
        _game.Open<UIDuelList>();
        AssertHolds<UIDuelList>(PacketCode.DUEL_LIST, static packet => packet.AddInt32(1).AddString(s_wild).AddString(s_wild));
        _game.Command("applicants").Open<UIFinderApplicantWindow>();
        AssertHolds<UIFinderApplicantWindow>(PacketCode.FINDER_APPLICANT_UPDATE, static packet =>
            packet.AddUInt32(9).AddUInt8(0).AddBool(true).AddString(s_wild).AddString(s_wild).AddInt32(9).AddClass(Class));
    }

    [Fact]
    public void In_the_mailbox_and_the_letter()
    {
        MailAnswers.Post(_game.Player.Character, new(s_wild, s_wild, s_wild) { FromId = 7 });
        _game.Open<UISocial>().Tab((int)SocialTab.Mail);
        AssertHolds<UISocial>();
        _game.Click(Game.Root.All<LongList<MailModel>>().First(static list => list.IsOn).RowAt(0)!.Node.GetBelow<Entry>()!);
        AssertHolds<UIMailRead>();
    }

    [Fact]
    public void In_the_question_of_a_trade_and_the_news_of_a_hunt()
    {
        _game.Receive(PacketCode.TRADE_OPEN, static packet => packet.AddString(s_wild).AddThing(new(7183)));
        _game.Receive(PacketCode.TRADE_ITEM_ADD, static packet => packet.AddUInt8(0).AddThing(new(1)));
        // For some seconds after the other offer has changed, it cannot be accepted.
        _game.Step(5).Look<UITrade>().Click("_acceptButton");
        AssertHolds<UIPopUp>();
        _game.Cancel();
        AssertHolds<UIEventMessage>(PacketCode.MONSTER_KILL_NOTIFICATION, static packet => packet.AddString(s_wild).AddUInt16(1).AddString("the dry sea"));
    }

    [Fact]
    public void In_the_party_and_its_invitation()
    {
        AssertHolds<UIParty>(PacketCode.PARTY_UPDATE_INFO, static packet => packet.AddArray([1, 1, 0, 1, 1]).AddUInt32(77).AddString(s_wild));
        AssertHolds<UIPopUp>(PacketCode.PARTY_ANSWER, static packet => packet.AddUInt8(0).AddUInt32(7).AddString(s_wild).AddInt32(20));
    }

    [Fact]
    public void In_the_score_of_a_match()
    {
        _game.Command("timer 90");
        _game.Receive(PacketCode.PVP_SCORE, static packet =>
            packet.AddInt32(1).AddInt32(2).AddString(s_wild).AddString(s_wild).AddUInt8(1).AddUInt8(2));
        // The lower bound shows that the timer has some height at all; the upper one grows with
        // the screen's scale, 400 at a scale of 2.
        Assert.InRange(_game.Find<Element>("UIUpperTimer").ScreenBox.Height, 60, 200 * Screen.Scale);
    }
}
