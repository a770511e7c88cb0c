/*
 * Fills a striped list with the currencies that InventoryManager holds. Layout builds the list,
 * and OnCreate then ties a new currency list, a changed currency and a changed language to
 * Refresh. Refresh does not edit single rows but fills the whole list again from InventoryManager,
 * so the event's data is not needed. A row gets its icon, name and amount through Show.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.Items.InventoryManager;

namespace Talveria.Client.ItemWindows;

/// <summary>Lists the character's currencies.</summary>
sealed class UIInventoryCurrency : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Currencies"), static _ => new UIInventoryCurrency()) { Kind = WindowKind.Picker };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("hero").Open(WindowId.Inventory).Click("_coinsButton");
        return driver.Locate<UIInventoryCurrency>();
    }

    Rows<CurrencyData> _currenciesList = null!;

    protected override Element Layout() => new ScrollView
    {
        Grow = 1,
        Children =
        [
            _currenciesList = new Rows<CurrencyData>(static _ => new UIInventoryCurrencyItem())
            {
                IsStriped = true, Empty = new EmptyState(Icon.Purse, T("Your purse is empty")),
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(OnCurrencyList, Refresh);
        Listen(OnUpdateCurrency, _ => Refresh());
        Listen(LanguageManager.OnChangeLanguage, Refresh);
    }

    protected override void OnEnable() => Refresh();

    void Refresh()
    {
        // Changes that arrive while the panel is off are skipped. The list still catches up,
        // because OnEnable calls Refresh.
        if (IsOn) _currenciesList.Fill(InventoryManager.Instance.Currencies);
    }
}

/// <summary>A list row with the amount of a currency and its maximum.</summary>
public sealed class UIInventoryCurrencyItem : Row, IRow<CurrencyData>
{
    readonly Picture _iconImage;
    readonly Label _nameText, _amountText;

    public UIInventoryCurrencyItem()
    {
        Height = 39;
        Gap = 9;
        Padding = (Theme.WideGap, 0);
        _iconImage = Add(new Picture { Size = (30, 30) });
        _nameText = Add(new Label { Lines = 1, Grow = 1 });
        _amountText = Add(new Label { Look = Look.Value, Lines = 1 });
    }

    public void Show(CurrencyData currency)
    {
        // A maximum of 0 or less counts as no limit. With a maximum of 50 the amount is followed
        // by a slash and the converted 50, in a colour of its own; with 0 nothing follows.
        var limit = currency.MaxAmount > 0 ? $" / {CurrencyConverter.ConvertToString(currency.MaxAmount)}".SetColor(Theme.Ash) : "";
        _iconImage.SetItemIcon(currency.Item);
        _nameText.Text = Item.GetNameSimple(currency.Item);
        _amountText.Text = CurrencyConverter.ConvertToString(currency.Amount) + limit;
        _nameText.Color = _amountText.Color = currency.Amount > 0 ? Theme.Bone : Theme.Disabled;
    }
}
