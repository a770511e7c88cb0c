using System.Reflection;

namespace Talveria.Client.Ui;

/// <summary>The HUD and the menu with every place taken: by its real part where there is one, else by a stand-in of its size.</summary>
static class DockSamples
{
    [Gallery(World = true)] static Element? Hud(Visitor visitor) => Show(visitor, hasStick: false);
    [Gallery] static Element? HudWithStick(Visitor visitor) => Show(visitor, hasStick: true);

    [Gallery]
    static UIWindow Menu()
    {
        TakeTiles();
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
        SettingsManager.Change(SettingId.MovementTypeNew, hasStick ? 0 : 1);
        TakeTiles();
        var docks = Game.Scene!.GetBelow<Docks>()!;
        foreach (var one in StandIns())
            if (!Standing.All.Any(real => (real.Dock, real.Order) == (one.Dock, one.Order))) docks.Put(one);
        foreach (var line in (string[])["timer 2478", "score guilds 14 9", "buff 1", "buff 2", "buff 11"]) visitor.Command(line);
        // Until the name of the map has gone.
        visitor.Step(5);
        PopUp.ShowNotification("Two items were left on the ground.");
        visitor.Step(0.5);
        return null;
    }

    static void TakeTiles()
    {
        foreach (var field in typeof(MenuEntry).GetFields(BindingFlags.Public | BindingFlags.Static))
            if (field.GetValue(null) is MenuEntry entry && MenuTile.Of(entry) is null) Game.Scene!.Add(new MenuTile(entry));
        foreach (var entry in (MenuEntry[])[MenuEntry.Stats, MenuEntry.Dailies, MenuEntry.Mail, MenuEntry.DailyBonus]) MenuTile.Of(entry)!.HasNews = true;
    }

    static Standing[] StandIns() =>
    [
        Box(Dock.Party, "Party", 264, 225, HudOrder.Party),
        Box(Dock.Requests, "Request", 360, 276, HudOrder.PlayerRequest),
        Box(Dock.OverChat, "Siege", 432, 102, HudOrder.Siege),
        Box(Dock.TopLane, "Guild announcement", 432, 60, HudOrder.GuildAnnouncement),
        Part(Dock.TopLane, static () => new Label("The gate has fallen.") { Look = Look.Strong.OnScene }, HudOrder.EventMessages),
        Box(Dock.Banner, "Result banner", 540, 204),

        Upper(MenuEntry.Subscription, HudOrder.Subscription),
        Upper(MenuEntry.Wheel, HudOrder.Wheel),
        Upper(MenuEntry.DailyBonus, HudOrder.DailyBonus),
        Upper(MenuEntry.Tournaments, HudOrder.Tournaments),
        Upper(MenuEntry.Events, HudOrder.Events),
        Upper(MenuEntry.Shop, HudOrder.Shop),
        Small(Dock.Signs, Icon.Mail, HudOrder.Mail),
        Small(Dock.Signs, Icon.AddPerson, HudOrder.FriendRequests, count: 1),
        Small(Dock.Signs, Icon.People, HudOrder.Applicants, count: 12),
        Small(Dock.Signs, Icon.Medal, HudOrder.Achievements),
        Part(Dock.Map, Quest, HudOrder.TutorialQuest),
        Box(Dock.LootList, "Loot", 240, 171),
        Box(Dock.LootNotices, "Loot notices", 156, 120),
        Small(Dock.HuntButtons, Icon.Hammer, HudOrder.Durability, count: 2),
        Small(Dock.HuntButtons, Icon.Purse, HudOrder.Loot),
        Small(Dock.HuntButtons, Icon.Bars, HudOrder.HuntingLog),
        Small(Dock.HuntButtons, Icon.Potion, HudOrder.AutoPotion),
        Small(Dock.HuntButtons, Icon.Sliders, HudOrder.AutoHuntSettings),
        Part(Dock.HuntButtons, static () => new Button(Icon.SwordLoop, "Hunting") { Width = 156, IsActive = true }, HudOrder.AutoHunt),

        Box(Dock.BottomLane, "Timer", 240, 42, HudOrder.BottomTimer),
        Box(Dock.BottomLane, "Achievement", 480, 66, HudOrder.AchievementBanner),
    ];

    static Standing Part(Dock dock, Func<Element> make, int order = HudOrder.Last) => new(dock, order, $"{dock}", make);

    static Standing Box(Dock dock, string name, float width, float height, int order = HudOrder.Last) =>
        Part(dock, () => new Glass { Size = (width, height), Children = [new Label(name) { Look = Look.Quiet }] }, order);

    static Standing Small(Dock dock, Icon icon, int order, int count = 0) => Part(dock, () => new HudButton(icon, $"{icon}") { Count = count }, order);
    static Standing Upper(MenuEntry entry, int order) => Part(Dock.UpperButtons, () => new HudButton(entry), order);

    static Glass Quest()
    {
        var goals = new Label("Drive off the hounds");
        return new() { Children = [new GlassHead("Teeth in the Grass", goals), goals] };
    }
}
