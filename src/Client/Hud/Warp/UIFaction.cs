/*
 * Lists a faction's warp destinations, with its lore on a further tab. A FACTION_OPEN packet
 * starts it: HandleOpen sets the title, tab captions and lore for that faction, shows the window,
 * and asks for the destinations through the inherited AskList. The tabs and the places come from
 * inherited methods, and Layout adds the lore page to them.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The warp destinations of a faction, and its lore. The server opens this window.</summary>
public sealed class UIFaction(UIWindow window) : WarpList(window, PacketCode.FACTION_WARP)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new("", static window => new UIFaction(window))
    {
        Size = WindowSize.Narrow, DisconnectEvent = NetworkManager.OnDisconnect, With = [new TalkWindow()],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("faction 1").Locate<UIFaction>();
    [Gallery] static Locator Lore(GameDriver driver) => driver.Command("faction 0").Locate<UIFaction>().Click("_loreTab");

    Tab _loreTab = null!;
    Label _loreDescription = null!;

    protected override Element Layout()
    {
        var tabs = MakeTabs();
        var places = MakePlaces();
        _loreDescription = new Label { TextAlign = Align.Centre };
        var lore = new Stage(new Picture(ItemArt.Banner.Sprite) { Size = (132, 132) }, _loreDescription) { Grow = 1, Visible = false };
        // The caption is empty because the faction isn't known until HandleOpen runs.
        _loreTab = tabs.Add(new Tab("") { Changed = SetCanvasInfo });
        return new Column { Gap = Theme.WideGap, Children = [tabs, places, lore] };

        // Runs when the lore tab changes, and shows exactly one of the two pages, so that they
        // don't share the column.
        void SetCanvasInfo(bool isLore)
        {
            places.Visible = !isLore;
            lore.Visible = isLore;
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.FACTION_OPEN, packet => HandleOpen(packet.GetUInt16()));
    }

    void HandleOpen(ushort faction)
    {
        var (name, lore) = faction switch
        {
            0 => (T(2810, "Saltgate Watch"), T(2812, "The Watch keeps the lamps burning and the roads open. Whoever guards a light is never alone.")),
            1 => (T(2811, "Free Keels"), T(2813, "The Free Keels go where the sea went. They promise to send word when they find it.")),
            // An unknown faction has no name, and keeps the previous lore.
            _ => (default(Caption), _loreDescription.Caption),
        };
        // A server may replace these texts with its own, in which {0} is the faction's name.
        Window.Title = T(2806, "{0}", name);
        _loreDescription.Caption = lore;
        _loreTab.Caption = T(2807, "Lore", name);
        NormalTab.Caption = T(2808, "Places", name);
        PvpTab.Caption = T(2809, "Contested", name);
        Window.Show();
        // The request carries the id, because the same FACTION_WARP code serves whichever faction
        // is open.
        AskList(packet => packet.AddUInt16(faction));
    }
}
