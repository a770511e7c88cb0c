using System.Globalization;

namespace Talveria.Engine;

/// <summary>
/// Page buttons, hidden while there is only one page. Up to five pages have a button each. For more, it shows "7 / 20" and
/// buttons for the first and last page. Page numbers start at 1.
/// </summary>
public class Pager : Composite
{
    const int MaxNumbers = 5;

    Button _first = null!, _previous = null!, _next = null!, _last = null!;
    Button[] _number = null!;
    Label _pageText = null!;
    int _page = 1, _pages = 1, _perPage = int.MaxValue;

    public Pager() => Show();

    /// <summary>The number of pages; 0 for an empty list.</summary>
    public int Pages { get => _pages; set => SetPages(_page, value); }

    public int Page
    {
        get => _page;
        set
        {
            if (Fit(value) == _page) return;
            SetSilently(value);
            Changed?.Invoke(_page);
        }
    }

    public Action<int>? Changed { get; set; }

    /// <summary>Requests a page from the server. If set, a click does not change the page; the answer does.</summary>
    public Action<int>? PageRequested { get; set; }

    public void SetSilently(int page) => SetPages(page, _pages);

    /// <summary>Sets the page and the number of pages without raising <see cref="Changed"/>.</summary>
    public void SetPages(int page, int pages)
    {
        _pages = Math.Max(0, pages);
        _page = Fit(page);
        Show();
    }

    /// <summary>Sets the number of pages for a number of items, without raising <see cref="Changed"/>.</summary>
    public void SetPageData(int count, int perPage, int page = 1)
    {
        _perPage = perPage;
        SetPages(page, count <= 0 ? 0 : (count - 1) / perPage + 1);
    }

    /// <summary>Returns the items on the current page, after <see cref="SetPageData"/>.</summary>
    public IEnumerable<T> Slice<T>(IEnumerable<T> all) => all.Skip((_page - 1) * _perPage).Take(_perPage);

    int Fit(int page) => Math.Clamp(page, 1, Math.Max(1, _pages));

    protected override Element Layout()
    {
        _number = [.. Enumerable.Range(1, MaxNumbers).Select(page =>
            new Button(page.ToString(CultureInfo.InvariantCulture)) { Kind = ButtonKind.Flat, Size = (36, 36), Clicked = () => TurnTo(page) })];
        return new Row
        {
            Gap = Theme.Gap,
            Spread = Spread.Centre,
            Children =
            [
                _first = new Button(Icon.First) { IconSize = 15, Clicked = () => TurnTo(1) },
                _previous = new Button(Icon.Left) { IconSize = 15, AllowsRapidClicks = true, Clicked = () => TurnTo(_page - 1) },
                .. _number,
                _pageText = new Label { Look = Look.Value, MinWidth = 60, TextAlign = Align.Centre },
                _next = new Button(Icon.Right) { IconSize = 15, AllowsRapidClicks = true, Clicked = () => TurnTo(_page + 1) },
                _last = new Button(Icon.Last) { IconSize = 15, Clicked = () => TurnTo(_pages) },
            ],
        };
    }

    void TurnTo(int page)
    {
        if (PageRequested is null) Page = page;
        else if (page != _page) PageRequested(page);
    }

    void Show()
    {
        var areMany = _pages > MaxNumbers;
        Visible = _pages > 1;
        _first.Visible = areMany;
        _last.Visible = areMany;
        _first.Interactable = _page > 1;
        _previous.Interactable = _page > 1;
        _next.Interactable = _page < _pages;
        _last.Interactable = _page < _pages;
        _pageText.Visible = areMany;
        _pageText.Text = $"{_page} <color=#{Theme.Smoke.RgbHex}>/ {_pages}</color>";
        for (var i = 0; i < MaxNumbers; i++)
        {
            _number[i].Visible = !areMany && i < _pages;
            _number[i].IsActive = i + 1 == _page;
        }
    }
}
