using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The listings of an auction house, one page at a time. The server sends each page.</summary>
public sealed class ListingPage<TListing> : Column
{
    readonly ScrollView _scroll;
    readonly EmptyState _empty;
    readonly Pager _page;

    /// <param name="wanted">Called with the page number when the player turns the page.</param>
    public ListingPage(Rows<TListing> rows, EmptyState empty, Action<int> wanted, TableHead? head = null)
    {
        Rows = rows;
        _empty = empty;
        Grow = 1;
        empty.Grow = 1;
        if (head is not null) Add(head);
        _scroll = Add(new ScrollView { Grow = 1, Children = [rows, empty] });
        _page = Add(new Pager { Name = nameof(_page), PageRequested = wanted });
        Clear();
    }

    public Rows<TListing> Rows { get; }

    /// <summary>Clears the page until the server sends the next one.</summary>
    public void Clear()
    {
        Rows.Select(null);
        Rows.Clear();
        _empty.Visible = false;
        _page.Pages = 0;
    }

    public void Read(InPacket packet, Func<InPacket, TListing> read)
    {
        var count = packet.GetUInt16();
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        Rows.Fill(packet.List(count, read));
        _scroll.ScrollToTop();
        _page.SetPages(page, pages);
        _empty.Visible = count == 0;
    }

    /// <summary>Removes a listing. If the page is empty then, requests it again, because the listings of later pages have moved up.</summary>
    public void Remove(uint id)
    {
        if (!Rows.RemoveKey(id) || Rows.Count > 0) return;
        var lastPage = _page.Pages - 1;
        if (lastPage > 0) _page.PageRequested!(Math.Min(_page.Page, lastPage));
        else _empty.Visible = true;
    }
}
