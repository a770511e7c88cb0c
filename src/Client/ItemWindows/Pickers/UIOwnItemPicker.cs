using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A list of the player's items beside a crafting window, which creates the rows and handles their clicks.</summary>
public sealed class UIOwnItemPicker(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose an item"), static window => new UIOwnItemPicker(window)) { Kind = WindowKind.Picker };

    Remark _help = null!;
    ScrollView _scroll = null!;
    Rows<StorageItem>? _rows;

    /// <summary>Opens an empty list. The caller adds the rows with <see cref="Fill"/>, and closes the list after a choice.</summary>
    public static UIOwnItemPicker? Open(Element owner, Caption help, Func<OwnItemRow> makeRow)
    {
        var picker = UIWindow.Open<UIOwnItemPicker>(owner);
        picker?.Begin(help, makeRow);
        return picker;
    }

    /// <summary>The picker if it is open for the element's window, otherwise null.</summary>
    public static UIOwnItemPicker? Of(Element owner) =>
        UIWindow.GetWindow<UIOwnItemPicker>() is { IsOpen: true } open && open.Owner == owner.Node.GetAbove<UIWindow>()
            ? UIWindow.Find<UIOwnItemPicker>()
            : null;

    public static List<StorageItem> ReadItems(InPacket packet) => packet.List(packet.GetInt32(), static body => body.GetStorageItem(isItem: true));

    /// <summary>Reads a result byte and the items after it. Empty if the server refused.</summary>
    public static List<StorageItem> ReadAnswer(InPacket packet) => packet.GetSuccess() ? ReadItems(packet) : [];

    /// <summary>Requests the items from the server, now and whenever the inventory changes.</summary>
    public void Request(ushort code, Action<OutPacket>? body = null)
    {
        Refill = () => SendRequest(code, body);
        Refill();
    }

    /// <summary>Called when the inventory changes, to <see cref="Fill"/> the list again.</summary>
    public Action? Refill { private get; set; }

    public void Fill(IEnumerable<StorageItem> items) => _rows?.Fill(items.Select(ChoiceSlot.LinkToStorage));

    public void Close() => window.Hide();

    protected override void OnCreate() => WhenFundsChange(window, () => Refill?.Invoke());

    void Begin(Caption help, Func<OwnItemRow> makeRow)
    {
        Refill = null;
        _help.Text.Caption = help;
        _rows?.Destroy();
        _rows = _scroll.Add(new Rows<StorageItem>(_ => makeRow())
        {
            Gap = 3, Key = static held => held.Identity, Empty = new EmptyState(Icon.Bag, T("You have no item that fits")),
        });
        _scroll.ScrollToTop();
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            new Card(_help = new Remark(Icon.Info) { Sign = { Color = Theme.Amber }, Text = { Look = Look.Text, Grow = 1 } }),
            _scroll = new ScrollView { Grow = 1 },
        ],
    };
}
