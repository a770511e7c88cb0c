/*
 * Checks the frames at the top of the screen against three sources: packets from the server, the
 * chosen target and the passing of time. The tests run in a game that starts in town, and most
 * begin with Choose, which targets another player, or AttackBoss, which targets a monster. Target,
 * camera, sound and screen layer are static, so tests read them directly next to the texts on
 * screen. Time moves only through Step and the helpers that wait, and a change often needs one
 * step before it can be seen.
 */
using System.Numerics;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The target frame, timer, boss bar and status line at the top of the screen, and the battery saver.</summary>
public sealed class HudFrameTests : IDisposable
{
    /// <summary>
    /// Not 0, so a request that left out the place would be noticed.
    /// </summary>
    const byte PLACE_IN_PARTY = 3;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    bool Shows(string path) => _game.Locate(path).IsShown;

    /// <summary>
    /// Targets the first other player in view, without a click. There must be one, since First
    /// throws on an empty list.
    /// </summary>
    static WorldPlayer Choose()
    {
        var player = ViewportManager.UnitList.OfType<WorldPlayer>().First(static player => !player.IsMe);
        ViewportManager.Target = player.ID;
        return player;
    }

    /// <summary>Makes the character strong, warps it to the Warden of the Slip and attacks him.</summary>
    void AttackBoss()
    {
        _game.Command("hero").Warp(TestGame.HUNTING_GROUND, 167, 58);
        _game.Step(1);
        _game.Attack();
    }

    /// <summary>
    /// Opens the menu of the target and returns the names of its rows in their order, so a
    /// comparison covers both choice and order.
    /// </summary>
    string OpenMenu()
    {
        _game.Click("UITargetFrame/_menuButton");
        return string.Join(' ', _game.Locate("ActionMenu").Node.All<ListRow>().Select(static row => row.Name));
    }

    /// <summary>Runs an action while the player is the only member of a party, at <see cref="PLACE_IN_PARTY"/>.</summary>
    void InParty(bool isLeader, Action act)
    {
        const byte MEMBERS = 1;
        const bool IS_ME = true, IS_DISPLAYED = false;

        // The order of the fields is fixed by the packet: count, then place, own entry, leader,
        // displayed, index and name of the one member.
        _game.Receive(PacketCode.PARTY_UPDATE_INFO, packet => packet
            .AddUInt8(MEMBERS).AddUInt8(PLACE_IN_PARTY).AddBool(IS_ME).AddBool(isLeader).AddBool(IS_DISPLAYED)
            .AddUInt32(UserManager.Index).AddString(UserManager.Name));
        act();
        // Leaves the party again, so that the next check starts without one.
        _game.Receive(PacketCode.PARTY_LEAVE, static _ => { });
    }

    [Fact]
    public void The_target_frame_grows_for_a_long_name_and_shrinks_again()
    {
        var player = Choose();
        var name = _game.Find<Label>("UITargetFrame/_name");
        _game.Step();
        // Measured before the name changes. The power bar is as wide as the frame allows, so it
        // shows whether the frame has grown.
        var usual = _game.Find<Bar>("UITargetFrame/_power").Extent.X;
        foreach (var (text, grows) in ((string, bool)[])[("Old Tollen, Warden of the Long Slip", true), ("Pell", false)])
        {
            UserManager.OnUpdateName.Invoke(player.ID, text);
            _game.Step();
            Assert.Equal((false, grows), (name.IsTruncated, _game.Find<Bar>("UITargetFrame/_power").Extent.X > usual));
        }
    }

