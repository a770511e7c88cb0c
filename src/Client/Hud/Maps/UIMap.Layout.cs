/*
 * Lays out the world map window: the picture on the left, the legend and hints on the right. Rows
 * made by OptionalLegend are also recorded in _legend, where OnUpdate shows or hides them
 * according to the icons of the current markers. The picture is given _objectList, the list that
 * the packet and event handlers fill.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

partial class UIMap
{
    /// <summary>
    /// The title given here is only the initial one. OnMapName replaces it with the name of the
    /// map, or restores it when that name is empty.
    /// </summary>
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(MenuEntry.Map.Text, static window => new UIMap(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.TRAVEL), DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Map)],
    };

    [Gallery] static Locator Town(GameDriver driver) => driver.Open<UIMap>();

    [Gallery]
    static Locator HuntingGround(GameDriver driver)
    {
        driver.Command("peace").Warp(GameDriver.HUNTING_GROUND, 112, 124);
        return driver.Open<UIMap>();
    }

    /// <summary>
    /// The party is formed before the map opens. On opening, HandlePicture removes the party's
    /// markers and tells the server that the map is shown, which makes it send them again.
    /// </summary>
    [Gallery]
    static Locator Party(GameDriver driver)
    {
        driver.Command("level 60").Command("party 3").Command("peace").Warp(GameDriver.HUNTING_GROUND, 112, 124);
        return driver.Step(4).Open<UIMap>();
    }

    WorldMapPicture _mapImage = null!;
    /// <summary>
    /// HandlePicture shows the first label when loading leaves the picture without a sprite.
    /// Navigate shows the second only while the server allows walking by click.
    /// </summary>
    Label _noPicture = null!, _walkHint = null!;

    /// <summary>The legend rows that are visible only while a marker has their icon.</summary>
    readonly List<(Icon Icon, Row Row)> _legend = [];

    /// <summary>
    /// Each run adds the optional rows to _legend, so a second run would leave the rows of the
    /// first in it.
    /// </summary>
    protected override Element Layout() => new Row
    {
        Gap = Theme.SectionGap,
        AlignChildren = Align.Stretch,
        Children =
        [
            _mapImage = new WorldMapPicture(_objectList),
            new Column
            {
                Grow = 1,
                Children =
                [
                    Legend(new(Icon.Arrowhead, Theme.Bone), You),
                    Legend(MarkerLook.Party, T("Party")),
                    Legend(MarkerLook.Monster, T("Beasts")),
                    OptionalLegend(MarkerLook.Gate, T("Gates")),
                    OptionalLegend(MarkerLook.Quest, T("Quests")),
                    OptionalLegend(MarkerLook.Merchant, T("Merchants")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.SMITH), T("Crafts")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.WAREHOUSE), T("Warehouse")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.TRAINER), T("Class trainer")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.GUILD), T("Guilds")),
                    OptionalLegend(MarkerLook.Obelisk, T("Obelisks")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.PEDESTAL), T("Pedestals")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.LEVER), T("Levers, switches")),
                    OptionalLegend(MarkerLook.OfData(MiniMapData.STATUE), T("Statues")),
                    OptionalLegend(MarkerLook.Npc, T("People")),
                    OptionalLegend(MarkerLook.Hunting, T("Hunting spots")),
                    OptionalLegend(MarkerLook.Mine, T("Mining")),
                    OptionalLegend(MarkerLook.Boss, T("Bosses")),
                    new Spacer(),
                    _noPicture = new Label(T("There is no map of this place.")) { Look = Look.Quiet.In(Theme.Amber), Visible = false },
                    _walkHint = new Label(T("Click to walk there.")) { Look = Look.Quiet, Visible = false },
                    new Label(T("Drag to move it.")) { Look = Look.Quiet },
                    new Label(T("The wheel zooms.")) { Look = Look.Quiet },
                ],
            },
        ],
    };

    /// <summary>
    /// Rows are matched by icon alone, not by colour or marker type. The first gate added makes the
    /// gate row visible at the next update, and removing the gates hides it again unless another
    /// marker has the same icon. Two looks with the same icon would show both their rows.
    /// </summary>
    Row OptionalLegend(MarkerLook look, Caption name)
    {
        var row = Legend(look, name);
        _legend.Add((look.Icon, row));
        return row;
    }

    /// <summary>
    /// A look without an icon gets a lozenge, the shape that DrawMarker draws in that case. The
    /// glyph is 21 units at a scale of 1, so a look of size 21 is unscaled and one of size 42 would
    /// be doubled.
    /// </summary>
    static Row Legend(MarkerLook look, Caption name) => new()
    {
        Height = 30,
        Gap = 9,
        Children =
        [
            new Glyph(look.Icon == Icon.None ? Icon.Lozenge : look.Icon, 21) { Color = look.Color, Scale = look.Size / 21 },
            new Label(name) { Look = Look.Quiet, Lines = 1, Grow = 1 },
        ],
    };
}
