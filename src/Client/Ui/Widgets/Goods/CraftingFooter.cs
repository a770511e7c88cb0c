using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The chance of success, in percent and as a bar.</summary>
public sealed class ChanceBar : Column
{
    readonly Label _parts = new() { Look = Look.Quiet }, _percent = new() { Look = Look.Large };
    readonly Bar _bar = new(BarFill.Progress, 6);
    readonly UIToolTip _tip = new("");

    public ChanceBar()
    {
        Gap = Theme.Gap;
        Add(new StatRow(T("Chance"), _parts, _percent) { TakesPointer = true, With = [_tip] });
        Add(_bar);
    }

    /// <summary>What a failure costs, for the tooltip. Empty if the window itself says so.</summary>
    public Caption FailureText { get; init; }

    /// <param name="bonus">The part of the chance that talismans and the like add.</param>
    public ChanceBar Show(float percent, float bonus = 0)
    {
        var whole = percent + bonus;
        var added = MyUtil.BuildString("<b>{0:0.##}</b>", bonus).SetColor(Theme.Good);
        _parts.Text = bonus > 0 ? MyUtil.BuildString("{0:0.##} + ", percent) + added : "";
        _percent.Text = MyUtil.BuildString("{0:0.##} %", whole);
        _tip.Text = bonus > 0
            ? T(2006, "It succeeds <color=#{0}>{1}</color> times in a hundred: {2} by itself, and {3} by what you add.",
                ItemColorType.GetColorString(ItemColorType.EXCELLENT), whole, percent, bonus)
            : T(510, "It succeeds {0} times in a hundred.", percent);
        if (whole < 100 && !FailureText.IsEmpty) _tip.Text += $"<br>{FailureText}";
        _bar.SetAtOnce(Math.Clamp(whole / 100, 0, 1));
        return this;
    }
}

/// <summary>
/// The footer of a crafting window: chance, reward points and price, then amount and button. Points and amount are hidden by
/// default.
/// </summary>
public sealed class CraftingFooter(Caption action, Action clicked) : Composite
{
    readonly UIToolTip _pointsTip = new(""), _priceTip = new("");
    StatRow _points = null!;
    Row _figures = null!;

    public ChanceBar Chance { get; private set; } = null!;
    public UICurrency Price { get; private set; } = null!;
    public NumberInput Amount { get; private set; } = null!;
    public Button Button { get; private set; } = null!;

    public long Points { set => ShowPoints(value, isCapped: false); }

    /// <summary>Whether chance and price are known. Until then they are invisible, but keep their space.</summary>
    public bool AreKnown
    {
        set
        {
            _figures.Alpha = value ? 1 : 0;
            _figures.BlocksPointer = value;
        }
    }

    public void ShowPrice(long price, long coins = long.MaxValue)
    {
        Price.SetPrice(Item.Coins, price, coins);
        _priceTip.Text = T(509, "The work costs {0} coins.", CurrencyConverter.ConvertToString(price));
    }

    /// <param name="isCapped">Whether the player can earn no more reward points. A text then replaces their number.</param>
    /// <param name="isEach">Whether each crafted item earns this many points.</param>
    public void ShowPoints(long points, bool isCapped, bool isEach = false)
    {
        var sum = $"+{CurrencyConverter.ConvertToString(points)}";
        _points.Visible = points > 0;
        Caption earned = isEach ? T("{0} each", sum) : sum;
        _points.Value = isCapped ? "" : earned;
        _points.Title.Caption = isCapped ? T(2342, "No more reward points") : T("Reward points");
        _points.Title.Color = isCapped ? Theme.Bad : Theme.Ash;
        _pointsTip.Text = isCapped ? ""
            : T(2341, "If it succeeds, the work earns you {0} reward points. Ten of them bring a Shore Token, which you spend under Prizes.", points);
    }

    protected override Element Layout() => new Column
    {
        Children =
        [
            new Divider(),
            _figures = new Row
            {
                Gap = Theme.Margin,
                Height = 48,
                AlignChildren = Align.End,
                Children =
                [
                    new Column
                    {
                        Grow = 4,
                        Padding = (0, 0, 0, 3),
                        Children = [Chance = new ChanceBar { FailureText = T("If it fails, the materials are gone. Where more is at stake, you are asked first.") }],
                    },
                    new Column
                    {
                        Grow = 3,
                        Children =
                        [
                            _points = new StatRow(T("Reward points")) { Visible = false, TakesPointer = true, With = [_pointsTip] },
                            new StatRow(T("Price"), Price = new UICurrency()) { TakesPointer = true, With = [_priceTip] },
                        ],
                    },
                ],
            },
            new Spacer(9),
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    Amount = new NumberInput { Min = 1, Value = 1, FieldWidth = 60, Visible = false },
                    Button = new Button(action) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = clicked },
                ],
            },
        ],
    };
}

/// <summary>The player's balance of a currency.</summary>
public sealed class BalanceCard : Card
{
    public BalanceCard()
    {
        Height = 36;
        Padding = (Theme.WideGap, 0);
        Edge = Theme.Line;
        Add(Balance);
    }

    public UICurrency Balance { get; } = new();
}
