using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The auction house for characters. The player can search the ones on sale, or sell the current character.</summary>
public sealed partial class UiCharacterAH(UIWindow window) : Panel
{
    /// <summary>A character on sale. Immutable, so that an open question can keep a reference to it.</summary>
    /// <param name="Id">The listing's ID.</param>
    /// <param name="Waiting">Runs until the character can be bought.</param>
    public sealed record CharacterData(
        uint Id, string Name, CharacterClassData ClassData, int Level, Item CurrencyItem, long Price, Timer Remaining, Timer Waiting, string Owner)
    {
        public static CharacterData Read(InPacket p) =>
            new(p.GetUInt32(), p.GetString(), p.GetCharacterClass(), p.GetInt32(), p.GetItem(), p.GetInt64(),
                new(p.GetInt64()), new(p.GetInt64()), p.GetString());
    }

    /// <summary>The sort keys of the results.</summary>
    public enum FilterTypes : byte { Time, Level, Class, Price, Ruud }

    public const int LONGEST_SELL_TEXT = 32;

    const byte DONE = 0;
    const int MIN_LEVEL = 1;

    /// <summary>The number of bits in the class mask that a search sends.</summary>
    const int CLASS_BITS = 16;

    internal static readonly Caption Title = T(2260, "Character sale"), Unavailable = T(2279, "The character sale cannot serve you right now.");
    static readonly Caption s_isInGuild = T(2283, "Leave your guild before you sell this character.");

    /// <summary>The direction in which the player last sorted by each key: true for ascending. A new search does not change it.</summary>
    readonly Dictionary<FilterTypes, bool> _filterTypeDic = new() { [FilterTypes.Time] = true };

    /// <summary>The highest level to search for. The server sends it whenever the window opens.</summary>
    int _maxLevelPlayer = 1250;
    int _minSellPrice, _feePercent;
    long _maxSellPrice = long.MaxValue;
    ushort _currencyId;
    bool _hasSearched, _areResultsFresh;

    /// <summary>Returns the text of an error that both a sale and a purchase can have.</summary>
    internal static Caption DescribeRefusal(byte result, InPacket packet) => result switch
    {
        1 => Unavailable,
        2 => Phrase.NotAllowed,
        3 => T(2280, "Please finish what you are doing first."),
        4 => T(2281, Phrase.NeedsLevel).With(packet.GetInt32()),
        8 => T(2287, Phrase.Failed),
        _ => default,
    };

