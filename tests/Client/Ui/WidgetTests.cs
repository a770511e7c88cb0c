/*
 * Checks single controls in a game without a world: effects, repeating buttons, switches, settings
 * sliders, short-lived entries and click sounds. A test shows one control, drives it with the
 * pointer or by its properties, and lets time pass in steps. Effects and repetition run on that
 * game time, so the lengths of the steps decide the results.
 */
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class WidgetTests : IDisposable
{
    readonly TestGame _game = new();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_twinkling_star_rotates_only_while_it_is_invisible()
    {
        // The star fades out in one second and back in during the next, so it is invisible after one and three seconds. Show takes the first 0.3.
        var star = _game.Show(new Glyph(Icon.Star) { With = [new UIEffect1()] });
        Assert.Equal(0, star.Rotation);

        // The steps end at about 1.2, 2.7 and 3.2 seconds. The star is invisible at 1 and at 3, so
        // it turns before the first and the third check but not before the second.
        _game.Step(0.9);
        var turn = star.Rotation;
        Assert.NotEqual(0, turn);

        _game.Step(1.5);
        Assert.Equal(turn, star.Rotation);

        _game.Step(0.5);
        Assert.NotEqual(turn, star.Rotation);
    }

    [Fact]
    public void A_held_button_repeats_and_the_next_click_still_counts()
    {
        var clicks = 0;
        var button = _game.Show(new Button("More") { Repeats = true, Clicked = () => clicks++ });
        _game.Hover(button);
        // The button is pressed without a release, which a normal click of the test game would
        // include.
        Game.Input.Set(MouseButton.Left, true);
        _game.Step();
        // A click with the right button does not end the repetition.
        foreach (var isDown in (bool[])[true, false])
        {
            Game.Input.Set(MouseButton.Right, isDown);
            _game.Step();
        }
        _game.Step(0.7);
        Assert.InRange(clicks, 4, 6);

        // The mouse button is released outside the control.
        _game.MovePointer(new(5, 5));
        Game.Input.Set(MouseButton.Left, false);
        _game.Step();
        var before = clicks;
        Assert.True(Pointer.Click(button));

        _game.Step();
        // The end of the repetition must not swallow the next click, nor count it twice.
        Assert.Equal(before + 1, clicks);
    }

    [Fact]
    public void A_switch_wraps_around_or_stops_at_its_ends()
    {
        var chosen = new List<int>();
        var round = _game.Show(new UISwitchSelect { Options = ["a", "b"], Changed = chosen.Add });
        // Starting at 0, next gives 1, next wraps around to 0, and previous wraps around to 1.
        _game.Locate(round).Click("_next").Click("_next").Click("_previous");
        Assert.Equal([1, 0, 1], chosen);

        var ends = _game.Show(new UISwitchSelect { Loops = false, Options = ["a", "b"] });
        // Without wrapping, the first option disables the way back and leaves the way forward
        // open.
        Assert.Equal((false, true), (ends.Node.Find("_previous")!.Get<Button>()!.Interactable, ends.Node.Find("_next")!.Get<Button>()!.Interactable));
        ends.Options = [];
        // An empty list has no valid index, so the selection becomes -1.
        Assert.Equal(-1, ends.SelectedIndex);
    }

    [Fact]
    public void Controls_of_settings_show_the_stored_value_and_store_the_chosen_one()
    {
        SettingsManager.Change(SettingId.MusicVolume, 40);
        var values = new List<int>();
        using var _ = Channels.Setting(SettingId.MusicVolume).Listen(values.Add);
        Channels.SettingsDisplay.Invoke(true);
        _game.Step(0.3);
        // The slider is recognised by the value 40 stored above, which has to be in place before
        // the settings are shown.
        var slider = Game.Persistent.All<SliderSetting>().First(static one => one.Value == 40);
        slider.Value = 63;
        // Single also proves that the chosen value was announced just once.
        Assert.Equal((63, 63), (values.Single(), SettingsManager.GetInt(SettingId.MusicVolume, 100)));

        // The control follows a change from elsewhere, and listeners are called only once.
        SettingsManager.Change(SettingId.MusicVolume, 10);
        Assert.Equal((10, 2), (slider.Value, values.Count));
    }

    [Fact]
    public void Only_the_latest_entries_stay_and_only_for_a_while()
    {
        var news = _game.Show(new UIFixedContent<string>(static text => new Label(text)) { Count = 2, Duration = 2 });
        // There is room for two entries, so the third pushes out the oldest.
        foreach (var text in (string[])["one", "two", "three"]) news.AddItem(text);
        Assert.Equal(["two", "three"], news.Children.Select(static child => ((Label)child).Text));
        _game.Step(1);
        // Time goes on for hidden entries: after 1 visible and 1.5 hidden seconds, the duration of
        // 2 is over.
        news.Visible = false;
        _game.Step(1.5);
        Assert.Empty(news.Children);
    }

    [Fact]
    public void Buttons_play_a_click_unless_they_have_a_sound_of_their_own()
    {
        var sounds = new List<string>();
        using var _ = AudioManager.OnPlayClip.Listen(data => sounds.Add(data.Asset));
        // The three buttons have no sound of their own, a different one, and None, which means
        // silence. Three clicks therefore give two sounds.
        Button[] buttons = [new("a"), new("b") { With = [new UIButtonSound(UIClip.iRepair)] }, new("c") { With = [new UIButtonSound(UIClip.None)] }];
        foreach (var button in buttons) _game.Show(button).Click();
        Assert.Equal(["iButtonClick", "iRepair"], sounds);
    }
}
