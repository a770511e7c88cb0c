using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Shows a storage: tabs for its pages, the slots of one page, the coins and a sort button. It updates itself, offers the next
/// page for sale and opens the info of items. The window sets what the buttons below the slots do.
/// </summary>
/// <param name="others">Another character's storage of that type, shown read-only.</param>
public sealed class StorageView(StorageType type = StorageType.Inventory, StorageManager? others = null) : Composite
{
    public const int PAGES = 6;

    readonly StorageManager _storage = others ?? StorageManager.Get(type) ?? throw new ArgumentException($"{type} has no slots of its own.");

    PageTab[] _page = null!;
    Button _coinsButton = null!, _sortButton = null!;
    Glyph _more = null!;
    Row _foot = null!;

    bool IsOwn { get; } = others is null;

    public StorageGrid Slots { get; private set; } = null!;

    /// <summary>The coins below the slots. The window sets their number.</summary>
    public UICurrency Coins { get; private set; } = null!;

    /// <summary>The index of the open page. Pages that the player does not own are ignored.</summary>
    public int Page
    {
        get => Slots.Page;
        set
        {
            if (value < 0 || value > _storage.Expansions || value == Page) return;
            Slots.Page = value;
            Refresh();
        }
    }

    /// <summary>Called with the next page's index when the plus is clicked. By default, asks the player whether to buy it.</summary>
    public Action<int>? BuyClicked { get; set; }

    /// <summary>Whether coins and buttons are shown below the slots.</summary>
    public bool HasFooter { init => _foot.Visible = value; }

    public Action? CoinsClicked
    {
        set
        {
            _coinsButton.Clicked = value;
            _more.Visible = value is not null;
        }
    }

    public Action? SortClicked
    {
        set
        {
            _sortButton.Clicked = value;
            _sortButton.Visible = value is not null;
        }
    }

    protected override Element Layout() => new Column
    {
        Width = 324,
        Children =
        [
            new Row { Children = _page = [.. Enumerable.Range(0, PAGES).Select(page => new PageTab(this, page) { Size = (54, 42) })] },
            new Spacer(Theme.Gap),
            Slots = new StorageGrid(type, others: IsOwn ? null : _storage),
            _foot = new Row
            {
                Padding = (0, Theme.WideGap, 0, 0),
                Gap = Theme.Gap,
                Children =
                [
                    _coinsButton = new Button(Icon.None)
                    {
                        Kind = ButtonKind.Normal,
                        Grow = 1,
                        Children =
                        [
                            Coins = new UICurrency { Place = Place.On(Corner.Left, 9) },
                            _more = new Glyph(Icon.Down, 15) { Place = Place.On(Corner.Right, Theme.WideGap), Visible = false },
                        ],
                    },
                    _sortButton = new Button(Icon.Sort) { Kind = ButtonKind.Normal, Visible = false, With = [new UIToolTip(T("Sort"))] },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        BuyClicked ??= _ => OfferPage();
        if (Coins.CurrencyId == Item.Empty) Coins.SetCurrency(Item.Coins);
        Listen(_storage.OnUpdateItems, Refresh);
        Listen(_storage.OnExpansionUpdate, Refresh);
        Listen(_storage.OnItemChange, Refresh);
    }

    void Select(int page)
    {
        Page = page;
        _storage.PageSelect?.Invoke(page);
    }

    void Refresh()
    {
        if (Page > _storage.Expansions) Page = 0;
        foreach (var tab in _page) tab.Redraw();
    }

    void OfferPage()
    {
        // No packet contains the price of a page, so the texts do: here the practice realm's price. Other servers have their own texts.
        var (title, question) = type switch
        {
            StorageType.Warehouse => (T(1340, "A larger warehouse"), T(1341, "Do you want to buy another page for your warehouse? It costs 20.000 coins.")),
            StorageType.Tovra => (T(1633, "More room for tovras"), T(1634, "Do you want to buy another page for your tovras? It costs 20.000 coins.")),
            _ => (T(1338, "A larger bag"), T(1339, "Do you want to buy another page for your bag? It costs 20.000 coins.")),
        };
        PopUp.Ask(this, new()
        {
            Title = title, Content = question, Accept = T(1342, "Buy"), Cancel = T(1343, "Not now"),
            OnAccept = () => OutPacket.Create(PacketCode.PURCHASE_EXPANSION).AddUInt8((byte)type).Send(),
        });
    }

    /// <summary>Moves the dragged item to a page.</summary>
    void MoveTo(int page)
    {
        var group = type switch
        {
            StorageType.Warehouse => StorageType.ExpansionW,
            StorageType.Tovra => StorageType.ExpansionM,
            _ => StorageType.ExpansionI,
        };
        if (IsOwn && page <= _storage.Expansions && UISlotBase.DraggingSlot is UIItemSlot source && source.GetStorageItem() is { } item)
            UserManager.MoveItemToExpansion(item, page, group);
    }

    sealed class PageTab(StorageView view, int page) : Control, IPointerClick, IPointerDrop
    {
        bool IsOwned => page <= view._storage.Expansions;
        bool IsForSale => view.IsOwn && page == view._storage.Expansions + 1;

        void IPointerClick.OnPointerClick(PointerEvent e)
        {
            if (e.Button != MouseButton.Left || !IsUsable || !IsOwned && !IsForSale) return;
            OnUse.Invoke(this);
            if (IsOwned) view.Select(page);
            else view.BuyClicked!(page);
        }

        void IPointerDrop.OnDrop(PointerEvent e) => view.MoveTo(page);

        protected override void Draw(Painter painter)
        {
            var isOpen = page == view.Page;
            var color = Color.Mix(Theme.Ash, Theme.Bone, isOpen ? 1 : Hover);
            if (isOpen) painter.Fill(Box, Theme.AmberLow.Transparent(), Theme.AmberLow.Fade(.16f));
            else if (IsOwned || IsForSale) painter.Fill(Box, Theme.Bone.Fade(.06f * Hover));
            var line = isOpen ? 2 : 1;
            painter.LineAcross(Box.Left, Box.Right, Box.Bottom - line, isOpen ? Theme.Amber : Theme.Line, line);
            if (!IsOwned)
            {
                var middle = SKRect.Create(Box.MidX - 7.5f, Box.MidY - 7.5f, 15, 15);
                if (IsForSale) painter.DrawIcon(Icon.Plus, middle, color);
                else painter.DrawIcon(Icon.Lock, middle, Theme.Line);
                return;
            }
            var free = view._storage.GetFreeSlotsInExpansion(page);
            var top = view.IsOwn ? Box.Top : Box.Top + 9;
            painter.DrawIcon(Icon.Bag, SKRect.Create(Box.MidX - 14, top + 3, 15, 15), color);
            painter.Text($"{page + 1}", Look.Value.In(color), SKRect.Create(Box.MidX + 3, top, 12, 21));
            if (!view.IsOwn) return;
            painter.Text($"{free}", free > 0 ? Look.Hint : Look.Hint.In(Theme.Bad), SKRect.Create(Box.Left, Box.Top + 18, Box.Width, 21));
        }
    }
}
