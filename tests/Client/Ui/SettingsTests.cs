/*
 * Checks that settings take effect and survive: automatic quality, change of language, switches
 * for brightness and ground patterns, and the frame rate. Most tests start a game in town and use
 * the settings window, then read the result from static state such as Quality, PostEffects or
 * Window. The frame rate test needs no town, since it writes a settings file to a test disk and
 * runs the start of the settings by hand.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Hud;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class SettingsTests
{
    [Fact]
    public void Automatic_quality_disables_shadows_last_and_says_so_but_a_chosen_quality_stays()
    {
        using var game = TestGame.InTown();
        var graphics = game.Open<UISettings>().Tab(1);
        Assert.Equal("Nothing is left out for speed.", graphics.Text("QualityRemark"));

        var steps = RunSlowly();
        // Shadows reach zero in the last step and not before.
        Assert.Equal(steps.Count - 1, steps.FindIndex(static step => step.Shadows == 0));
        // One step earlier, bloom, grass and full resolution are already given up.
        Assert.True(steps[^2] is { Bloom: false, Grass: false, Resolution: < 1 });
        Assert.Equal("Left out just now, to keep the game fluid: smooth edges, bloom, grass, full sharpness, shadows.", graphics.Text("QualityRemark"));

        // With a level chosen by the player, the same slow frames leave the quality at High
        // throughout.
        SettingsManager.Change(SettingId.QualityLevel, 0);
        Assert.Equal([Quality.High], RunSlowly());
        Assert.Equal("Nothing is left out for speed.", graphics.Text("QualityRemark"));

        // The quality levels that follow each other at five frames per second.
        static List<Quality> RunSlowly()
        {
            var steps = new List<Quality>();
            // A thousand frames of 0.2 seconds make 200 seconds, and each level is noted when it
            // first appears.
            for (var frame = 0; frame < 1000; frame++)
            {
                Quality.Observe(0.2);
                if (!steps.Contains(Quality.Current)) steps.Add(Quality.Current);
            }
            return steps;
        }
    }

    [Fact]
    public void An_open_window_updates_when_the_language_changes()
    {
        using var game = TestGame.InTown();
        var held = game.Command("held 1").Open<UiGremoryCase>();
        game.Open<UISettings>();
        // The item names are replaced in place and the event is raised by hand, so no other
        // language has to be loaded.
        foreach (var name in LanguageManager.GetTexts(LanguageFile.ItemName)!.Values) name.SetTranslation("Concha");
        LanguageManager.OnChangeLanguage.Invoke();
        game.Step(0.5);
        Assert.Contains(held.Texts, static text => text.Contains("Concha"));
    }

    [Fact]
    public void Auto_hunt_settings_survive_a_change_of_language()
    {
        using var game = TestGame.InTown();
        var plainAttack = game.Open<UIAutoAttack>().Find<Toggle>("_regularAttackToggle");
        // The value is flipped first, because a reset to the previous setting would otherwise go
        // unnoticed. The variable receives the new value.
        var wanted = plainAttack.Value = !plainAttack.Value;
        game.Open<UISettings>();
        LanguageManager.OnChangeLanguage.Invoke();
        Assert.Equal(wanted, plainAttack.Value);
    }

    [Fact]
    public void Brightness_and_ground_patterns_can_be_switched_off()
    {
        using var game = TestGame.InTown();
        var graphics = game.Open<UISettings>().Tab(1);
        // A switch is found by its label, whose parent also holds the toggle. Single fails if the
        // text is missing or appears twice.
        Toggle Switch(string text) => graphics.Node.All<Label>().Single(label => label.Text == text).Parent!.Node.GetBelow<Toggle>()!;
        SettingsManager.Change(SettingId.GammaValue, 150);
        // The stored 150 arrives as 0.5, so the 0 further down can only come from the switch.
        Assert.Equal(0.5f, PostEffects.Gamma);
        Switch("Adjust the brightness").Value = Switch("Ground patterns").Value = false;
        Assert.Equal(0, PostEffects.Gamma);
        Assert.True(Game.Root.GetBelow<Ground>()!.IsPlain);
    }

    // A rate that is not an option becomes the nearest one.
    [Theory]
    [InlineData(null, null, 60)]
    [InlineData("45", null, 45)]
    [InlineData("120", null, 144)]
    [InlineData("0", null, -1)]
    [InlineData("fast", null, 60)]
    [InlineData("144", 1, 30)]
    public void The_frame_rate_comes_from_the_settings_file_until_the_player_chooses_one(string? written, int? chosen, int rate)
    {
        using var disk = new TestDisk();
        // Without a value no file is written, which covers a first start. That case and the
        // unreadable "fast" both end at 60.
        if (written is not null) File.WriteAllText(Path.Combine(disk.Path, "Settings.ini"), $"[Game]\nFps = {written}\n");
        // The choice is stored as the number of an option, not as a rate: option 1 gives 30 and
        // wins over the 144 in the file.
        if (chosen is { } option) SettingsManager.Change(SettingId.FPS, option);
        // The order matters: the file is read first, then its rate is suggested, and the settings
        // node applies the result in the next step.
        IniWorker.Init();
        GlobalSettings.SuggestFrameRate();
        Game.Root.Add(new Node("settings", new GlobalSettings()));
        Game.Step(0.02);
        Assert.Equal(rate, Window.FrameCap);
    }
}
