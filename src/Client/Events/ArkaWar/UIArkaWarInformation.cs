/*
 * Shows who holds each beacon while the war is on, and where the guild master is. The panel starts
 * hidden and follows the signals of ArkaWar: a state update shows or hides it, and a batch of
 * obelisks rebuilds its rows. Rows are kept by zone, so later signals about a state or a holder
 * find the row they change. UIArkaWarObeliskData draws such a row, and its icons serve the result
 * window too.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The panel below the minimap during the war: the holder of each beacon, and the position of the guild master.</summary>
public sealed class UIArkaWarInformation : Panel
{
    const string UNKNOWN = "-";

    /// <summary>
    /// Hidden until a state update reports a battle.
    /// </summary>
    [InGameplayScene(Dock.Map, HudOrder.GuildBattle)] static UIArkaWarInformation Part() => new() { Visible = false };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event beacons").Step(10).Locate<UIArkaWarInformation>();

    /// <summary>
    /// Holds the same rows as _obeliskContainer, keyed by zone; the two must be filled and emptied
    /// together.
    /// </summary>
    readonly Dictionary<byte, UIArkaWarObeliskData> _obelisks = [];
    Column _obeliskContainer = null!;
    Label _guildMasterNameText = null!, _guildMasterLocationText = null!, _guildMasterPositionText = null!;

    protected override Element Layout()
    {
        var container = new Column
        {
            Gap = 3,
            Children =
            [
                _obeliskContainer = new Column { Gap = 3 },
                new Divider(),
                new Row
                {
                    Gap = Theme.Gap,
                    Children = [new Glyph(Icon.CrownedPerson, 15) { Color = Theme.Amber }, _guildMasterNameText = Line(Look.Strong)],
                },
                new Row { Children = [_guildMasterLocationText = Line(Look.Quiet), _guildMasterPositionText = new Label(UNKNOWN) { Look = Look.Strong }] },
            ],
        };
        return new HudPanel { Children = [new HudPanelHeader(ArkaWar.Title, container), container] };

        // For the master's name and zone, which come from the server as text and are therefore
        // shown plain, without markup. The position is built from two numbers and uses an ordinary
        // label.
        static Label Line(Look look) => new(UNKNOWN) { Look = look, IsPlainText = true, Lines = 1, Grow = 1 };
    }

    protected override void OnCreate()
    {
        // The arguments can be ignored, because ArkaWar stores the new state before it raises the
        // signal.
        Listen(ArkaWar.OnUpdateState, (_, _) => Visible = ArkaWar.IsBattle);
        Listen(ArkaWar.OnRemoveObelisks, HandleRemoveObelisks);
        Listen(ArkaWar.OnAddObelisk, added => HandleAddObelisk(added.Data, added.State, added.GuildName));
        // A zone without a row is skipped; HandleAddObelisk sets state and holder itself once the
        // obelisk is announced.
        Listen(ArkaWar.OnObeliskState, (zone, state) => GetObeliskData(zone)?.SetState(state));
        Listen(ArkaWar.OnObeliskGuild, (zone, name) => GetObeliskData(zone)?.SetGuildName(name));
        Listen(ArkaWar.OnUpdateGuildMaster, HandleGuildMasterData);
        // Leaving the map ends the display without waiting for a packet. The next state update
        // decides anew.
        Listen(UserManager.OnChangeMap, _ => Visible = false);
    }

    public UIArkaWarObeliskData? GetObeliskData(byte zone) => _obelisks.GetValueOrDefault(zone);

    /// <summary>
    /// If the dictionary kept its entries, HandleAddObelisk would find a destroyed row and fill
    /// that one instead of adding a new one.
    /// </summary>
    void HandleRemoveObelisks()
    {
        _obeliskContainer.DestroyChildren();
        _obelisks.Clear();
    }

    void HandleAddObelisk(ArkaWar.ObeliskData data, byte state, string guildName)
    {
        // A zone that is announced twice updates its row, so the panel does not show it double.
        if (GetObeliskData(data.Zone) is not { } row)
        {
            row = _obeliskContainer.Add(new UIArkaWarObeliskData());
            _obelisks[data.Zone] = row;
        }
        row.SetData(data);
        row.SetState(state);
        row.SetGuildName(guildName);
    }

    void HandleGuildMasterData(ArkaWar.GuildMaster master)
    {
        // An empty name turns the three labels back to dashes, so no old position stays behind.
        // With a name, X 120 and Y 80 read "120 , 80".
        var isKnown = master.Name != "";
        _guildMasterNameText.Text = isKnown ? master.Name : UNKNOWN;
        _guildMasterLocationText.Text = isKnown ? master.ZoneName : UNKNOWN;
        _guildMasterPositionText.Text = isKnown ? $"{master.X} , {master.Y}" : UNKNOWN;
    }
}

/// <summary>The row of a beacon: its element, name, holder and state.</summary>
public sealed class UIArkaWarObeliskData : Composite
{
    /// <summary>
    /// The values are also the indices into s_states, so the order of the texts must match them.
    /// </summary>
    public const byte OPEN = 0, BROKEN = 1, HELD = 2;

    static readonly IndexedTexts s_states = new(1725, "Open", "Broken", "Held");

    Badge _icon = null!;
    Label _elementalAttributeText = null!, _zoneNameText = null!, _guildNameText = null!, _stateText = null!;

    protected override Element Layout() => new Row
    {
        Gap = Theme.Gap,
        Children =
        [
            _icon = new Badge(),
            new Column
            {
                Grow = 1,
                Children =
                [
                    new Row { Gap = Theme.Gap, Children = [_zoneNameText = Line(Look.Value), _elementalAttributeText = new Label()] },
                    new Row { Gap = Theme.Gap, Children = [_guildNameText = Line(Look.Quiet), _stateText = new Label()] },
                ],
            },
        ],
    };

    static Label Line(Look look) => new() { Look = look, IsPlainText = true, Lines = 1, ShrinksToFit = true, Grow = 1 };

    /// <summary>
    /// Takes an int so that both the byte from a packet and the elements listed by the result
    /// window fit. An attribute without a case gets the lozenge.
    /// </summary>
    public static Icon IconOf(int attribute) => attribute switch
    {
        ElementAttributeType.FIRE => Icon.Flame,
        ElementAttributeType.WATER => Icon.Drop,
        ElementAttributeType.EARTH => Icon.Mountain,
        ElementAttributeType.WIND => Icon.Wind,
        ElementAttributeType.DARKNESS => Icon.Moon,
        _ => Icon.Lozenge,
    };

    public void SetData(ArkaWar.ObeliskData data)
    {
        // The pure element colours are too dark for small text on glass.
        var color = ElementAttributeType.GetThemeColor(data.Attribute);
        _icon.Icon = IconOf(data.Attribute);
        _icon.Edge = color;
        _elementalAttributeText.Caption = ElementAttributeType.GetCaption(data.Attribute);
        _elementalAttributeText.Color = color;
        _zoneNameText.Text = data.ZoneName;
    }

    /// <summary>
    /// A held beacon is ash, while open and broken ones stand out in amber.
    /// </summary>
    public void SetState(byte state)
    {
        _stateText.Caption = s_states[state];
        _stateText.Color = state == HELD ? Theme.Ash : Theme.Amber;
    }

    /// <summary>
    /// An empty name means that no guild holds the beacon. Caption is used for both cases because
    /// the substitute is a translated text.
    /// </summary>
    public void SetGuildName(string name) => _guildNameText.Caption = name == "" ? T("Nobody") : name;
}
