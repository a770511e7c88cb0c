/*
 * Builds the stats page: one number input per stat, placed in the rows of a StatsView, and the
 * footer with advice and buttons. An edit of an input runs Refresh, which recalculates how much
 * each input may take.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

partial class UIMainStats
{
    [CharacterPage(CharacterTab.Stats)] static UIMainStats Page(UIWindow _) => new() { With = [new UIStatAvailablePoints()] };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("level 40").PressKey(Key.V);
        var page = driver.Locate<UIMainStats>();
        page.Find<NumberInput>("Strength").Value = 60;
        // Confirming empties the inputs, so the sample ends with only 15 Vitality points pending.
        page.Click("_confirmButton").Find<NumberInput>("Vitality").Value = 15;
        return page;
    }

    /// <summary>
    /// The order is the stat index: Refresh uses a row's position as the stat, and
    /// HandleClickConfirm sends the values in this order.
    /// </summary>
    static readonly string[] s_rowNames =
    [
        nameof(CharacterStats.Strength), nameof(CharacterStats.Agility), nameof(CharacterStats.Vitality), nameof(CharacterStats.Energy),
        nameof(CharacterStats.Leadership),
    ];

    StatsView _view = null!;
    IReadOnlyList<UIStatsData> _statsData = null!;
    Label _adviceText = null!;
    Button _resetButton = null!, _confirmButton = null!;

    protected override Element Layout()
    {
        _statsData =
        [
            .. s_rowNames.Select(name => new UIStatsData
            {
                Name = name, Changed = _ => Refresh(), ValidityChanged = _ => Refresh(), LoweredToMax = static () => Channels.ShowError(s_tooMany),
            }),
        ];
        return _view = new StatsView(
            new UINameTitle(),
            _statsData,
            _adviceText = new Label { Look = Look.Quiet, Lines = 1 },
            _resetButton = new Button(Icon.Refresh, T("Reset")) { Visible = false, Clicked = AskResetPrice },
            _confirmButton = new Button(T("Add points")) { Kind = ButtonKind.Primary, Clicked = HandleClickConfirm });
    }
}
