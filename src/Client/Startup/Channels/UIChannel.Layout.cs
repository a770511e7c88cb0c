namespace Talveria.Client.Startup;

partial class UIChannel
{
    Column _channelPage = null!;
    Tabs _zoneTabs = null!;
    Tabs _groupTabs = null!;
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
        Width = 396,
        Children =
        [
            _channelPage = new Column
            {
                Gap = 12,
                Children =
                [
                    _zoneTabs = new Tabs { IsEven = true },
                    _groupTabs = new Tabs { IsEven = true },
                    new ScrollView { MaxHeight = 192, BarRoom = 0, Children = [_channels = new Rows<ChannelData>(MakeRow) { With = [new ToggleGroup()] }] },
                    _selectButton = new Button(T("Enter")) { Kind = ButtonKind.Primary, Large = true, Clicked = Select },
                    _subscriptionButton = new Button(T("For subscribers")) { Large = true, Visible = false, Clicked = ShowSubscription },
                ],
            },
            _mirrorPage = Page(
                new ScrollView
                {
                    MaxHeight = 192,
                    BarRoom = 0,
                    Children = [_mirrors = new Rows<ChannelMirrorData>(MakeMirrorRow) { With = [new ToggleGroup()] }],
                },
                _mirrorSelectButton = new Button(T("Enter")) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Enter }),
            _subscriptionPage = Page(
                _subscriptionText = new Label { TextAlign = Align.Centre },
                _subscribeButton = new Button(T("Subscribe")) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Subscribe }),
        ],
    };

    Column Page(Element content, Button button) => new()
    {
        Gap = 18,
        Visible = false,
        Children = [content, new Row { Gap = 12, Children = [new Button(Phrase.Back) { Large = true, Clicked = () => ShowPage(_channelPage) }, button] }],
    };

    void ShowPage(Column page)
    {
        foreach (var one in (ReadOnlySpan<Column>)[_channelPage, _mirrorPage, _subscriptionPage]) one.Visible = one == page;
    }

    static void FillTabs(Tabs tabs, IEnumerable<(uint Id, string Name, bool IsOpen)> models, Action<uint> chosen)
    {
        tabs.DestroyChildren();
        foreach (var (id, name, isOpen) in models)
            tabs.Add(new Tab(name) { Id = (int)id, Alpha = isOpen ? 1 : 0.5f, Changed = isOn => { if (isOn) chosen(id); } });
    }

    /// <summary>Turns a tab on, which does what a click on it does.</summary>
    static void Choose(Tabs tabs, uint id)
    {
        foreach (var tab in tabs.Children.OfType<Tab>())
            if (tab.Id == (int)id) tab.Value = true;
    }
}
