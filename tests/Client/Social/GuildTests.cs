/*
 * Checks guilds from founding to disbanding, with alliances, hostilities and wars, by driving a
 * simulated client beside the realm that answers it. Tests act through windows, menus, chat
 * commands or packets, let time pass with Step or a wait, and compare what the client shows with
 * what the realm keeps in Guilds. Where a code is added to IgnoredCodes, the realm leaves that
 * request unanswered and the test supplies the data itself. GuildManager and ViewportManager give
 * static access to the client's side, and each test case gets its own _game, which Dispose ends.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GuildTests : IDisposable
{
    /// <summary>
    /// The number by which TalkTo finds the person who opens UIGuildView, the start for both
    /// founding a guild and reading the guild list.
    /// </summary>
    const ushort CLERK = 305;

    /// <summary>The result that tells players that they were expelled.</summary>
    const byte EXPELLED = 255;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static WorldPlayer Me => ViewportManager.Me!;

    Locator Window => _game.Locate<UIGuild>();
    /// <summary>
    /// Looked up again at each use, so the window has to be open; Models gives the rows in display
    /// order.
    /// </summary>
    Rows<GuildMember> Members => Window.Find<Rows<GuildMember>>("_members");
    /// <summary>
    /// The realm's own record, not the client's copy. It may be used only while the player is in a
    /// guild.
    /// </summary>
    Guild OwnGuild => _game.Realm.Get<Guilds>().Of(_game.Player)!;

    /// <summary>Warps to a player and chooses an entry in the menu of the target frame.</summary>
    WorldPlayer ChooseInMenu(string name, string entry)
    {
        var person = _game.Realm.World.Find(name)!;
        // Warping to the person's place brings them into view, which the target frame needs before
        // its menu can be opened.
        _game.Warp(TestGame.TOWN, person.Place.X, person.Place.Y);
        ViewportManager.Target = person.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click($"ActionMenu/{entry}");
        _game.Step(1);
        // Returns the client's view of the person, so that callers can check the name plate and
        // rank that are shown.
        return ViewportManager.FindPlayer(person.Index)!;
    }

    /// <summary>Opens the window that creates a guild.</summary>
    Locator OpenForm()
    {
        _game.TalkTo(CLERK);
        _game.Locate<UIGuildView>().Click("_createButton");
        return _game.Locate<UIGuildCreate>();
    }

    /// <summary>
    /// The reason needs to match only the start of the text. Accepting the message at the end
    /// clears it away, so the form can be used again.
    /// </summary>
    void AssertRefused(Locator form, string reason)
    {
        form.Click("_createButton");
        Assert.StartsWith(reason, _game.PopUp.Text);
        _game.Accept();
    }

    /// <summary>
    /// The position in the models serves as the row number. A name that is not in the list gives
    /// -1, so the member must be there before this is called.
    /// </summary>
    void SelectMember(string member) => _game.Click(Members.RowAt(Members.Models.ToList().FindIndex(row => row.Name == member)));

    [Fact]
    public void A_new_guild_and_its_painted_emblem_are_saved()
    {
        var form = OpenForm().Type("_nameInput", "A-b");
        AssertRefused(form, "The name");
        var name = form.Find<TextField>("_nameInput");
        name.Text = "Keelwardens";
        // The name passes this time although another guild has it: the form asks for an emblem
        // first, and the realm reports the duplicate only after the question is accepted.
        AssertRefused(form, "Paint an emblem");
        // Presses on the first field, pauses, and then moves quickly to the last one.
        form.Click("_color/4").Hover("_emblem/0");
        Game.Input.Set(MouseButton.Left, true);
        _game.Step(0.5);
        // The fields form a square of 8 by 8, so a stroke from 0 to 63 must fill the diagonal 0,
        // 9, 18 and so on up to 63, even though the pointer jumps there at once.
        form.Hover("_emblem/63");
        Game.Input.Set(MouseButton.Left, false);
        _game.Step();
        // A new press must not continue the last stroke, even if the pointer moves in the same frame.
        Game.Input.MovePointer(form.Find<Element>("_emblem/7").ScreenMiddle);
        Game.Input.Set(MouseButton.Left, true);
        _game.Step();
        Game.Input.Set(MouseButton.Left, false);
        _game.Step();
        // A right click erases. Field 7 goes again, and 9 is painted over and then erased, which
        // leaves 0, 18, 27, 36, 45, 54 and 63 in colour 4.
        form.RightClick("_emblem/7").Click("_emblem/9").RightClick("_emblem/9").Click("_createButton");
        _game.Accept();
        Assert.Equal("Another guild has this name.", _game.PopUp.Text);
        _game.Accept();

        name.Text = "Gulls";
        name.TakeFocus();
        // The first Enter opens a question. The second one comes too soon to answer it.
        _game.PressKey(Key.Enter);
        _game.PressKey(Key.Enter);
        Assert.True(TestGame.IsOpen<UIGuildCreate>());
        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        _game.Step();
        Assert.False(TestGame.IsOpen<UIGuildCreate>());
        Assert.Equal(1, _game.CountSent(PacketCode.CLOSE_INTERFACE));

        // Everything checked from here on has been loaded again, so it shows what was saved and
        // not what the form left in memory.
        _game.Restart();
        Assert.Equal("<Gulls>", Me.NamePlate!.Guild);
        Assert.True(GuildManager.IsGuildMaster());

        // A diagonal, without the field that was erased.
        byte[] emblem = [.. Enumerable.Range(0, GuildEmblemColor.PIXEL_COUNT).Select(static field => (byte)(field % 9 == 0 && field != 9 ? 4 : 0))];
        // Comparing by reference works because equal pixels yield the same sprite object.
        Assert.Same(GuildEmblemColor.CreateEmblemSprite(emblem), Me.NamePlate.GuildInfo!.EmblemSprite);
    }

    [Fact]
    public void Without_a_guild_the_window_stays_closed_and_one_message_says_why()
    {
        _game.PressKey(Key.G);
        // Asks for the window a second time, past the key. One Accept must then be enough to leave
        // no pop-up open, so both attempts together may show just one message.
        UIWindow.GetWindow<UIGuild>()!.Show();
        Assert.StartsWith("You are not in a guild yet.", _game.PopUp.Text);
        _game.Accept();
        Assert.False(TestGame.IsOpen<UIGuild>());
        Assert.False(MenuTile.Of(MenuEntry.Guild)!.IsOpen);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void The_master_invites_promotes_and_expels_the_selected_member()
    {
        _game.Command("found").Open<UIGuild>();
        Assert.Equal("Members 9", Window.Text("_membersText"));
        var pell = ChooseInMenu("Pell", "Guild");
        // Only the beginning is compared because the name of an alliance follows that of the
        // guild, as in "<Keelwardens - Dry Fleet>".
        Assert.StartsWith("<Saltborn", pell.NamePlate!.Guild);
        Assert.Equal("Members 10", Window.Text("_membersText"));

        Window.Tab(1);
        Assert.False(Window.Find<Button>("_memberKickButton").Interactable);
        SelectMember("Pell");
        Window.Click("_memberRankButton");
        _game.Locate<UIGuildRank>().Click("_confirmButton");
        // Confirming without choosing another rank must send nothing.
        Assert.Equal(0, _game.CountSent(PacketCode.GUILD_POSITION));
        Window.Click("_memberRankButton");
        _game.Click(_game.Find<Rows<byte>>("UIGuildRank/_ranks").RowAt(0));
        _game.Locate<UIGuildRank>().Click("_confirmButton");
        Assert.Equal(GuildRankingType.ASSISTANT, pell.GuildRanking);
        Assert.Equal(GuildRankingType.ASSISTANT, Members.Selected!.Ranking);

        Window.Click("_memberKickButton");
        // Moves the selection to another member while the question is open. The answer must still
        // expel Pell, for whom the question was asked.
        Members.Select(Members.Models[1].Id);
        _game.Accept();
        Assert.Equal("", pell.NamePlate.Guild);
        Assert.Equal(9, Members.Count);
        Assert.DoesNotContain(OwnGuild.Members, static member => member.Name == "Pell");
    }

    [Fact]
    public void A_reader_of_the_guild_list_is_invited_and_as_a_member_can_only_leave()
    {
        _game.TalkTo(CLERK);
        _game.Locate<UIGuildView>().Click("_listButton");
        var list = _game.Locate<UIGuildList>();
        Assert.Equal(2, list.Find<Pager>("_page").Pages);
        // The search finds parts of names and ignores case: "claw" leaves Red Claws alone.
        list.Type("_inputField", "claw").Click("_searchButton");
        Assert.Equal("Red Claws", Assert.Single(list.Find<Rows<UIGuildList.Guild>>("_guilds").Models).Name);
        UIWindow.GetWindow<UIGuildList>()!.Hide();
        // The invitation arrives some time after the list was read, so the test waits for it
        // instead of stepping once.
        _game.WaitUntil(TestGame.IsOpen<UIPlayerRequest>, 5);
        _game.Locate<UIPlayerRequest>().Click("_acceptButton");
        Assert.Equal("<Keelwardens - Dry Fleet>", Me.NamePlate!.Guild);
        Assert.True(GuildManager.IsGuildMember());

        _game.Open<UIGuild>();
        Assert.False(Window.Find<Button>("_disbandButton").IsOn);
        Assert.False(Window.Find<Button>("_announcementButton").IsOn);

        // Sends the expulsion of another member by hand, past the window, to check that the realm
        // itself refuses it.
        OutPacket.Create(PacketCode.GUILD_LEAVE).AddUInt32(OwnGuild.Members[1].Id).Send();
        _game.Step();
        Assert.Equal("Only the master can expel members.", _game.PopUp.Text);
        _game.Accept();
        Window.Click("_leaveButton");
        _game.Accept();
        Assert.Equal("", Me.NamePlate.Guild);
        Assert.False(GuildManager.IsInGuild());
    }

    [Fact]
    public void The_open_guild_list_shows_a_newly_founded_guild()
    {
        _game.TalkTo(CLERK);
        _game.Locate<UIGuildView>().Click("_listButton");
        var list = _game.Locate<UIGuildList>().Type("_inputField", "Saltborn").Click("_searchButton");
        // The search stays as it was while the guild is founded. Nobody clicks the search button
        // again, so the new row must come from an update of the open list.
        _game.Command("found").Step();
        Assert.Equal("Saltborn", Assert.Single(list.Find<Rows<UIGuildList.Guild>>("_guilds").Models).Name);
    }

    [Fact]
    public void A_player_who_has_founded_a_guild_cannot_accept_an_older_invitation()
    {
        // The order matters: the invitation is already waiting when the player founds a guild, and
        // is answered only afterwards.
        _game.Command("guild").Command("found");
        var messages = new List<string>();
        // Collects the messages from here on, so that Assert.Single can prove that the refusal is
        // reported once. The listener ends with the test.
        using var listening = ChatManager.AddMessageEvent.Listen(id => messages.Add(ChatManager.Instance.FindMessage(id)!.Message));
        _game.Locate<UIPlayerRequest>().Click("_acceptButton");
        _game.Step(0.5);
        Assert.Equal("You are in a guild already.", Assert.Single(messages));
        Assert.Equal("Saltborn", OwnGuild.Name);
    }

    [Fact]
    public void Alliances_and_hostilities_can_end_and_a_disbanded_guild_is_removed_everywhere()
    {
        _game.Command("found").Command("alliance north").Locate<UIPlayerRequest>().Click("_acceptButton");
        // Senara leads the Lamplighters, who join the hostile guild that was there from the
        // founding. That makes two enemies for the steps below.
        ChooseInMenu("Senara", "Hostility");
        var allies = _game.Open<UIGuild>().Tab(2).Find<Rows<RelatedGuild>>("_alliances");
        // The player's guild, the ally that it was founded with, and the North Star.
        Assert.Equal(3, allies.Count);
        Assert.False(Window.Find<Button>("_allianceKickButton").Interactable);

        _game.Click(allies.RowAt(1));
        Window.Click("_allianceKickButton");
        Assert.Equal(2, allies.Count);
        // Ending the alliance empties the list entirely, the own guild included, and takes the
        // alliance's name off the name plate.
        Window.Click("_allianceDisbandButton");
        Assert.Equal(0, allies.Count);
        Assert.Equal("<Saltborn>", Me.NamePlate!.Guild);

        var enemies = Window.Tab(3).Find<Rows<RelatedGuild>>("_hostiles");
        // Ends the hostility with the first guild in the list, which was there from the start.
        Window.Click("_hostileButton");
        _game.Step(0.5);
        Assert.Equal("Lamplighters", Assert.Single(enemies.Models).Name);
        // A second click must not end the next hostility, too.
        Assert.False(Window.Find<Button>("_hostileButton").Interactable);

        // The ID is kept because the client has none of its own once the guild is gone.
        var id = GuildManager.ID;
        Window.Tab(0).Click("_disbandButton");
        _game.Accept();
        Assert.Equal("", Me.NamePlate.Guild);
        Assert.False(GuildManager.IsGuild(id));
        // Hostility is recorded with both guilds, so disbanding one has to clear it from the
        // other's list too.
        Assert.All(_game.Realm.Get<Guilds>().All, static guild => Assert.Empty(guild.Hostiles));
    }

    [Fact]
    public void A_guild_without_allies_is_offered_an_alliance_when_somebody_joins()
    {
        _game.Command("found");
        // A founded guild already has an ally. Leaving that alliance directly in the realm creates
        // the case in which an offer is due.
        _game.Realm.Get<Guilds>().LeaveAlliance(OwnGuild);
        ChooseInMenu("Pell", "Guild");
        _game.WaitUntil(TestGame.IsOpen<UIPlayerRequest>, 8);
        _game.Locate<UIPlayerRequest>().Click("_acceptButton");
        // The new alliance carries the ID of the player's own guild.
        Assert.Equal(GuildManager.ID, GuildManager.AllianceID);
    }

    [Theory]
    [InlineData("Senara", "Lamplighters", null)]
    [InlineData("Tolvar", "Red Claws", "Hostile guilds cannot be allies.")]
    [InlineData("Odrec", "Keelwardens", "This guild is in an alliance already.")]
    public void An_alliance_request_is_accepted_or_refused_with_a_reason(string master, string guild, string? refusal)
    {
        _game.Command("found");
        var person = _game.Realm.World.Find(master)!;
        _game.Warp(TestGame.TOWN, person.Place.X, person.Place.Y);
        GuildManager.SendAllianceJoin(person.Index);
        _game.Step(1);
        // Without a pop-up LastOrDefault gives null, which is the expected refusal in the case
        // that succeeds. One comparison therefore covers all three rows.
        Assert.Equal(refusal, _game.PopUps.Select(static box => $"{box.Content}").LastOrDefault());
        Assert.Equal(refusal is null, OwnGuild.IsAlliedWith(_game.Realm.Get<Guilds>().Find(guild)!));
    }

    [Fact]
    public void An_announcement_is_shown_in_the_window_and_for_some_seconds_on_the_screen()
    {
        // The size tag must come through as plain text: window and banner have to return it
        // exactly as typed.
        const string TEXT = "<size=900%>Meet at nine";

        _game.Command("found").Open<UIGuild>().Click("_announcementButton");
        _game.Find<TextField>("_announcementInput").Text = "";
        _game.Locate<UIGuildAnnouncementEditor>().Type("_announcementInput", TEXT).Click("_confirmButton");
        var banner = _game.Locate<UIGuildAnnouncement>();
        Assert.Equal(TEXT, Window.Text("_announcement"));
        Assert.Equal(TEXT, banner.Text("_text"));
        Assert.True(banner.IsShown);

        _game.Step(8);
        Assert.False(banner.IsShown);
    }

    [Fact]
    public void The_data_of_a_guild_is_requested_once_and_its_first_emblem_stays()
    {
        _game.IgnoredCodes.Add(PacketCode.GUILD_INFO);
        _game.Sent.Clear();
        // Two players of guild 90 come into view, the own one and number 77, but its data may be
        // requested just once.
        foreach (var index in (uint[])[UserManager.Index, 77])
            _game.Receive(PacketCode.GUILD_VIEWPORT, packet =>
                packet.AddUInt32(index).AddUInt8(0).AddUInt32(90).AddUInt8(2).AddUInt8(1).AddString("Coast").AddUInt32(91));
        Assert.Equal(1, _game.CountSent(PacketCode.GUILD_INFO));
        // The name is still unknown here, although the IDs of guild and alliance are set from the
        // first packet.
        Assert.Equal("", Me.NamePlate!.Guild);
        Assert.Equal(90u, GuildManager.GuildId);
        Assert.Equal(91u, GuildManager.AllianceID);

        // The same guild is described twice. The later name, Two, replaces One, while the emblem
        // keeps colour 4 from the first packet.
        foreach (var (name, color) in ((string, byte)[])[("One", 4), ("Two", 5)])
            _game.Receive(PacketCode.GUILD_INFO, packet => packet.AddUInt8(0).AddUInt32(90).AddString(name).AddArray([color, .. new byte[63]]));
        Assert.Equal("<Two - Coast>", Me.NamePlate.Guild);
        Assert.Same(GuildEmblemColor.CreateEmblemSprite([4, .. new byte[63]]), GuildManager.GetGuildInfo()!.EmblemSprite);

        _game.Receive(PacketCode.GUILD_LEAVE, static packet => packet.AddUInt8(EXPELLED));
        Assert.Equal("", Me.NamePlate.Guild);
        Assert.Equal(0u, GuildManager.ID);
    }

    [Fact]
    public void Missing_guild_data_is_requested_again_after_a_reconnect()
    {
        _game.IgnoredCodes.Add(PacketCode.GUILD_INFO);
        Meet();
        _game.CutConnection();
        _game.AwaitReconnect();
        // Forgets the request of the first meeting. A client that still took it for pending after
        // the reconnect would send nothing, and the count would be 0.
        _game.Sent.Clear();
        Meet();
        Assert.Equal(1, _game.CountSent(PacketCode.GUILD_INFO));

        void Meet() => _game.Receive(PacketCode.GUILD_VIEWPORT, static packet =>
            packet.AddUInt32(77).AddUInt8(0).AddUInt32(90).AddUInt8(2).AddUInt8(1).AddString("").AddUInt32(0));
    }

    [Fact]
    public void A_list_for_another_tab_is_ignored_and_long_names_do_not_widen_windows()
    {
        // Each repeat has 17 characters, so the name is 1360 long, with a size tag and two kinds
        // of line break in every piece.
        var name = string.Concat(Enumerable.Repeat("<size=900%>W<br>\n", 80));
        // Keeps the realm from answering the window's own requests, so the rows counted below come
        // from ReceiveMember.
        _game.IgnoredCodes.Add(PacketCode.GUILD_DATA);
        _game.Command("found").Open<UIGuild>();
        // The first tab is open, so a member list has no place yet and must be dropped. The same
        // packet counts once the member tab is chosen.
        ReceiveMember();
        Assert.Equal(0, Members.Count);

        Window.Tab(1);
        ReceiveMember();
        _game.Receive(PacketCode.GUILD_JOIN_ANSWER, packet => packet.AddUInt8(0).AddString(name).AddString(name).AddInt32(9));
        Assert.Equal(1, Members.Count);
        // Rows have this height and at most this width with any name, and the request has at most four lines.
        Assert.Equal(54, Members.RowAt(0).Extent.Y);
        Assert.True(Members.RowAt(0).Extent.X < 360);
        // Four lines of 21 plus a margin of 2 allow a height of at most 86.
        Assert.True(_game.Locate<UIPlayerRequest>().Find<Label>("_requestText").Extent.Y <= 4 * 21 + 2);

        // The numbers at the end are the largest their types hold, 65,535 and 2,147,483,647, so
        // the row is also measured with its longest figures.
        void ReceiveMember() => _game.Receive(PacketCode.GUILD_MEMBERS, packet =>
            packet.AddUInt8(200).AddUInt32(5).AddString(name).AddClass(Me.ClassData).AddUInt8(4).AddUInt16(0xFFFF).AddInt32(int.MaxValue));
    }

    [Fact]
    public void A_war_is_declared_fought_and_scored()
    {
        _game.Command("found");
        var score = OwnGuild.Score;
        ChooseInMenu("Tolvar", "GuildWar");
        _game.Click(_game.Find<Rows<byte>>("UIGuildWarSelector/_kinds").RowAt(1));
        _game.Locate<UIGuildWarSelector>().Click("_okButton");
        _game.WaitUntil(static () => GuildManager.EnemyName == "Red Claws");
        // Waits until either side has scored, so that the timer text is compared with a running
        // score and not with two zeros.
        _game.WaitUntil(static () => GuildManager.Score + GuildManager.EnemyScore > 0);
        Assert.Contains($"Red Claws</color>: {GuildManager.EnemyScore}", _game.Locate("UIUpperTimer").Text("_descriptionText"));

        while (!TestGame.IsOpen<UIPVPMessage>())
        {
            // The fighters are read anew in each pass, and side 1, the enemy, is struck down every
            // half second until the result appears.
            var enemies = _game.Realm.Get<RingFights>().Bout!.Fighters.Where(static fighter => fighter.Side == 1);
            foreach (var enemy in enemies) _game.Realm.World.Kill(enemy.Person!);
            _game.Step(0.5);
        }
        Assert.Equal("Victory", _game.Locate<UIPVPMessage>().Text("_word"));
        Assert.True(OwnGuild.Score > score);

        _game.WaitUntil(() => _game.Player.Person?.Map.Number == World.TOWN);
    }

    [Fact]
    public void A_war_that_only_ends_by_time_mentions_no_winning_score()
    {
        _game.Command("found").Command("war 3").Locate<UIGuildWarRequest>().Click("_acceptButton");
        _game.AwaitMap(EventMaps.DRY_DOCK);
        // One kill makes the score change, which is when a line about the winning score could
        // appear in the chat.
        _game.Realm.World.Kill(_game.Realm.Get<RingFights>().Bout!.Fighters.First(static fighter => fighter.Side == 1).Person!);
        _game.Step(4);
        Assert.DoesNotContain(_game.Locate<UIChat>().Tab((int)ChatType.System).Texts, static line => line.Contains("points win"));
    }

    [Fact]
    public void A_new_war_resets_the_score()
    {
        _game.Command("found");
        // Starts from 3 and 4, because zeros at the end would prove nothing if the score had never
        // been set.
        _game.Receive(PacketCode.GUILD_WAR_SCORE, static packet => packet.AddInt32(3).AddInt32(4));
        _game.Receive(PacketCode.GUILD_WAR_STATE, static packet => packet.AddUInt8(0).AddUInt32(5).AddString("Red Claws"));
        Assert.Equal(0, GuildManager.Score);
        Assert.Equal(0, GuildManager.EnemyScore);
    }

    [Theory]
    [InlineData("siege", EventMaps.CROWN_ATOLL)]
    [InlineData("beacons", EventMaps.FIVE_BEACONS)]
    public void A_guild_that_fights_in_an_event_cannot_be_disbanded(string name, ushort ground)
    {
        _game.Command($"event {name}");
        _game.AwaitMap(ground);
        // The map and the world have to be ready before the window is opened; the refusal itself
        // comes from the realm after the question is accepted.
        _game.AwaitWorld();
        _game.Open<UIGuild>().Click("_disbandButton");
        _game.Accept();
        Assert.Equal("A guild cannot be disbanded during a war.", _game.Step(0.5).PopUp.Text);
    }

    [Fact]
    public void An_expelled_player_no_longer_has_allies()
    {
        _game.Command("found");
        // Takes the first person within 14 of the player, so somebody must be standing there.
        var neighbour = _game.Realm.World.Near<Person>(_game.Player.Person!, 14)[0];
        ReceiveGuild(UserManager.Index, 90);
        // The neighbour is in guild 91 and the player in 90, but both packets name alliance 90.
        // That shared alliance is what makes them friends until the expulsion.
        ReceiveGuild(neighbour.Index, 91);
        var ally = ViewportManager.FindPlayer(neighbour.Index)!;
        Assert.True(WorldCallbacks.IsGuildFriend(ally));

        _game.Receive(PacketCode.GUILD_LEAVE, static packet => packet.AddUInt8(EXPELLED));
        Assert.False(WorldCallbacks.IsGuildFriend(ally));

        void ReceiveGuild(uint index, uint guild) => _game.Receive(PacketCode.GUILD_VIEWPORT, packet =>
            packet.AddUInt32(index).AddUInt8(0).AddUInt32(guild).AddUInt8(2).AddUInt8(1).AddString("Coast").AddUInt32(90));
    }

    [Fact]
    public void Clicking_disband_twice_opens_one_question()
    {
        var disband = _game.Command("found").Open<UIGuild>().Find<Button>("_disbandButton");
        // Clicks the button object twice with no step between, so the second click comes before
        // the game has moved on.
        disband.Click();
        disband.Click();
        _game.Step(0.5);
        Assert.Single(TestGame.OpenPopUps);
    }
}
