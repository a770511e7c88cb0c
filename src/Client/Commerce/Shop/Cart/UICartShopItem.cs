using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The list row of a package in the cart.</summary>
public sealed class UICartShopItem : Tile, IRow<CartShopItem>
{
    /// <summary>Seconds after the last typed digit until the quantity is sent.</summary>
    const double SEND_DELAY = 0.4;

    readonly UIItemSlot _slot = new() { SlotGroup = StorageType.ShopProduct };
    readonly Label _name = new() { Look = Look.Value, Lines = 1, ShrinksToFit = true }, _duration = new() { Look = Look.Quiet, Lines = 1 };
    readonly NumberInput _quantity = new() { FieldWidth = 42 };
    readonly ShopPrice _total = new(Look.Strong) { Name = "total" };
    readonly Label _unit = new() { Look = Look.Hint, Lines = 1 };
    readonly FormerPrice _oldTotal = new() { Name = "oldTotal" }, _oldUnit = new();
    readonly Button _viewButton = new(Icon.Eye) { Name = "view", With = [new UIToolTip(T("View"))] };
    readonly Button _removeButton = new(Icon.Trash) { Name = "remove", With = [new UIToolTip(T("Remove"))] };
    CartShopItem _data = null!;

    /// <summary>
    /// The last quantity that the server knows. Typing resets it to 0, so that the final quantity is always sent: the checkout is disabled until
    /// the server confirms it.
    /// </summary>
    long _knownQuantity;
    Routine? _typing;

    /// <param name="typed">Called with the new quantity while the player types, before it is sent.</param>
    public UICartShopItem(Action<CartShopItem> view, Action<CartShopItem> typed, Action<CartShopItem, int> change)
    {
        Height = 84;
        Padding = (Theme.WideGap, 0, Theme.Gap, 0);
        _viewButton.Clicked = () => view(_data);
        _removeButton.Clicked = () => change(_data, 0);
        _quantity.Changed = value =>
        {
            var line = _data with { Quantity = int.CreateSaturating(value) };
            _knownQuantity = 0;
            ShowPrices(line);
            typed(line);
            _typing?.Stop();
            _typing = Later(SEND_DELAY, Send);
        };
        _quantity.EditEnded = _ => Send();
        Add(new Row
        {
            Gap = 9,
            Children =
            [
                _slot,
                new Column { Grow = 1, Children = [_name, _duration] },
                _quantity,
                new Column
                {
                    MinWidth = 108, AlignChildren = Align.End, Children = [_oldTotal, _total, new Row { Gap = Theme.Gap, Children = [_oldUnit, _unit] }],
                },
                new Row { Children = [_viewButton, _removeButton] },
            ],
        });

        void Send()
        {
            _typing?.Stop();
            if (_quantity.Value == _knownQuantity) return;
            _knownQuantity = _quantity.Value;
            change(_data, int.CreateSaturating(_knownQuantity));
        }
    }

    public void Show(CartShopItem line)
    {
        _data = line;
        Node.Name = $"{line.PackageId}";
        _slot.Assign(line.Item);
        _name.Text = line.PackageName != "" ? line.PackageName : _slot.GetItemName();
        _duration.Caption = ShopTexts.DurationText(line.Item);
        _duration.Visible = _duration.Text != "";
        _quantity.SetRange(line.MaxValue != 0 ? 1 : 0, line.MaxValue);
        // A late answer must not overwrite what the player is typing.
        if (_typing is not { IsRunning: true })
        {
            _quantity.SetSilently(line.Quantity);
            ShowPrices(line);
        }
        _knownQuantity = line.Quantity;

        // A line that cannot be bought can still be removed.
        IsSoldOut = line.PackageState is CartShopItem.GONE or CartShopItem.AT_LIMIT;
        _quantity.Interactable = _viewButton.Interactable = !IsSoldOut;
        Stripe = line.PackageState switch
        {
            CartShopItem.GONE => DatabaseManager.GetColor(ItemColorType.LOW_LEVEL),
            CartShopItem.CHANGED => DatabaseManager.GetColor(line.Price > line.OldPrice ? ItemColorType.LOW_LEVEL : ItemColorType.EXCELLENT),
            CartShopItem.AT_LIMIT => DatabaseManager.GetColor(ItemColorType.LEVEL),
            _ => default,
        };
    }

    void ShowPrices(CartShopItem line)
    {
        _total.Show(line.CurrencyItem, (Int128)line.Price * line.Quantity);
        _unit.Caption = line.Price > 0 ? T("{0} each", CurrencyConverter.ConvertToString(line.Price)) : ShopTexts.Free;
        var isDearer = line.Price > line.OldPrice;
        var before = CurrencyConverter.ConvertToString((Int128)line.OldPrice * line.Quantity);
        _oldTotal.Visible = line.OldPrice != line.Price;
        _oldUnit.Visible = line.OldPrice > line.Price;
        _oldTotal.IsStruck = !isDearer;
        _oldTotal.Caption = isDearer ? T("{0} before", before) : before;
        _oldUnit.Text = CurrencyConverter.ConvertToString(line.OldPrice);
    }
}

/// <summary>Opens the cart and shows its number of lines. Grows briefly when a line is added.</summary>
public sealed class UiShopCartButton() : Button(Icon.Cart)
{
    const double BUMP_TIME = 0.3;
    const float GROWTH = .5f;

    Routine? _effectC;

    protected override void OnCreate()
    {
        base.OnCreate();
        Kind = ButtonKind.Normal;
        Interactable = false;
        Node.Add(new UIToolTip(T("Cart")));
        Own(PacketReceiver.Listen(PacketCode.IN_GAME_SHOP_CART_COUNT_UPDATE, packet => SetCartAmount(packet.GetInt32())));
        Clicked = () =>
        {
            UIWindow.GetWindow<UIShopInventory>()?.Hide();
            UIWindow.Open<UIShopCart>(this);
        };
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Scale = 1;
    }

    void SetCartAmount(int amount)
    {
        if (amount > Count && _effectC is not { IsRunning: true }) _effectC = Tween(BUMP_TIME, Bump);
        Count = Math.Max(0, amount);
        Interactable = amount > 0;
    }

    /// <summary>Grows for half of the time, then shrinks again.</summary>
    void Bump(float t) => Scale = 1 + GROWTH * (1 - Math.Abs(2 * t - 1));
}