    /// <summary>
    /// Covering fades the frame through its alpha instead of closing it, so the target stays
    /// chosen. The waits of 0.3 seconds let the fade finish.
    /// </summary>
    [Fact]
    public void The_target_frame_is_hidden_under_a_window_and_while_the_boss_bar_shows_the_target()
    {
        Choose();
        _game.Step();
        var frame = _game.Find<Element>("UITargetFrame");
        Assert.Equal(1, frame.Alpha);
        // Only two windows side by side cover the frame.
        _game.Open<UIMap>();
        _game.Open(WindowId.Inventory);
        _game.Step(0.3);
        Assert.Equal(0, frame.Alpha);
        // Escape closes one of the two windows, which is enough to bring the frame back.
        _game.PressKey(Key.Escape);
        _game.Step(0.3);
        Assert.Equal(1, frame.Alpha);

        AttackBoss();
        _game.WaitUntil(() => Shows("UiBossBar"));
        _game.Step();
        // The boss bar names the level of the current target while the target frame is
        // transparent, so the target is not shown twice.
        Assert.Equal((0, $"Level {ViewportManager.FindUnit(ViewportManager.Target)!.Level}"), (frame.Alpha, _game.Text("UiBossBar/_levelText")));
        // Closing the bar gives up the target as well.
        _game.Click("UiBossBar/_buttonClose");
        Assert.Equal((ViewportManager.NO_TARGET, false), (ViewportManager.Target, Shows("UiBossBar/_buttonClose")));
    }

    [Fact]
    public void The_target_frame_shows_only_changes_of_its_target()
    {
        var player = Choose();
        var bar = _game.Find<Bar>("UITargetFrame/_power");
        Assert.Equal($"{player.Name} Level {player.Level}", _game.Text("UITargetFrame"));
        // 44 is for the target and is shown. 9 is for the player itself, so the bar stays at 44.
        // 150 is cut to 100.
        foreach (var (index, percent, read) in ((uint, byte, string)[])[(player.ID, 44, "44 %"), (UserManager.Index, 9, "44 %"), (player.ID, 150, "100 %")])
        {
            _game.Receive(PacketCode.HP, packet => packet.AddUInt32(index).AddUInt8(percent));
            Assert.Equal(read, bar.Text);
        }
        // The colour of the name depends on this status and has to follow without a new target.
        _game.Receive(PacketCode.PK_STATUS, packet => packet.AddUInt32(player.ID).AddUInt8(PKLevelType.KILLER));
        Assert.Equal(player.GetNameColor().Top, _game.Find<Label>("UITargetFrame/_name").Color);

        // The server may send the same unit again with other values.
        var being = _game.Realm.World.Find(player.ID)!;
        being.Level = 77;
        // Sends the unit to the client again under its old index. The frame must read the new
        // level instead of keeping the values from when it was chosen.
        being.Show(_game.Player);
        _game.Step();
        Assert.Equal(($"{player.Name} Level 77", $"{being.LifePercent} %"), (_game.Text("UITargetFrame"), bar.Text));

        _game.Click("UITargetFrame/_buttonClose");
        Assert.Equal((false, ViewportManager.NO_TARGET), (Shows("UITargetFrame"), ViewportManager.Target));

        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Attack();
        // A monster has a frame but no menu, since there is nothing to ask of it.
        Assert.Equal((true, false), (Shows("UITargetFrame"), Shows("UITargetFrame/_menuButton")));
        // Leaving the map removes the unit, and the frame goes with it.
        _game.Command("warp 1");
        _game.WaitUntil(() => !Shows("UITargetFrame"));
    }

    [Theory]
    [InlineData("Party", PacketCode.PARTY_REQUEST)]
    [InlineData("Trade", PacketCode.TRADE_REQUEST)]
    [InlineData("Duel", PacketCode.DUEL_REQUEST)]
    [InlineData("HuntingLog", PacketCode.HUNTING_LOG)]
    public void Requests_from_the_menu_are_for_the_target(string line, ushort code)
    {
        var player = Choose();
        // The test is about what the client sends, so the request is listed as ignored.
        _game.IgnoredCodes.Add(code);
        OpenMenu();
        _game.Click($"ActionMenu/{line}");
        // The request starts with the index of the target. Choosing a line also closes the menu.
        Assert.Equal((player.ID, false), (_game.LastSent(code).GetUInt32(), Overlay.IsOpen));
    }

