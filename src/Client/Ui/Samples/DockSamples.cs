namespace Talveria.Client.Ui;

/// <summary>Samples of the HUD and the menu with news, and of windows side by side.</summary>
static class DockSamples
{
    [Gallery(World = true)] static Element? Hud(GameDriver driver) => Show(driver, hasStick: false);
    [Gallery] static Element? HudWithStick(GameDriver driver) => Show(driver, hasStick: true);

    [Gallery]
    static UIWindow Menu()
    {
        AddNews();
        return UIWindow.GetWindow<UIMenu>()!;
    }

    /// <summary>A wide window with an item card, a dialog and a picker, which fill the screen.</summary>
    [Gallery]
    static Element? SideBySide()
    {
        var owner = Game.Scene!.Add(new UIWindow("Merchant") { Size = WindowSize.Wide, Help = new(1) });
        owner.Show();
        foreach (var kind in (WindowKind[])[WindowKind.ItemCard, WindowKind.Picker, WindowKind.Dialog])
            Game.Scene.Add(new UIWindow($"{kind}", static _ => new Spacer(120)) { Kind = kind }).ShowFor(owner);
        return null;
    }

    static Element? Show(GameDriver driver, bool hasStick)
    {
        SettingsManager.Change(SettingId.MovementTypeNew, hasStick ? Movement.STICK : Movement.CLICKS);
        AddNews();
        foreach (var line in (string[])["timer 2478", "score guilds 14 9", "buff 1", "buff 2", "buff 11"]) driver.Command(line);
        // Waits until the map's name has faded.
        driver.Step(5);
        PopUp.ShowNotification("Two items were left on the ground.");
        driver.Step(0.5);
        return null;
    }

    static void AddNews()
    {
        foreach (var entry in (MenuEntry[])[MenuEntry.Stats, MenuEntry.Dailies, MenuEntry.Mail, MenuEntry.DailyBonus]) MenuTile.Of(entry)!.HasNews = true;
    }
}
