/*
 * Plays a game in town and compares what the HUD displays with the state behind it. A test acts
 * through commands, pointer and keys, received packets or channel events, lets the game run with
 * Step or WaitUntil where an effect needs time, and then reads labels, bars and buttons by their
 * paths. xUnit creates an instance for each test, so the field starts a new game each time and
 * Dispose ends it.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>The HUD in the town of the practice realm.</summary>
public sealed class HudTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    T Find<T>(string path) where T : class => _game.Locate().Find<T>(path);
    string Text(string path) => Find<Label>(path).Text;

    [Fact]
    public void Buttons_below_a_notification_that_was_read_stay_in_place_until_the_next_warp()
    {
        var bell = _game.Find<HudButton>("SignsDock/Notifications");
        var place = Mail();
        _game.Hover(bell);
        // The first click reads the notifications, and the second hits the gap left by the button. Neither makes the character walk.
        var gap = bell.ScreenMiddle;
        // The point was stored before the first click, because the second must hit the same spot
        // when the button is gone.
        _game.Click(gap);
        _game.Step(1);
        _game.Click(gap);
        _game.Step(0.2);
        Assert.False(ViewportManager.Me!.IsMove);

        // Leaving with the pointer and waiting must not close the gap either. The count of 0 below
        // proves that the first click did read the notifications; without it, an unchanged place
        // would mean nothing.
        _game.MovePointer(new(400, 400));
        _game.Step(10);
        Assert.Equal((0, place), (bell.Count, Mail()));

        _game.Warp(TestGame.HUNTING_GROUND, 112, 124);
        _game.Step(0.2);
        Assert.NotEqual(place, Mail());

        Vector2 Mail() => _game.Find<HudButton>("SignsDock/UIMailNotification").ScreenMiddle;
    }

    [Fact]
    public void The_tooltip_of_a_notification_button_is_hidden_with_it_even_if_the_pointer_stays()
    {
        // Only a shown button that needs news can vanish when its news is cleared below, so the
        // others are filtered out.
        var last = Game.Root.All<HudButton>().Last(static button => button is { ShowsOnlyWithNews: true, IsOn: true });
        var card = Game.Root.All<ToolTipCard>().Single();
        _game.Hover(last);
        _game.Step(0.5);
        Assert.True(card.IsOn);

        // The pointer is not moved from here on, so the card has to close because its button went
        // away.
        last.Count = 0;
        last.HasNews = false;
        _game.Step(0.5);
        Assert.False(card.IsOn);
    }

    [Fact]
    public void The_HUD_shows_damage_and_death_and_a_dead_player_respawns_in_town()
    {
        var health = Find<Bar>("UIPlayerFrame/_power0");
        var deathSign = Find<Element>("DeathMessage");
        Assert.Equal("Corva", Text("UIPlayerFrame/_name"));
        Assert.Equal("1", Text("UIPlayerFrame/_level"));
        Assert.Equal(("134 / 134", 1), (health.Text, health.Value));

        _game.Command("hurt 30");
        // The 30 is a percentage: 70 % of 134 is 93.8, shown as 93, and the bar stands at 93 / 134
        // = 0.694.
        Assert.Equal(("93 / 134", 0), (health.Text, deathSign.Alpha));
        Assert.InRange(health.Value, 0.69f, 0.7f);

        // Dying outside the town makes the respawn visible as a change of the map name.
        _game.Command("warp 2");
        _game.WaitUntil(() => Text("UIMiniMap/_serverName") == "Ribwater");
        // The shop covers the death message, so a notice appears instead.
        _game.Open(WindowId.InGameShop);
        _game.Command("die");
        _game.Step(1);
        Assert.Equal((0, 1), (health.Value, deathSign.Alpha));
        Assert.Contains("Auto potion", Text("DeathMessage/_line"));
        Assert.Contains("You have died", _game.Locate("UIEventMessage").Texts);

        _game.WaitUntil(() => ViewportManager.Me is { IsLive: true } && Text("UIMiniMap/_serverName") == "Saltgate");
        _game.Step(1);
        Assert.Equal((1, 0), (health.Value, deathSign.Alpha));
    }

    [Fact]
    public void The_names_of_the_target_and_the_map_change_with_the_language()
    {
        const ushort SMITH = 300;

        _game.TalkTo(SMITH);
        // A change of language ends a conversation, but keeps the target.
        var smith = ViewportManager.Target;
        _game.PressKey(Key.Escape);
        ViewportManager.Target = smith;
        Channels.UpperTimerText.Invoke(Phrase.Cancel);
        // One of three gives a fraction, so the percentage also reveals the decimal comma of the
        // new language. Both texts are set before the change, which must translate what is already
        // on display.
        UserManager.OnUpdateExperience.Invoke(1, 3);
        LanguageManager.ChangeLanguage("Portuguese", setting: false);
        _game.Step(0.5);
        Assert.Equal((ViewportManager.FindUnit(ViewportManager.Target)!.Name, "Portossal"), (Text("UITargetFrame/_name"), Text("UIMiniMap/_serverName")));
        // The check above only shows that the frame agrees with the unit. The prefix proves that
        // the name itself is translated.
        Assert.StartsWith("Brannoc, o", Text("UITargetFrame/_name"));
        Assert.Equal(("Cancelar", "33,3 %"), (Text("UIUpperTimer/_descriptionText"), Text("UIExperience/_percent")));
    }

    [Fact]
    public void Health_has_no_thousands_separators()
    {
        // Level 1 has 134 health, too little for a separator. The restart makes the client enter
        // with the new level, and the pattern demands at least four digits in a row on both sides.
        _game.Player.Character.Level = 1000;
        _game.Restart();
        Assert.Matches(@"^\d{4,} / \d{4,}$", Find<Bar>("UIPlayerFrame/_power0").Text);
    }

    [Fact]
    public void The_minimap_shows_coordinates_and_channel_and_can_be_collapsed()
    {
        _game.Command("warp 1");
        _game.Step(1);
        var me = ViewportManager.Me!;
        var start = Text("UIMiniMap/_coordinates");
        Assert.Equal($"{(int)me.Position.X}, {(int)me.Position.Z}", start);
        Channels.TerrainClick.Invoke(me.Position - new Vector3(0, 0, 3));
        _game.Step(2);
        Assert.NotEqual(start, Text("UIMiniMap/_coordinates"));
        Assert.Equal($"{(int)me.Position.X}, {(int)me.Position.Z}", Text("UIMiniMap/_coordinates"));

        _game.WaitUntil(() => Find<Element>("UIMiniMap/_frame").Visible);
        _game.Click("UIMiniMap/_foot");
        Assert.False(Find<Element>("UIMiniMap/_frame").Visible);
        _game.Click("UIMiniMap/_foot");
        Assert.True(Find<Element>("UIMiniMap/_frame").Visible);

        _game.Receive(PacketCode.CHANNEL_INFO, packet => packet.AddString("East"));
        Assert.Equal("East - Saltgate", Text("UIMiniMap/_serverName"));
    }

    [Fact]
    public void Experience_gained_within_three_seconds_is_shown_as_one_sum()
    {
        _game.Command("gain 20");
        _game.Step(2);
        // Two seconds lie within the window, so 20 and 12 are added up to 32.
        _game.Command("gain 12");
        // The first level takes 100 experience.
        Assert.Equal(("+ 32 XP", "32.0 %"), (Text("UIExperience/_addExpText"), Text("UIExperience/_percent")));
        // Four seconds without a gain end the sum. The next gain must show + 1 and not + 33.
        _game.Step(4);
        Assert.Equal(0, Find<Label>("UIExperience/_addExpText").Alpha);
        _game.Command("gain 1");
        Assert.Equal("+ 1 XP", Text("UIExperience/_addExpText"));

        // At the highest level, there is no more experience to gain.
        _game.Receive(PacketCode.EXPERIENCE, packet => packet.AddInt64(0).AddInt64(0));
        Assert.Equal(0, Find<Element>("UIExperience").Alpha);
    }

    [Fact]
    public void The_pvp_button_toggles_pvp()
    {
        // PvP starts switched off, so the first click must give true and the second false, for the
        // flag and the icon alike.
        foreach (var isOn in (bool[])[true, false])
        {
            _game.Click("UIPlayerFrame/_pvpButton");
            Assert.Equal((isOn, isOn), (AttackManager.IsPVP, Find<Element>("UIPlayerFrame/_pvpIcon").Visible));
        }
    }

    [Fact]
    public void The_boss_timer_counts_down_until_the_boss_spawns()
    {
        void Announce(bool isOver, uint seconds) => _game.Receive(PacketCode.MINIMAP_BOSS, packet => packet.AddBool(isOver).AddUInt32(seconds));

        var timer = Find<Element>("UIMapBoss");
        Announce(false, 3);
        Assert.True(timer.Visible);
        // After 2.5 of the 3 seconds the timer still shows; after 3.5 it must be gone.
        _game.Step(2.5);
        Assert.True(timer.Visible);
        _game.Step(1);
        Assert.False(timer.Visible);

        Announce(false, 90);
        // The flag outweighs the time: even with 90 seconds left, a boss reported as over hides
        // the timer.
        Announce(true, 90);
        Assert.False(timer.Visible);
        _game.Receive(PacketCode.MINIMAP_BOSS);
        Assert.False(timer.Visible);
    }

    [Fact]
    public void Chat_shows_over_the_speakers_head_and_experience_is_reported_only_if_the_setting_is_on()
    {
        const string NO_RECEIVER = "";

        OutPacket.Create(PacketCode.TALK).AddUInt8((byte)ChatType.Normal).AddString(NO_RECEIVER).AddString("Is the bridge safe?").Send();
        _game.Step(0.1);
        Assert.Equal("Is the bridge safe?", ViewportManager.Me!.NamePlate!.Dialog);

        TestTexts.Load((LanguageFile.Text, 1631, "{0} gained"));
        var lines = new List<uint>();
        using var heard = ChatManager.AddMessageEvent.Listen(lines.Add);
        SettingsManager.Change(SettingId.DisplayExperienceGain, false);
        _game.Command("gain 5");
        SettingsManager.Change(SettingId.DisplayExperienceGain, true);
        _game.Command("gain 7");
        // The typed commands are chat lines themselves. The event only hands out ids, so the
        // messages are looked up at the end. The first gain leaves no report because the setting
        // was off.
        Assert.Equal(["#gain 5", "#gain 7", "7 gained"], lines.Select(static id => ChatManager.Instance.FindMessage(id)!.Message));
    }
}
