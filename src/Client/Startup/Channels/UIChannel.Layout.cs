/*
 * Builds the channel window as three pages in one stack, for channels, mirrors and the
 * subscription; ShowPage switches between them. Zones and groups each have tabs and a drop-down
 * list with the same entries. FillTabs links the two, so that a choice in either one runs through
 * the tab's handler. Layout assigns the fields while it builds the elements, so other methods can
 * use them only after that.
 */
namespace Talveria.Client.Startup;

partial class UIChannel
{
    /// <summary>
    /// WIDTH is also the limit against which FillTabs measures the tabs, with TAB_GAP added to
    /// each.
    /// </summary>
    const int WIDTH = 396, TAB_GAP = 12;

    Column _channelPage = null!;
    Tabs _zoneTabs = null!;
    DropDown _zoneList = null!;
    Tabs _groupTabs = null!;
    DropDown _groupList = null!;
    Rows<ChannelData> _channels = null!;
    Button _selectButton = null!;
    Button _subscriptionButton = null!;

    Column _mirrorPage = null!;
    Rows<ChannelMirrorData> _mirrors = null!;
    Button _mirrorSelectButton = null!;

    Column _subscriptionPage = null!;
    Label _subscriptionText = null!;
    Button _subscribeButton = null!;

    protected override Element Layout() => new Stack
    {
        Width = WIDTH,
        Children =
        [
            _channelPage = new Column
            {
                Gap = 12,
                Children =
                [
                    _zoneTabs = new Tabs { HasEqualWidths = true },
                    _zoneList = new DropDown { Placeholder = T("Choose"), Visible = false },
                    _groupTabs = new Tabs { HasEqualWidths = true },
                    _groupList = new DropDown { Placeholder = T("Choose"), Visible = false },
                    new ScrollView { MaxHeight = 192, ScrollBarSpace = 0, Children = [_channels = new Rows<ChannelData>(MakeRow) { With = [new ToggleGroup()] }] },
                    _selectButton = new Button(T("Enter")) { Kind = ButtonKind.Primary, Large = true, Clicked = Select },
                    _subscriptionButton = new Button(T("For subscribers")) { Large = true, Visible = false, Clicked = ShowSubscription },
                ],
            },
            _mirrorPage = Page(
                new ScrollView
                {
                    MaxHeight = 192,
                    ScrollBarSpace = 0,
                    Children = [_mirrors = new Rows<ChannelMirrorData>(MakeMirrorRow) { With = [new ToggleGroup()] }],
                },
                _mirrorSelectButton = new Button(T("Enter")) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Enter }),
            _subscriptionPage = Page(
                _subscriptionText = new Label { TextAlign = Align.Centre },
                _subscribeButton = new Button(T("Subscribe")) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Subscribe }),
        ],
    };

    /// <summary>
    /// Pages made here start hidden, because the window begins with the channel page, and their
    /// Back button leads there.
    /// </summary>
    Column Page(Element content, Button button) => new()
    {
        Gap = 18,
        Visible = false,
        Children = [content, new Row { Gap = 12, Children = [new Button(Phrase.Back) { Large = true, Clicked = () => ShowPage(_channelPage) }, button] }],
    };

    void ShowPage(Column page)
    {
        _channelPage.Visible = page == _channelPage;
        _mirrorPage.Visible = page == _mirrorPage;
        _subscriptionPage.Visible = page == _subscriptionPage;
    }

    /// <summary>Shows zones or groups as tabs, or as a drop-down list if the tabs do not fit.</summary>
    static void FillTabs(Tabs tabs, DropDown list, bool isNeeded, IEnumerable<(uint Id, string Name, bool IsOpen)> models, Action<uint> choose)
    {
        // The old tabs go first, since the list's entries and indexes are taken from the children
        // below.
        tabs.DestroyChildren();
        foreach (var (index, (id, name, isOpen)) in models.Index())
            tabs.Add(new Tab(name)
            {
                Id = (int)id,
                Alpha = isOpen ? 1 : 0.5f,
                Changed = isOn =>
                {
                    // The tab that is switched off reports a change too, and must not choose its
                    // id.
                    if (!isOn) return;
                    list.SetSilently(index);
                    choose(id);
                },
            });
        var shown = tabs.Children.OfType<Tab>().ToArray();
        list.Options = [.. shown.Select(static tab => tab.Caption)];
        list.SetSilently(-1);
        // The list only switches on the tab, and the tab's handler calls choose. That handler sets
        // the list silently, so the two don't call each other in a circle.
        list.Changed = index => shown[index].Value = true;
        // The tabs have equal widths, so the widest one counts for all. Three tabs of at most 110
        // need (110 + 12) * 3 = 366 and fit into 396; at 121 they need 399, and the list is shown.
        // Max throws on an empty sequence, so callers must pass at least one model.
        var fits = shown.Max(static tab => tab.Measure(default).X + TAB_GAP) * shown.Length <= WIDTH;
        tabs.Visible = isNeeded && fits;
        list.Visible = isNeeded && !fits;
    }

    /// <summary>Selects a tab, with the same effect as a click on it.</summary>
    static void Choose(Tabs tabs, uint id)
    {
        // An id without a tab changes nothing. Hidden tabs can be chosen too, which a single zone
        // or group relies on.
        foreach (var tab in tabs.Children.OfType<Tab>())
            if (tab.Id == (int)id) tab.Value = true;
    }
}
