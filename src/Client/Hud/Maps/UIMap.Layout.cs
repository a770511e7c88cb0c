using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

partial class UIMap
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(MenuEntry.Map.Text, static window => new UIMap(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.TRAVEL), DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Map)],
    };

    [Gallery] static Sight Town(Visitor visitor) => visitor.Open<UIMap>();

    [Gallery]
    static Sight HuntingGround(Visitor visitor)
    {
        visitor.Command("peace").Warp(2, 112, 124);
        return visitor.Open<UIMap>();
    }

    [Gallery]
    static Sight Party(Visitor visitor)
    {
        visitor.Command("level 60").Command("party 3").Command("peace").Warp(2, 112, 124);
        return visitor.Step(4).Open<UIMap>();
    }

    WorldMapPicture _mapImage = null!;
    Label _noPicture = null!, _walkHint = null!;

    /// <summary>Signs that only a few maps have are explained there.</summary>
    readonly List<(MarkerLook Look, Row Row)> _rareLegend = [];

    protected override Element Layout() => new Row
    {
        Gap = Theme.Part,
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
                    Legend(MarkerLook.Monster, T("Monsters")),
                    Legend(MarkerLook.Gate, T("Gates")),
                    Legend(MarkerLook.Quest, T("Quests")),
                    Legend(MarkerLook.Merchant, T("Merchants")),
                    LegendOf(MiniMapData.SMITH, T("Crafts")),
                    LegendOf(MiniMapData.WAREHOUSE, T("Warehouse")),
                    LegendOf(MiniMapData.TRAINER, T("Class trainer")),
                    LegendOf(MiniMapData.GUILD, T("Guilds")),
                    LegendOf(MiniMapData.PEDESTAL, T("Levers, switches")),
                    LegendOf(MiniMapData.STATUE, T("Statues")),
                    Legend(MarkerLook.Person, T("People")),
                    Legend(MarkerLook.Hunting, T("Hunting spots")),
                    Legend(MarkerLook.Mine, T("Mining")),
                    Legend(MarkerLook.Boss, T("Bosses")),
                    new Spacer(),
                    _noPicture = new Label(T("There is no map of this place.")) { Look = Look.Quiet.In(Theme.Amber), Visible = false },
                    _walkHint = new Label(T("Click to walk there.")) { Look = Look.Quiet, Visible = false },
                    new Label(T("Drag to move it.")) { Look = Look.Quiet },
                    new Label(T("The wheel zooms.")) { Look = Look.Quiet },
                ],
            },
        ],
    };

    Row LegendOf(byte data, Caption name)
    {
        var look = MarkerLook.OfData(data);
        var row = Legend(look, name);
        row.Visible = false;
        _rareLegend.Add((look, row));
        return row;
    }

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
