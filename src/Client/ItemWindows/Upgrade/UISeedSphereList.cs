/*
 * Shows a picker of stored items named by a server answer and gives the clicked one to a callback.
 * Open records the owner and callback, empties the rows and sends the request; the owner receives
 * the answer and passes it to Show, which fills them.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The player's seed spheres that the server finds fit, to pick one with a click.</summary>
public sealed class UISeedSphereList(UIWindow window) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(T("Choose a sphere"), static window => new UISeedSphereList(window)) { Kind = WindowKind.Picker };

    Remark _heading = null!;
    Rows<StorageItem> _spheres = null!;
    EmptyState _empty = null!;
    Element? _owner;
    Action<StorageItem>? _chosen;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        Grow = 1,
        Children =
        [
            new Card(_heading = new Remark(Icon.Info) { Sign = { Color = Theme.Amber } }),
            _empty = new EmptyState(Icon.Bag, T("You have no sphere that fits.")),
            new ScrollView { Grow = 1, Children = [_spheres = new(_ => new UISeedSphereItem(Choose)) { Gap = 3 }] },
        ],
    };

    /// <summary>
    /// The owner is kept after the window closes, so both the window and the owner have to be
    /// tested.
    /// </summary>
    public bool IsOpenFor(Element owner) => window.IsOpen && _owner == owner;

    /// <param name="request">Asks for the list. The owner hears the answer, and hands it to <see cref="Show"/>.</param>
    public void Open(Element owner, Caption heading, OutPacket request, Action<StorageItem> chosen)
    {
        (_owner, _chosen, _heading.Text.Caption, _empty.Visible) = (owner, chosen, heading, false);
        _spheres.Clear();
        window.ShowFor(owner);
        Request.Send(this, ShowWaiting, request);
    }

    public void Show(InPacket packet)
    {
        // The first byte is a result code. After 0 come a count and the items; any other value
        // leaves the rest unread and gives an empty list, which brings up the empty text.
        _spheres.Fill(packet.GetUInt8() == 0 ? packet.List(packet.GetInt32(), static p => p.GetStorageItem(isItem: true)) : []);
        _empty.Visible = _spheres.Count == 0;
    }

    public void Close() => window.Hide();

    void Choose(StorageItem sphere)
    {
        // Hiding comes first so that a callback which opens this picker again does not have it
        // closed right afterwards.
        Close();
        _chosen?.Invoke(sphere);
    }
}
