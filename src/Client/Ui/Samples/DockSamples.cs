namespace Talveria.Client.Ui;

/// <summary>The HUD and the menu with news to show, and windows side by side.</summary>
static class DockSamples
{
    [Gallery(World = true)] static Element? Hud(Visitor visitor) => Show(visitor, hasStick: false);
    [Gallery] static Element? HudWithStick(Visitor visitor) => Show(visitor, hasStick: true);

    [Gallery]
    static UIWindow Menu()
    {
        BringNews();
        return UIWindow.GetWindow<UIMenu>()!;
    }

    /// <summary>A wide window with its card and its dialog, and a picker that finds the last room.</summary>
    [Gallery]
    static Element? SideBySide()
    {
        var owner = Game.Scene!.Add(new UIWindow("Merchant") { Size = WindowSize.Wide, Help = new(1) });
        owner.Show();
        foreach (var kind in (WindowKind[])[WindowKind.ItemCard, WindowKind.Picker, WindowKind.Dialog])
            Game.Scene.Add(new UIWindow($"{kind}", static _ => new Spacer(120)) { Kind = kind }).ShowFor(owner);
        return null;
    }

    static Element? Show(Visitor visitor, bool hasStick)
    {
        SettingsManager.Change(SettingId.MovementTypeNew, hasStick ? Movement.STICK : Movement.CLICKS);
        BringNews();
        foreach (var line in (string[])["timer 2478", "score guilds 14 9", "buff 1", "buff 2", "buff 11"]) visitor.Command(line);
        // Waits until the name of the map has gone.
        visitor.Step(5);
        PopUp.ShowNotification("Two items were left on the ground.");
        visitor.Step(0.5);
        return null;
    }

    static void BringNews()
    {
        foreach (var entry in (MenuEntry[])[MenuEntry.Stats, MenuEntry.Dailies, MenuEntry.Mail, MenuEntry.DailyBonus]) MenuTile.Of(entry)!.HasNews = true;
    }
}
