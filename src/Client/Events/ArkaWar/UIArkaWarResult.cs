/*
 * Shows the outcome of the war in a window that is reused from one war to the next. OnResult
 * empties the values and opens it, then the signals for the beacons, the outcome and the points
 * fill it in. They must arrive in that order, because the reset overwrites whatever was there
 * before.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The result window: victory or defeat, the holder of each beacon, and the player's points.</summary>
public sealed class UIArkaWarResult(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(ArkaWar.Title, static window => new UIArkaWarResult(window))
    {
        Kind = WindowKind.Dialog, IsResult = true, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event beacons").Step(2).Command("verdict won").Step(1).Locate<UIArkaWarResult>();

    /// <summary>
    /// One row per element, in the order of ElementAttributeType.All. HandleObelisk finds a row by
    /// its distance from FIRE, so that list has to start with FIRE and run on without gaps.
    /// </summary>
    readonly StatRow[] _obeliskText =
    [
        .. from element in ElementAttributeType.All
           select new StatRow(ElementAttributeType.GetCaption(element), "") { Icon = UIArkaWarObeliskData.IconOf(element) },
    ];

    /// <summary>
    /// Index 0 is for beasts and 1 for players, as HandleResultSingle expects.
    /// </summary>
    readonly StatRow[] _scoreText =
        [new(T("Points against beasts"), "") { Icon = Icon.Hammer }, new(T("Points against players"), "") { Icon = Icon.Daggers }];
    Showpiece _showpiece = null!;
    Label _resultText = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_showpiece = new Showpiece(), _resultText = new Label { Look = Look.BossName }) { Height = 162 },
            new Column { Children = [.. _obeliskText, new Divider(), .. _scoreText] },
            Footer.WithCloseButton(window),
        ],
    };

    protected override void OnCreate()
    {
        Listen(ArkaWar.OnResult, HandleResult);
        Listen(ArkaWar.OnAddResultObelisk, HandleObelisk);
        Listen(ArkaWar.OnResultWinner, HandleResultWinner);
        Listen(ArkaWar.OnResultSingle, HandleResultSingle);
    }

    /// <summary>Opens the window with empty values. The next signals fill them in.</summary>
    void HandleResult()
    {
        _resultText.Text = "";
        _showpiece.Icons[0].Sprite = ItemArt.Banner.Sprite;
        // Takes back the amber of an earlier victory, as the outcome is not known yet.
        _showpiece.Color = default;
        // A beacon that the packet leaves out keeps this dash.
        foreach (var row in _obeliskText) row.Value = "-";
        foreach (var row in _scoreText) row.Value = "0";
        window.Show();
    }

    void HandleObelisk(ArkaWar.ResultObelisk obelisk)
    {
        // FIRE gives row 0, and an attribute one higher gives row 1. One below FIRE or past the
        // last row gives null, and the assignment below is then skipped.
        var row = _obeliskText.ElementAtOrDefault(obelisk.ElementalAttribute - ElementAttributeType.FIRE);
        row?.Value = obelisk.GuildName.ToSafeName();
    }

    void HandleResultWinner(bool isWinner)
    {
        // Text, colour and picture change together: a victory gets the trophy in amber, a defeat
        // the skull in the default colour.
        _resultText.Caption = isWinner ? T(1702, "Victory") : T(1703, "Defeat");
        _resultText.Color = ItemColorType.GetColor(isWinner ? ItemColorType.EXCELLENT : ItemColorType.LOW_LEVEL);
        _showpiece.Icons[0].Sprite = (isWinner ? ItemArt.Trophy : ItemArt.Skull).Sprite;
        _showpiece.Color = isWinner ? Theme.Amber : default;
    }

    /// <summary>
    /// Replaces the zeros from the reset; if this signal does not come, they remain.
    /// </summary>
    void HandleResultSingle(ArkaWar.ResultSingle own)
    {
        _scoreText[0].Value = CurrencyConverter.ConvertToString(own.PVMScore);
        _scoreText[1].Value = CurrencyConverter.ConvertToString(own.PVPScore);
    }
}
