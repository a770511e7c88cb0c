/*
 * Builds the content of the help window and the table of topics it can offer. Layout puts the
 * topic list beside the page sheet and the key table, and stores the controls in fields that Fill,
 * ShowTopic and HandlePageChanged then work on, so it has to run before them. Choosing a topic
 * leads to ShowTopic, which swaps sheet and key table and resets the pager, and a page change
 * leads to HandlePageChanged, which fills the sheet.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

partial class UIWindowHelp
{
    /// <summary>
    /// HandlePageChanged fills this many icon slots of the poster from the comma-separated names in
    /// ImageFile. With two names the third slot is emptied, and a fourth name is ignored.
    /// </summary>
    const int DRAWINGS = 3;

    sealed record Topic(int Id, Caption Name, Icon Icon, Mood? Mood = null);

    /// <summary>
    /// Fill keeps this order but leaves out topics without a loaded page. KEYS stays even then,
    /// because its key table needs no page.
    /// </summary>
    static readonly Topic[] s_topics =
    [
        new(HelpTopic.BASICS, T("First steps"), Icon.Footprints, Mood.Noon),
        new(HelpTopic.KEYS, T("Keys"), Icon.Keyboard),
        new(HelpTopic.FIGHTING, T("Fighting"), Icon.Sword, Mood.Ember),
        new(HelpTopic.CHARACTER, T("Character"), Icon.Person, Mood.Dusk),
        new(HelpTopic.SKILLS, T("Skills"), Icon.Star, Mood.Storm),
        new(HelpTopic.ITEMS, T("Items"), Icon.Bag, Mood.Gold),
        new(HelpTopic.QUESTS, T("Quests"), Icon.Bookmark, Mood.Dusk),
        new(HelpTopic.TRAVEL, T("Travel"), Icon.Map, Mood.Tide),
        new(HelpTopic.HUNTING, T("Auto hunt"), Icon.SwordLoop, Mood.Frost),
        new(HelpTopic.CRAFTS, T("Crafts"), Icon.Anvil, Mood.Ember),
        new(HelpTopic.PEOPLE, T("People"), Icon.People, Mood.Noon),
        new(HelpTopic.EVENTS, T("Events"), Icon.Flag, Mood.Storm),
        new(HelpTopic.SHOP, T("Shop"), Icon.Coins, Mood.Gold),
        new(HelpTopic.MARKET, T("Market"), Icon.Swap, Mood.Tide),
    ];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T(2558, "Help"), static window => new UIWindowHelp(window, TutorialPage.Load))
    {
        Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Help)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIWindowHelp>();
    /// <summary>
    /// The click finds the row by its Name, which Layout sets to the topic's id.
    /// </summary>
    [Gallery] static Locator Keys(GameDriver driver) => driver.Open<UIWindowHelp>().Click($"{HelpTopic.KEYS}");

    Row _content = null!;
    SideList<Topic> _topics = null!;
    Column _sheet = null!;
    Poster _poster = null!;
    WebPicture _image = null!;
    Rows<Caption> _description = null!;
    Pager _page = null!;
    Button _externalLinkButton = null!;
    KeyTable _keys = null!;
    EmptyState _errorPanel = null!;

    protected override Element Layout()
    {
        // The web picture shares a stack with the poster and is visible only while ImageFile is a
        // web address.
        _sheet = new Column
        {
            Gap = Theme.SectionGap,
            Grow = 1,
            Children =
            [
                new Stack { Children = [_poster = new Poster { Height = 168 }, _image = new WebPicture { Visible = false }] },
                new ScrollView { Grow = 1, Children = [_description = new(Paragraph) { Gap = Theme.WideGap }] },
                new Row
                {
                    Height = 36,
                    Children =
                    [
                        _page = new Pager { Grow = 1, Changed = HandlePageChanged },
                        _externalLinkButton = new Button(Icon.OpenLink, T("Read more")) { Clicked = HandleClick },
                    ],
                },
            ],
        };
        _topics = new(static topic => new ListRow(topic.Name) { Name = $"{topic.Id}", Icon = topic.Icon })
        {
            Width = 174, Key = static topic => topic.Id, Chosen = ShowTopic,
        };
        // ShowTopic shows either this or the sheet, so whichever is visible grows into the space
        // beside the list.
        _keys = new() { Grow = 1, Visible = false };
        return new Stack
        {
            Grow = 1,
            Children =
            [
                _content = new Row { Gap = Theme.SectionGap, AlignChildren = Align.Stretch, Children = [_topics, _sheet, _keys] },
                _errorPanel = new EmptyState(Icon.Question, T("No help right now")) { Visible = false },
            ],
        };
    }

    /// <summary>
    /// The pips are one text line high and aligned to the start, so they stay beside the first line
    /// when the text wraps.
    /// </summary>
    static Row Paragraph(Caption text) => new()
    {
        Gap = 9, AlignChildren = Align.Start, Children = [new Pips(1, 1) { Height = Look.Text.Line }, new Label(text) { Grow = 1 }],
    };
}
