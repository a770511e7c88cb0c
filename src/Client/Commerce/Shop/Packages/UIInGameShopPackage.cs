/*
 * Builds the tiles that the shop's pages consist of. A package tile fills itself once from its
 * data, then changes through its public setters and its own countdown. The setters write back to
 * the data object, from which the next favourite or wish request and the stock text are derived.
 * The countdown and UpdateAmount both rebuild the status line through Describe. Special offers and
 * payment methods are simpler tiles that are complete after construction.
 */
using Talveria.Client.Items;
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The tile of a package on a page of the shop.</summary>
public sealed class UIInGameShopPackage : Offer
{
    readonly InGameShopPackageData _data;
    /// <summary>
    /// The time text last passed to Describe. UpdateAmount reuses it, so a stock change between two
    /// ticks doesn't blank the countdown.
    /// </summary>
    string _timeLeft = "";

    public UIInGameShopPackage(InGameShopPackageData data) : base(isLarge: true)
    {
        _data = data;
        Name = $"{data.Id}";
        Show(data.Showpieces);
        var count = data.DisplayItem.BuildTargetText(isDurability: false, isSingleStack: false);
        Title.Text = count == "" ? data.Name : $"{data.Name} ({count})";
        // If the colour doesn't parse, the tile keeps its default edge and showpiece colour.
        if (Color.TryParse(data.Color, out var frame))
        {
            Edge = frame.Fade(.55f);
            Showpiece.Color = frame;
        }
        if (data.IsFlag(InGameShopClientFlag.RIBBON))
        {
            AddRibbon($"r_bg_{data.RibbonId}");
            AddRibbon($"ribbon_{data.RibbonId}");
        }
        Add(new UIQuestMark(QuestMarkType.InGameShopPackage) { Id = data.Id, Place = Place.At(9, 42) });
        SetUpToggle(Star, data.SendFavourite, T("Favourites"));
        SetUpToggle(Heart, data.SendWish, T("Wish list"));
        SetFavouriteState(data.IsInFavouriteList);
        SetWishListState(data.IsInWishList);
        ShowStock();
        // GetPrice depends on the discount timer, so a discount with less than a second left
        // already shows the full price here.
        ShowPrice(isReduced: data.GetPrice() != data.Price);
        CountDown();
    }

    /// <summary>
    /// Sets the toggle without raising Changed, which would send another request. The data must
    /// change too, because SendFavourite asks for the opposite of IsInFavouriteList.
    /// </summary>
    public void SetFavouriteState(bool state) => Star.SetSilently(_data.IsInFavouriteList = state);
    public void SetWishListState(bool state) => Heart.SetSilently(_data.IsInWishList = state);

    /// <summary>
    /// The first number is how many were bought, not how many are left: UpdateAmount(2, 5) shows "3
    /// / 5 left".
    /// </summary>
    public void UpdateAmount(int amount, int maxAmount)
    {
        _data.CurrentAmount = amount;
        _data.Amount = maxAmount;
        ShowStock();
        Line = Describe(_timeLeft);
    }

    void ShowStock()
    {
        IsSoldOut = _data.IsSoldOut;
        Interactable = !_data.IsSoldOut;
    }

    /// <summary>Sets up the toggle of a list. It changes only with the server's answer.</summary>
    static void SetUpToggle(IconToggle toggle, Action<Control> send, Caption hint)
    {
        toggle.Visible = true;
        toggle.Node.Add(new UIToolTip(hint));
        toggle.Changed = wanted =>
        {
            // Undoes the click that the toggle has already applied. SetFavouriteState or
            // SetWishListState later shows the new state.
            toggle.SetSilently(!wanted);
            send(toggle);
        };
    }

    void AddRibbon(string sprite)
    {
        var ribbon = Add(new Picture { Size = (90, 24), Place = Place.At(0, 9) });
        // Set before the icon is requested, so that the first sprite change is handled too. A
        // ribbon without a sprite in the atlas stays hidden.
        ribbon.SpriteChanged = () => ribbon.Enabled = ribbon.Sprite != SpriteAtlas.Missing;
        ribbon.SetShopRibbonIcon(sprite);
    }