    [Fact]
    public void The_menu_offers_only_what_the_ranks_in_party_and_guild_allow()
    {
        // Closes the menu after the check, so the next call can open it again with other ranks.
        void Offers(string lines)
        {
            Assert.Equal(lines, OpenMenu());
            _game.PressKey(Key.Escape);
        }

        var player = Choose();
        var me = ViewportManager.Me!;
        // Ranks are set on the units directly. The menu reads them when it opens, so no packet is
        // needed.
        player.GuildID = 0;
        me.GuildID = 0;
        Offers("Whisper Party Trade Friend Duel HuntingLog");
        // A member who is not the leader cannot invite, so Party is missing.
        InParty(isLeader: false, () => Offers("Whisper Trade Friend Duel HuntingLog"));

        me.GuildID = 1;
        me.GuildRanking = GuildRankingType.ASSISTANT;
        // The leader may invite again. An assistant facing a player without a guild also gets
        // Guild and BattleSoccer.
        InParty(isLeader: true, () => Offers("Whisper Party Trade Friend Guild Duel BattleSoccer HuntingLog"));

        player.GuildID = 2;
        player.GuildRanking = GuildRankingType.MASTER;
        // Switches trading off, so Trade disappears. Two different guilds, the other one led by
        // the target, bring Hostility and GuildWar in place of Guild.
        _game.Command($"feature {(int)FeatureId.Trade}");
        Offers("Whisper Party Friend Hostility Duel GuildWar HuntingLog");

        OpenMenu();
        // Losing the target must close an open menu, whose lines would otherwise have nobody to
        // act on.
        ViewportManager.Target = ViewportManager.NO_TARGET;
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void The_player_frame_has_a_menu_to_leave_the_party()
    {
        // Without a party, the avatar has no menu.
        Assert.False(Shows("UIPlayerFrame/_avatarButton"));
        _game.IgnoredCodes.Add(PacketCode.PARTY_MEMBER_REMOVE);
        InParty(isLeader: true, () =>
        {
            Assert.True(Shows("UIPlayerFrame/_partyLeader"));
            _game.Click("UIPlayerFrame/_avatarButton");
            _game.Click("ActionMenu/Leave");
        });
        // Leaving is a request to remove a member, with the player's own place in the party.
        Assert.Equal(PLACE_IN_PARTY, _game.LastSent(PacketCode.PARTY_MEMBER_REMOVE).GetUInt8());
    }

    [Fact]
    public void The_timer_counts_down_to_0_or_up_until_the_map_changes()
    {
        const byte OWN_IS_BLUE = 2;

        _game.Command("timer 90");
        // The scores are red, then blue, and the last byte names the own team. The own team is
        // listed first, so blue comes before red in the text.
        _game.Receive(PacketCode.BATTLE_SOCCER_SCORE, packet => packet.AddInt32(1).AddInt32(4).AddUInt8(OWN_IS_BLUE));
        Assert.Matches("^01:30 .*Blue team: 4.*Red team: 1", _game.Text("UIUpperTimer"));
        // One second is left after 89 of 90. Another 1.5 go past 0, and the timer hides instead of
        // turning negative.
        _game.Step(89);
        Assert.True(Shows("UIUpperTimer"));
        _game.Step(1.5);
        Assert.False(Shows("UIUpperTimer"));

        // Counting up starts at 0 and has no end.
        _game.Command("timer 5 up").Step(61.9);
        // 61.9 seconds are cut to 01:01, and the 5 of the command was no limit.
        Assert.Equal("01:01", _game.Text("UIUpperTimer"));
        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.False(Shows("UIUpperTimer"));
    }

    [Fact]
    public void Boss_bar_and_damage_meter_show_the_values_from_the_server()
    {
        // The fields after the flag are id, life as a fraction, reward and its amount. 0.71 is
        // shown as 71 %.
        _game.Receive(PacketCode.BOSS_BATTLE_INFO, packet => packet.AddBool(true).AddUInt16(7).AddFloat(0.71f).AddThing(new(Item.Zen)).AddInt64(0));
        Assert.True(Shows("UiBossBar"));
        Assert.Equal("71 %", _game.Text("UiBossBar/_lifePercentageText"));
        // A reward of 0 is not shown.
        Assert.False(Shows("UiBossBar/_rewardContainer"));
        // With the flag false the packet ends there, and no other field may be read.
        _game.Receive(PacketCode.BOSS_BATTLE_INFO, packet => packet.AddBool(false));
        Assert.False(Shows("UiBossBar"));

        const long TOTAL = 1_234_567, HIGHEST = 9;
        const int SECONDS = 10, HITS = 0;
        // 1234567 / 10 seconds is 123456.7, which is cut to 123.456. With 0 hits the average is 0
        // and not a division by zero.
        _game.Receive(PacketCode.DAMAGE_METER, packet => packet.AddBool(true).AddInt64(TOTAL).AddInt64(HIGHEST).AddInt32(SECONDS).AddInt32(HITS));
        Assert.Equal(["1.234.567", "123.456", "0"], ((string[])["_total", "_perSecond", "_perHit"]).Select(name => _game.Text($"UIDamageMeter/{name}")));
    }

    [Fact]
    public void Boss_bar_and_damage_meter_are_hidden_after_a_disconnect()
    {
        AttackBoss();
        _game.WaitUntil(() => Shows("UiBossBar") && Shows("UIDamageMeter"));
        // The bar goes at once. The meter is checked after the reconnect, so that it does not
        // return with old values.
        _game.CutConnection();
        Assert.False(Shows("UiBossBar"));
        _game.AwaitReconnect();
        Assert.False(Shows("UIDamageMeter"));
    }

    [Fact]
    public void The_floating_menu_opens_only_over_a_player_nearby()
    {
        var player = Choose();
        var menu = Game.Root.GetBelow<UITargetOption>()!;
        // 3 cells is still near and 4 is too far, so the two cases enclose the limit.
        foreach (var (cells, isShown) in ((int, bool)[])[(4, false), (3, true)])
        {
            player.Node.Position = ViewportManager.Me!.Position + new Vector3(cells, 0, 0);
            menu.DisplayOptions(player);
            Assert.Equal(isShown, menu.Visible);
        }
    }

    [Fact]
    public void The_battery_saver_survives_a_warp_and_a_change_of_focus_and_blocks_keys_for_what_it_hides()
    {
        const int SILENCE = -80;

        SettingsManager.Change(SettingId.MovementTypeNew, Movement.STICK);
        _game.Command("away").Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        // A camera without layers draws nothing of the world.
        Assert.Equal(0, Camera.Main!.Layers);
        // Losing and regaining focus also touches the sound, and must not unmute the game behind
        // the battery saver.
        Window.OnFocus.Invoke(false);
        Window.OnFocus.Invoke(true);
        Assert.Equal(SILENCE, AudioBus.Master.Decibels);
        var place = ViewportManager.Me!.Position;
        // Half a second of a movement key must leave the character where it is.
        Game.Input.Set(Key.S, true);
        _game.Step(0.5);
        Game.Input.Set(Key.S, false);
        Assert.Equal(place, ViewportManager.Me.Position);

        // A message box and a film are both opened behind the battery saver. Enter must not
        // confirm the box, as the player cannot see it.
        PopUp.Show("", "Unread");
        _game.Step();
        _game.PressKey(Key.Enter);
        _game.Command("film").Step(0.5);
        _game.PressKey(Key.Escape);
        // This Escape closes only the battery saver, not the film or the message box.
        Assert.Null(Screen.OnlyLayer);
        Assert.True(Shows("UICinematicManager"));
        Assert.Equal("Unread", _game.PopUp.Text);
        // Keys reach the film again once the battery saver is gone, so the second Escape ends it.
        _game.PressKey(Key.Escape);
        Assert.False(Shows("UICinematicManager"));
    }

    /// <summary>
    /// {0} is the frame rate, {2} the time and {3} the kind of server. An unknown placeholder such
    /// as {4} becomes empty. Four seconds after 23:59:58 the clock has passed midnight and reads
    /// 00:00.
    /// </summary>
    [Theory]
    [InlineData("{2} {3}", "00:00 - OT")]
    [InlineData("{0}", "10 fps")]
    [InlineData("{4}", "")]
    public void The_server_decides_the_layout_of_the_status_line(string layout, string read)
    {
        _game.Receive(PacketCode.SERVER_TYPE, packet => packet.AddUInt8(2));
        _game.Receive(PacketCode.SERVER_TIME, packet => packet.AddUInt8(23).AddUInt8(59).AddUInt8(58));
        _game.Receive(PacketCode.GAME_INFO, packet => packet.AddString(layout));
        // Such a long step runs in frames of a tenth of a second.
        _game.Step(4);
        Assert.Equal(read, _game.Text("FPS/_cornerFPS"));
    }

    /// <summary>
    /// A float near 604800 seconds moves in steps of 1/16 second. The extra 0.03 is no multiple of
    /// that, so the rounding would show up in a ping computed from the returned value alone.
    /// </summary>
    [Fact]
    public void The_ping_is_still_exact_after_a_week()
    {
        string Ping()
        {
            // The layout {1} leaves the ping as the whole text, so two results can be compared as
            // strings.
            _game.Receive(PacketCode.GAME_INFO, static packet => packet.AddString("{1}"));
            _game.Step(12);
            return _game.Text("FPS/_cornerFPS");
        }

        var ping = Ping();
        // The week passes offline, and the second ping is measured on a new connection.
        _game.CutConnection();
        // The packet holds the time as a float, which after a week is some hundredths of a second off.
        Game.Step(7 * DAY + 0.03);
        _game.AwaitReconnect();
        Assert.Equal(ping, Ping());
    }

    [Fact]
    public void The_status_line_shows_the_new_time_after_the_clock_was_set()
    {
        // The wait after this lets the line refresh by itself; no packet announces the new time.
        RealTime.ReplaceClock(static () => new(2026, 12, 23, 3, 15, 0));
        _game.Step(2);
        Assert.Contains("03:15", _game.Text("FPS/_cornerFPS"));
    }

    [Fact]
    public void The_battery_saver_hides_and_mutes_the_game_until_escape_a_disconnect_or_another_scene()
    {
        var isMuted = false;
        using var heard = Talveria.Client.Audio.AudioManager.OnFullMute.Listen(value => isMuted = value);

        // Sound, camera and screen layer must change together. The pattern is false without a main
        // camera, so the check also works in a scene that has none.
        void AssertAway(bool isAway)
        {
            Assert.Equal(isAway, isMuted);
            Assert.Equal(isAway, Camera.Main is { Layers: 0 });
            Assert.Equal(isAway, Screen.OnlyLayer is not null);
        }

        // The coins arrive while the battery saver is open, so its text has to follow the change.
        _game.Command("away").Command("coins 1000");
        AssertAway(true);
        // The character had 5,000 coins.
        Assert.Equal("6.000", _game.Text("UiBatterySaver/_zenText"));
        _game.PressKey(Key.Escape);
        AssertAway(false);
        // Escape is used up by the battery saver and must not open the menu as well.
        Assert.False(UIWindow.GetWindow<UIMenu>()!.IsOpen);

        _game.Command("away");
        _game.CutConnection();
        AssertAway(false);

        _game.AwaitReconnect();
        _game.Command("away");
        SceneLoader.LoadScene(SceneID.CharacterSelect);
        // Loading a scene takes several frames, so the test waits for the sound before it checks
        // the rest.
        _game.WaitUntil(() => !isMuted);
        AssertAway(false);
    }
}