    protected override void OnCreate()
    {
        On(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN, HandleOpen);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH, HandleSearch);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH_LIST, HandleSearchList);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SELL, HandleSell);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, HandleUpdate);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        WhenFundsChange(window, () => _searchList.Rows.Refresh());
        Listen(CharacterManager.OnUpdateLevel, _ => { if (window.IsOpen) ShowOwn(); });
        Listen(LanguageManager.OnChangeLanguage, () => { if (window.IsOpen) UpdateSellText(); });
        if (UIWindow.GetWindow<UiCharacterAHInfo>() is { } info) WhenClosed(info, () => _searchList.Rows.Select(null));
        OnClickClear();
    }

    void HandleWindowState(bool isOpen)
    {
        if (!isOpen)
        {
            _searchList.Clear();
            // The server may treat this window as a talk with an NPC.
            NpcManager.CloseInterface();
            return;
        }
        _searchTab.Value = true;
        _searchButton.Interactable = _resultsTab.Interactable = _sellTab.Interactable = _areResultsFresh = false;
        SendRequest(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN);
    }

    void HandleOpen(InPacket packet)
    {
        if (!window.IsOpen) return;
        var result = packet.GetUInt8();
        var refusal = result switch { 1 => T(2268, "The character sale is closed."), 2 => Phrase.NotNow, _ => default };
        if (!refusal.IsEmpty) PopUp.Show(new PopUpData { Title = Title, Content = refusal, OnAccept = window.Hide });
        if (result != DONE) return;
        ReadTerms(packet);
        ResetLevels();
        FillClasses();
        _searchButton.Interactable = true;
        _sellTab.Interactable = true;
        _resultsTab.Interactable = _hasSearched;
    }

    /// <summary>Reads the price limits, the fee and the durations of sales, and shows them in the form.</summary>
    void ReadTerms(InPacket packet)
    {
        _maxLevelPlayer = Math.Max(MIN_LEVEL, packet.GetInt32());
        _minSellPrice = Math.Max(0, packet.GetInt32());
        _maxSellPrice = packet.GetInt64();
        _currencyId = packet.GetUInt16();
        _feePercent = packet.GetInt32();
        var sellReleaseTime = packet.GetInt32();
        // The release time for buyers, which the form does not show
        packet.Skip(sizeof(int));
        var sellDelayTime = packet.GetInt64();
        var color = ItemColorType.GetColorString(ItemColorType.LEVEL);
        _releaseText.Visible = sellReleaseTime > 0;
        _releaseText.Text.Caption = T(2354, "It can be bought after <color=#{0}>{1}</color>, and stays on sale for <color=#{2}>{3}</color>.",
            color, MyUtil.SecToString(sellReleaseTime, seconds: false), color, MyUtil.SecToString(sellDelayTime, seconds: false));
        _priceInput.SetRange(_minSellPrice, _maxSellPrice);
        _priceInput.SetSilently(_minSellPrice);
        _priceSign.SetItemIcon(new Item(_currencyId));
        HandlePriceChange();
    }

    void HandleTabChange()
    {
        _sortButton.Enabled = _resultsTab.Value;
        if (!window.IsOpen) return;
        if (_resultsTab.Value && !_areResultsFresh) OnClickSearch();
        if (_sellTab.Value) ShowOwn();
    }

    void ShowOwn()
    {
        _ownPortrait.Show(CharacterManager.ClassData);
        _ownName.Text = UserManager.Name;
        _ownClass.Caption = T("{0}, level <b>{1}</b>", DatabaseManager.GetCharacterName(CharacterManager.ClassData), CharacterManager.Level);
    }

    // Searching

    void OnClickClear()
    {
        _nameInput.Text = "";
        ResetLevels();
        _classFilter.Clear();
    }

    void FillClasses() => _classFilter.Fill(from id in CharacterManager.AllowedClasses
                                            where id < CLASS_BITS
                                            select new FilterTile.Choice(1u << id, id, LanguageFile.CharacterName));

    void ResetLevels()
    {
        _minLevelInput.SetRange(MIN_LEVEL, _maxLevelPlayer);
        _maxLevelInput.SetRange(MIN_LEVEL, _maxLevelPlayer);
        _minLevelInput.SetSilently(MIN_LEVEL);
        _maxLevelInput.SetSilently(_maxLevelPlayer);
    }

    void OnClickSearch()
    {
        _hasSearched = _areResultsFresh = _resultsTab.Interactable = true;
        OnClickSearchFilter(FilterTypes.Time, isAscending: true);
        _resultsTab.Value = true;
    }

    void OnClickSelectField() => ActionMenu.Open(_sortButton, [.. Enum.GetValues<FilterTypes>().Select(type => new MenuAction(
        $"{type}", s_orderIcons[(int)type], s_orders[(int)type], () => SortBy(type)))]);

    /// <summary>Sorts the results. Choosing the same key again reverses the direction.</summary>
    void SortBy(FilterTypes type)
    {
        var isAscending = !_filterTypeDic.GetValueOrDefault(type);
        _filterTypeDic[type] = isAscending;
        OnClickSearchFilter(type, isAscending);
    }

    void OnClickSearchFilter(FilterTypes type, bool isAscending)
    {
        _sortButton.Caption = s_orderedBy[(int)type];
        _sortButton.Icon = isAscending ? Icon.SortUp : Icon.SortDown;
        _searchList.Clear();
        SendRequest(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH, packet => packet
            .AddString(_nameInput.Text).AddInt32((int)_minLevelInput.Value).AddInt32((int)_maxLevelInput.Value)
            .AddUInt16((ushort)_classFilter.Chosen.Sum(static bit => bit)).AddUInt8((byte)type).AddBool(isAscending));
    }

    void HandleSearch(InPacket packet)
    {
        // ON_RECORD is not an answer. It comes with the filters of the player's last search.
        const byte REFUSED = 1, ON_RECORD = 255;

        var result = packet.GetUInt8();
        if (result == DONE) SendSearchListPage(1);
        else if (result == REFUSED)
        {
            _areResultsFresh = false;
            // By design, this error has the title of the item auction house.
            PopUp.Show(UIAuctionHouse.Title, UIAuctionHouse.SearchRefused);
        }
        if (result != ON_RECORD) return;
        _nameInput.Text = packet.GetString();
        _minLevelInput.SetSilently(packet.GetInt32());
        _maxLevelInput.SetSilently(packet.GetInt32());
        var mask = packet.GetUInt16();
        // This packet can arrive before the window was first opened, when the list of classes is still empty.
        FillClasses();
        _classFilter.Choose(bit => (mask & bit) != 0);
    }

    void SendSearchListPage(int page) => SendRequest(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH_LIST, packet => packet.AddInt32(page));

    void HandleSearchList(InPacket packet)
    {
        if (!window.IsOpen) return;
        if (_resultsTab.Value) _searchList.Read(packet, CharacterData.Read);
        else _areResultsFresh = false;
    }

    void HandleUpdate(InPacket packet)
    {
        var id = packet.GetUInt32();
        _searchList.Remove(id);
        UIWindow.Find<UiCharacterAHInfo>()?.OnCloseForce(id);
    }

    // Selling

    /// <summary>Clears the confirmation, because the player gave it for another price.</summary>
    void HandlePriceChange()
    {
        _sellConfirmToggle.Value = false;
        UpdateSellText();
    }

    void UpdateSellText()
    {
        var price = _priceInput.Value;
        var color = ItemColorType.GetColorString(ItemColorType.LEVEL);
        _feeText.Visible = _feePercent > 0;
        if (_feeText.Visible)
        {
            var received = CurrencyConverter.ConvertToString(price - AuctionFee.Of(price, _feePercent));
            _feeText.Text.Caption = T(2270, "After the fee of <color=#{0}>{1} %</color> you receive <color=#{2}>{3} {4}</color>.",
                color, _feePercent, color, received, CurrencyName);
        }
        UpdateSellButtonState();
    }

    string CurrencyName => LanguageManager.GetText(LanguageFile.ItemName, _currencyId, "");

    void UpdateSellButtonState() => _sellButton.Interactable = _sellConfirmToggle.Value && _priceInput.IsValid;

    bool IsAccepted(long price) => price >= _minSellPrice && price <= _maxSellPrice;

    void HandleClickSell()
    {
        var price = _priceInput.Value;
        var text = _sellTextInput.Text;
        if (!IsAccepted(price)) return;
        var name = UserManager.Name.ToSafeName();
        var amount = CurrencyConverter.ConvertToString(price);
        var money = CurrencyName;
        Confirm(Title, T(2271, "Do you want to offer {0} for {1} {2}?", name, amount, money), UIAuctionHouse.AcceptText, ShopTexts.Cancel, AskAgain);

        // The second question has a check box. Otherwise, a double-click on the first one would accept both.
        void AskAgain()
        {
            if (!IsAccepted(price)) PopUp.Show(Title, T(2269, "The house does not take this price."));
            else ConfirmWithCheckBox(Title,
                T(2306, "Once somebody pays {1} {2}, {0} is gone for good, with all that it owns. Are you sure?", name, amount, money),
                () => SendRequest(PacketCode.CHARACTER_AUCTION_HOUSE_SELL, packet => packet.AddString(text).AddInt64(price)), isDanger: true);
        }
    }

    static void HandleSell(InPacket packet)
    {
        const byte ITEMS_LOCKED = 9;

        var result = packet.GetUInt8();
        var text = result switch
        {
            DONE => T(2291, "Your character is on sale now. Until it is sold, you can take it back in the character list."),
            5 => T(2282, "The price must be at least {0}.", CurrencyConverter.ConvertToString(packet.GetInt64())),
            6 => s_isInGuild,
            7 => T(2295, "This character is on sale already."),
            ITEMS_LOCKED => UserManager.DescribeLock(packet.GetInt64()),
            10 => T(2518, "This character cannot be sold."),
            11 => T(2678, "Take your items out of the auction house before you sell this character."),
            _ => DescribeRefusal(result, packet),
        };
        if (!text.IsEmpty) PopUp.Show(result == ITEMS_LOCKED ? Phrase.PleaseNote : Title, text);
    }
}