    void ShowPrice(bool isReduced)
    {
        // The discount is rounded down: 99 with 10% off is 99 - 990 / 100 = 90. A discount of 100%
        // gives 0 and shows as free.
        var price = isReduced ? _data.DiscountedPrice : _data.Price;
        if (_data.Price <= 0 || price <= 0) SetPrice(ShopTexts.Free, Theme.Good);
        else SetPrice(_data.CurrencyItem, price, before: _data.Price);
        Discount.Show(isReduced && _data.Price > 0 ? T("{0}% OFF", _data.Discount) : "", Theme.Good);
    }

    /// <summary>
    /// Counts down to the end of the discount or of the sale, whichever comes first. By the game's rules, a limited sale whose
    /// discount ends first shows as expired and keeps the reduced price.
    /// </summary>
    void CountDown()
    {
        var discount = _data.Discount != 0 ? _data.DiscountTime.GetRemainingTime() : 0;
        var sale = _data.TimeLeft.GetRemainingTime();
        var isLimited = sale > 0;
        // With 600 s of sale and 3600 s of discount, the sale's 600 s are counted. With the
        // numbers swapped, the discount's 600 s are counted, but isLimited still holds, so
        // EndDiscount isn't called. Without a sale the discount is counted, and EndDiscount
        // restores the full price.
        var seconds = isLimited && (sale < discount || discount == 0) ? sale : discount;
        if (seconds == 0) Line = Describe("");
        else LineText.CountDown(new Timer(seconds), left => Describe(TimeText(left)), isLimited ? null : EndDiscount);

        void EndDiscount() => ShowPrice(isReduced: false);

        string TimeText(long left)
        {
            // Finer units appear only near the end: minutes in the last day, seconds in the last
            // hour.
            if (left > 0) return MyUtil.SecToString(left, days: true, hours: true, minutes: left < DAY, seconds: left < HOUR).SetColor(Theme.Amber);
            // An ended discount returns an empty text, which Describe leaves out of the line.
            return isLimited ? T(1417, "Expired").SetColor(Theme.Amber) : "";
        }
    }

    string Describe(string timeLeft)
    {
        _timeLeft = timeLeft;
        var duration = _data.GetDuration();
        var lasts = duration > 0 ? ShopTexts.DurationText(duration).SetColor(DatabaseManager.GetColor(ItemColorType.EXCELLENT)) : "";
        // An Amount of 0 means no limit, so no stock is shown. The cast keeps the subtraction from
        // overflowing an int.
        string left = _data.Amount > 0 ? T("{0} / {1} left", (long)_data.Amount - _data.CurrentAmount, _data.Amount) : "";
        return string.Join(" · ", new[] { left, lasts, timeLeft }.Where(static part => part != ""));
    }
}

/// <summary>An offer on a special page. All offers of a page have the same image.</summary>
public sealed class UIInGameShopSpecialSectionButton : Offer
{
    public sealed record Data(string AssetName, Item CurrencyItem, long Price, string ButtonText, InGameShopPackageData Package);

    /// <summary>
    /// The price comes from the offer's own data and not from the package's GetPrice, so the
    /// package's discount timer has no effect on it.
    /// </summary>
    public UIInGameShopSpecialSectionButton(Data data) : base(isLarge: true)
    {
        Name = $"{data.Package.Id}";
        Title.Text = data.ButtonText;
        Showpiece.Color = Theme.Amber;
        Showpiece.Icons[0].LoadInGameShopSectionButton(data.AssetName);
        SetPrice(data.CurrencyItem, data.Price);
    }
}

/// <summary>A payment method, as a toggle in a group. So far only the gallery uses it.</summary>
public sealed class UIInGameShopPaymentMethod : Tile
{
    public UIInGameShopPaymentMethod(int id, Sprite? logo, Signal<int> selectEvent)
    {
        Size = (126, 72);
        Add(new Picture { Sprite = logo, Size = (48, 48) });
        // Switching a toggle off is ignored, so only the newly chosen method's id is reported.
        Changed = isOn => { if (isOn) selectEvent.Invoke(id); };
    }

    [Gallery]
    static Row Sample() => new()
    {
        Gap = Theme.Gap,
        With = [new ToggleGroup()],
        Children =
        [
            new UIInGameShopPaymentMethod(0, ItemArt.Coins.Sprite, new()) { Value = true },
            new UIInGameShopPaymentMethod(1, ItemArt.Gift.Sprite, new()),
        ],
    };
}
