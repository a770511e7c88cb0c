/*
 * Shows the current and next level of one upgrade with its price, and offers to buy it.
 * ArkStructures reads the data from an answer and passes it to Show, together with a callback that
 * sends the purchase; the dialog sends nothing itself. Show also runs while the dialog is open, to
 * refresh it, so it sets visibility as well as content on each call.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The current and the next level of an upgrade, and the price.</summary>
/// <param name="Interactable">One of the states of <see cref="ArkButton"/>.</param>
public sealed record PopupUpgradeData(
    string Name, byte CurrentLevel, string CurrentDescription, byte NextLevel, string NextDescription, byte MaxLevel,
    byte Interactable, List<ArkCosts.CurrencyData> Costs)
{
    /// <summary>
    /// The arguments are evaluated as written, so their order is the order of the fields in the
    /// packet, with the costs last.
    /// </summary>
    public static PopupUpgradeData Read(InPacket packet) => new(
        packet.GetString(), CurrentLevel: packet.GetUInt8(), CurrentDescription: packet.GetString(),
        NextLevel: packet.GetUInt8(), NextDescription: packet.GetString(), MaxLevel: packet.GetUInt8(),
        Interactable: packet.GetUInt8(), ArkCosts.Read(packet));
}

/// <summary>The dialog for buying the next level of an upgrade.</summary>
public sealed class UiArkUpgrade : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Upgrade"), static _ => new UiArkUpgrade()) { Kind = WindowKind.Dialog };

    Slot _icon = null!;
    Label _nameText = null!, _currentLevel = null!, _currentText = null!, _nextLevel = null!, _nextText = null!;
    Element _current = null!, _arrow = null!, _next = null!;
    ArkCosts _costs = null!;
    Button _upgradeButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Children = [_icon = new Slot(48) { IsSkill = true, BlocksPointer = false }, _nameText = new Label { Look = Look.Name, Grow = 1 }],
            },
            new Row
            {
                Gap = Theme.Gap, AlignChildren = Align.Stretch,
                Children =
                [
                    _current = new Card(_currentLevel = new Label { Look = Look.Quiet }, _currentText = new Label { Look = Look.Value }) { Grow = 1 },
                    _arrow = new Glyph(Icon.Right, 15) { Color = Theme.Amber, Align = Align.Centre },
                    _next = new Tile(_nextLevel = new Label { Look = Look.Quiet }, _nextText = new Label { Look = Look.Value.In(Theme.Good) }) { Grow = 1 },
                ],
            },
            new Footer(_costs = new(), _upgradeButton = new Button(T("Upgrade")) { Kind = ButtonKind.Primary }),
        ],
    };

    /// <summary>
    /// Data and callback must come from the same answer: the dialog displays data.NextLevel, but
    /// the level that is bought is the one inside the callback.
    /// </summary>
    public void Show(byte id, PopupUpgradeData data, Action upgrade)
    {
        _icon.Art.SetUpgradeIcon(id);
        // Contains the level, so going from 2 to 3 counts as a change below, while a new price
        // alone does not.
        var name = UiArkUpgradeItem.NameOf(data.Name, data.CurrentLevel, data.MaxLevel);
        // A click that was aimed at another upgrade, or at the previous level, must not buy this one.
        if (name != _nameText.Text) _upgradeButton.PreventMisclick();
        // Must follow the comparison, which needs the name shown until now.
        _nameText.Text = name;
        // Of 5 levels, level 0 shows only the next card, level 3 shows both with the arrow between
        // them, and level 5 shows only the current card.
        _current.Visible = data.CurrentLevel > 0;
        _currentLevel.Caption = T("Level {0}", data.CurrentLevel);
        _currentText.Text = data.CurrentDescription;
        _next.Visible = data.CurrentLevel < data.MaxLevel;
        _nextLevel.Caption = T("Level {0}", data.NextLevel);
        _nextText.Text = data.NextDescription;
        _arrow.Visible = _current.Visible && _next.Visible;
        _costs.Show(data.Costs);
        // Affects only the button, so the levels and costs remain visible when the upgrade cannot
        // be bought.
        ArkButton.ApplyState(_upgradeButton, data.Interactable);
        // Replaces the callback of the previous call, so one click cannot also buy what was shown
        // before.
        _upgradeButton.Clicked = upgrade;
    }
}
