/*
 * Reads a gift from a packet and shows it as one tile of the daily bonus grid. The grid passes
 * Show a gift with its position, and these two decide the caption, colours, border and check mark.
 * Draw later picks the background from the check mark's visibility, so Show has to set that first.
 * The popup for claimed rewards also uses Read, but keeps only the item.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The reward of one day, or the extra one at the end.</summary>
public sealed class DailyBonusReward : Tile, IRow<(int Id, DailyBonusReward.Gift Gift)>
{
    /// <summary>Seven days and the extra reward.</summary>
    public const int SLOTS = 8;

    /// <summary>
    /// Read casts the packet's byte straight to this type, so the order is part of the protocol: 0,
    /// 1, 2.
    /// </summary>
    public enum RewardStatus { Unclaimed, ToClaim, Claimed }

    public sealed record Gift(RewardStatus Status, Item Item);

    readonly Label _name = new() { Look = Look.Value, Lines = 1 }, _count = new() { Look = Look.Value, Lines = 1 };
    readonly Showpiece _item = new(54);
    readonly Badge _checkMark = new(27) { Icon = Icon.Check, Fill = Theme.Good, Place = Place.On(Corner.TopRight, 0, 3) };
    readonly Column _face;

    public DailyBonusReward()
    {
        Height = 114;
        Padding = Theme.Gap;
        // The check mark is added to the tile and not to this column, so it stays bright when Show
        // dims the column of a claimed gift.
        _face = Add(new Column { AlignChildren = Align.Centre, Spread = Spread.Between, Children = [_name, _item, _count] });
        Add(_checkMark);
    }

    /// <summary>
    /// Arguments are evaluated from left to right, so the status byte is read before the item.
    /// </summary>
    public static Gift Read(InPacket packet) => new((RewardStatus)packet.GetUInt8(), packet.GetItem());

    public void Show((int Id, Gift Gift) day)
    {
        var (status, item) = day.Gift;
        // Positions start at zero: 0 is captioned "Day 1", 6 is "Day 7", and 7 is the extra
        // reward.
        var isExtra = day.Id == SLOTS - 1;
        var isDue = status == RewardStatus.ToClaim;
        var isClaimed = status == RewardStatus.Claimed;
        _name.Caption = isExtra ? T(2815, "Extra") : T(2524, "Day {0}", day.Id + 1);
        // The first matching arm wins, so an extra reward that is due turns amber like any other
        // day, even though it gets no border.
        var (nameColor, itemColor) = (status, isExtra) switch
        {
            (RewardStatus.ToClaim, _) => (Theme.Amber, Theme.Amber),
            (RewardStatus.Claimed, true) => (Theme.Ancient, default),
            (_, true) => (Theme.Ancient, Theme.Ancient),
            _ => (Theme.Ash, default),
        };
        _name.Color = nameColor;
        var count = item.BuildTargetText(isDurability: false, isSingleStack: true);
        _count.Text = count == "" ? "x 1" : $"x {count}";
        _item.Show(item);
        _item.Color = itemColor;
        // By design, the extra reward never has the amber border.
        IsClaimable = isDue && !isExtra;
        _checkMark.Visible = isClaimed;
        _face.Alpha = isClaimed ? .6f : 1;
        (Node.Get<UIToolTip>() ?? Node.Add(new UIToolTip(default))).Text = Item.GetNameFull(item, loot: false);
    }

    protected override bool Clips => true;

    /// <summary>Draws a claimed reward as a sunken card, and the others as raised tiles.</summary>
    protected override void Draw(Painter painter)
    {
        if (_checkMark.Visible) DrawBackground(painter);
        else base.Draw(painter);
    }
}
