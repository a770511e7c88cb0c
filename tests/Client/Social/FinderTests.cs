/*
 * Drives the party finder as a player does, from applying to posts and entering passwords to
 * editing a post and answering applicants. Most tests click through the windows and let the realm
 * answer, then check the party, the visible rows or the exact bytes last sent. Two tests make up
 * packets of their own, for input and replies that the realm would not give on demand. Rows are
 * found by their position among those shown, so a position can mean another post once the list
 * changes.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>The party finder: posts of others, the player's own post, and its applicants.</summary>
public sealed class FinderTests : IDisposable
{
    /// <summary>Reasons why an applicant cannot join.</summary>
    const byte GONE = 1, PARTY_FULL = 4;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Rows that are switched off may still be in the tree, so they are left out; counts and
    /// positions cover visible rows only.
    /// </summary>
    List<T> Shown<T>() where T : Element => [.. Game.Root.All<T>().Where(static row => row.IsOn)];

    /// <summary>
    /// Looks the row up again on each call, and throws if fewer rows are shown.
    /// </summary>
    Locator PostAt(int place) => _game.Locate(Shown<UIPartyFinderElement>()[place]);

    [Fact]
    public void An_application_is_accepted_unless_it_is_withdrawn()
    {
        var finder = _game.Open<UIPartyFinder>();
        Assert.Equal("7", _game.Command("level 7").Locate(finder.Find<Element>("_memberContent")).Texts.First());
        Assert.Equal(["7", "7", "7"], PostAt(0).Texts.Where(static text => int.TryParse(text, out _)));

        PostAt(0).Click("_button").Click("_cancelButton");
        // The post's id, and false because the player withdraws.
        Assert.Equal([1, 0, 0, 0, 0], _game.LastBody(PacketCode.PARTY_FINDER_APPLY));
        // Time for an acceptance to arrive if the withdrawal had been ignored.
        _game.Step(5);
        Assert.False(PartyManager.IsParty);

        PostAt(0).Click("_button");
        _game.WaitUntil(static () => PartyManager.IsParty);
        // The player comes last, having joined a party that already had three members.
        Assert.Equal(["Dunmere", "Harrow", "Odrec", TestGame.NAME], PartyManager.Members.Values.Select(static member => member.Name));
        Assert.Equal("Only your leader can put up a post.", finder.Text("_noneText"));
        // The party's post is gone, and the player cannot apply to the others.
        Assert.Equal(4, _game.Locate(Shown<UIPartyFinder>()[0]).Texts.Count(static text => text == "Already in a party"));
    }

    [Fact]
    public void A_locked_post_asks_for_a_password_and_reports_a_wrong_one()
    {
        _game.Open<UIPartyFinder>();
        PostAt(1).Click("_button");
        // A sent password locks the button, so the same attempt cannot be sent twice while the
        // pop-up is open.
        Assert.False(_game.Locate<UIFinderPassword>().Type("_inputField", "salt").Click("_button").Find<Button>("_button").Interactable);
        Assert.Contains("password", _game.PopUp.Text);

        _game.Accept();

        PostAt(1).Click("_button");
        _game.Locate<UIFinderPassword>().Type("_inputField", "lantern").Click("_button");
        _game.WaitUntil(static () => PartyManager.IsParty);
    }

    /// <summary>
    /// Four companions and the player make five, which is a full party.
    /// </summary>
    [Fact]
    public void A_full_party_cannot_open_the_post_editor()
    {
        _game.Command("party 4").Step(0.5).Open<UIPartyFinder>().Click("_noneRecruitButton");
        Assert.Equal("Your party is full.", _game.PopUp.Text);
        Assert.False(TestGame.IsOpen<UIPartyFinderRecruit>());
    }

    [Fact]
    public void The_open_finder_shows_that_a_member_has_left()
    {
        // Three companions and the player, all of level 1, give four texts "1". The element is
        // kept, and its texts are read again after the member is removed.
        var own = _game.Command("party 3").Step(0.5).Open<UIPartyFinder>().Find<Element>("_memberContent");
        Assert.Equal(4, CountLevels());
        PartyManager.SendRemove(PartyManager.Members.Keys.Last());
        _game.Step(0.5);
        Assert.Equal(3, CountLevels());

        int CountLevels() => _game.Locate(own).Texts.Count(static text => text == "1");
    }

    [Fact]
    public void A_post_brings_applicants_and_is_removed_when_the_party_is_complete()
    {
        var finder = _game.Open<UIPartyFinder>().Click("_noneRecruitButton");
        var editor = _game.Locate<UIPartyFinderRecruit>().Click("_zoneFilter");
        // Chosen in the order 2, 0 but listed and sent as 0, 2. Two zones are the limit, so the
        // box between them can no longer be ticked.
        var picker = _game.Locate<UIPartyFinderRecruitPicker>().Click("_content/2").Click("_content/0");
        Assert.False(picker.Find<CheckBox>("_content/1").Interactable);
        Assert.Equal("Saltgate, Whitewake", editor.Text("_zoneFilter"));

        editor.Click("_classFilter");
        _game.Locate<UIPartyFinderRecruitPicker>().Click("_content/1").Click("_content/2").Click("_content/3");
        // The first choice stands for two members, so a single accepted applicant completes the
        // party.
        editor.Find<DropDown>("_membersSelectField").Selected = 0;

        editor.Click("_usePasswordToggle").Type("_passwordInputField", "ab").Click("_postButton");
        Assert.Equal("It needs at least 4 characters.", editor.Find<TextField>("_passwordInputField").Error);
        // Type adds to what is there: "ab" was refused for its length, and "cd" makes it "abcd".
        editor.Type("_passwordInputField", "cd").Click("_postButton");
        // Two members, the first goal, three classes, two zones, no automatic acceptance, and the password.
        Assert.Equal([2, 1, 0, 0, 0, 3, 1, 2, 3, 2, 0, 0, 2, 0, 0, 1, .. "abcd"u8, 0], _game.LastBody(PacketCode.PARTY_FINDER_RECRUIT_UPDATE));
        _game.Accept();
        finder.Click("_leaderRecruitButton");
        // Opened again, the editor must show the values of the saved post and not start empty.
        Assert.Equal("abcd", _game.Locate<UIPartyFinderRecruit>().Text("_passwordInputField"));
        Assert.Equal("Knight, Archer, Spellblade", editor.Text("_classFilter"));

        // P closes the finder. The applicants icon stays.
        _game.PressKey(Key.P);

        var icon = _game.Find<UIPartyFinderButton>("UIPartyFinderButton");
        _game.WaitUntil(() => icon.Count == 3);
        _game.Click(icon);
        _game.Locate<UIFinderApplicantWindow>().Click("_cancelButton");
        // One of three applicants was refused, so the icon and the list must both show two.
        Assert.Equal(2, icon.Count);
        Assert.Equal(2, Shown<UIFinderApplicant>().Count);

        _game.Locate<UIFinderApplicantWindow>().Click("_acceptButton");
        // The party has reached the two members it asked for. The post goes, and the icon with it,
        // although one applicant was still waiting.
        Assert.Equal(2, PartyManager.Members.Count);
        Assert.False(icon.Visible);
        Assert.True(finder.Find<Button>("_noneRecruitButton").Visible);
    }

    /// <summary>
    /// The applicants are there before the setting changes, so saving the post must also take in
    /// those already waiting, not only later ones.
    /// </summary>
    [Fact]
    public void People_who_already_wait_join_once_the_post_accepts_everybody()
    {
        _game.Command("applicants").Open<UIPartyFinder>().Click("_leaderRecruitButton");
        _game.Locate<UIPartyFinderRecruit>().Click("_autoAcceptToggle").Click("_postButton");
        _game.Accept();
        _game.WaitUntil(static () => PartyManager.Members.Count == 5, 60);
        Assert.Equal(0, _game.Find<UIPartyFinderButton>("UIPartyFinderButton").Count);
    }

    /// <summary>
    /// Needs a game of its own, to put the slow network in place before entering town. The delay is
    /// set only afterwards, so that it affects just the party command: the editor opens first, and
    /// the two companions arrive 0.1 seconds later.
    /// </summary>
    [Fact]
    public void The_editor_is_filled_even_if_the_party_changes_while_it_opens()
    {
        using var game = new TestGame(ArtFolder.Path);
        var network = new SlowNetwork(game.Realm);
        game.EnterTown();
        network.Delay = 0.1;
        game.Command("party 2").Open<UIPartyFinderRecruit>();
        game.Step(1);
        Assert.Equal(3, PartyManager.Members.Count);
        Assert.Equal(5, game.Locate<UIPartyFinderRecruit>().Find<DropDown>("_interestSelectField").Options.Count);
    }

    /// <summary>
    /// The packet claims int.MaxValue posts but carries one, so reading has to stop at the end of
    /// the data. The texts try to break out of their row with a closing tag, a huge font size, a
    /// line break and 1000 wide letters.
    /// </summary>
    [Fact]
    public void Long_texts_stay_within_their_row_and_a_wrong_count_is_harmless()
    {
        var longText = $"</color><size=900%>{new string('W', 1000)}<br>";
        _game.Open<UIPartyFinder>();
        _game.Receive(PacketCode.PARTY_FINDER_LIST, packet => packet.AddArray(new byte[9]).AddInt32(1).AddInt32(1).AddInt32(int.MaxValue)
            .AddUInt32(8).AddString("no colour").AddString(longText).AddString(longText).AddString(longText)
            .AddUInt8(0).AddUInt8(255).AddArray([.. Enumerable.Repeat<byte>(1, 255)]));
        var row = Assert.Single(Shown<UIPartyFinderElement>());
        Assert.All(PostAt(0).Node.All<Element>().Where(static part => part is Label or Button && part.IsOn),
            part => Assert.True(row.ScreenBox.Contains(part.ScreenBox), $"{part.Node}"));

        // Cleared so that the pop-up read below can only come from the click. The realm has no
        // post with the made-up id 8, so it refuses and the row goes.
        _game.PopUps.Clear();
        PostAt(0).Click("_button");
        Assert.Equal("This post has been taken down.", _game.PopUp.Text);
        Assert.Empty(Shown<UIPartyFinderElement>());
    }

    /// <summary>
    /// Three applicants wait. GONE removes the one concerned and leaves 2 rows. PARTY_FULL keeps
    /// all 3 and frees the button again, and its three replies still open a single pop-up.
    /// </summary>
    [Theory]
    [InlineData(GONE, 1, 2)]
    [InlineData(PARTY_FULL, 3, 3)]
    public void A_failed_response_unlocks_or_removes_the_row_and_shows_one_message(byte result, int times, int rows)
    {
        // Keeps the usual handling of this code out of the way, so that the result comes from the
        // replies made up below.
        _game.IgnoredCodes.Add(PacketCode.FINDER_APPLICANT_RESPONSE);
        _game.Command("applicants").Open<UIFinderApplicantWindow>().Click("_acceptButton");
        // The id fills the four bytes after the first one. The reply must carry the same id, or it
        // would match no row.
        var id = BitConverter.ToUInt32(_game.LastBody(PacketCode.FINDER_APPLICANT_RESPONSE), 1);
        for (var i = 0; i < times; i++) _game.Receive(PacketCode.FINDER_APPLICANT_RESPONSE, packet => packet.AddUInt32(id).AddUInt8(result));
        Assert.Single(TestGame.OpenPopUps);
        Assert.Equal(rows, Shown<Button>().Count(static button => button.Icon == Icon.Check));
    }
}
