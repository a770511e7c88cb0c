/*
 * Builds the finder's window and assigns the controls that the logic of UIPartyFinder fills. The
 * card at the top holds the party's seats, a status text and the buttons for its post. Below it
 * are the posts of other parties and the pager, whose clicks lead to HandleElementSelect and
 * HandlePageChanged.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

partial class UIPartyFinder
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(FinderTexts.Title, static window => new UIPartyFinder(window))
    {
        Size = WindowSize.Wide,
        DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.PartyFinder), new FeatureElement(FeatureId.Finder)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIPartyFinder>();
    [Gallery] static Locator Recruiting(GameDriver driver) => driver.Command("party 1").Command("applicants").Open<UIPartyFinder>();

    FinderSeats _memberContent = null!;
    /// <summary>
    /// Shown for each status that has a text in ShowStatus, including that of a leader or a member
    /// whose party has no post.
    /// </summary>
    Label _noneText = null!;
    /// <summary>
    /// The prefixes do not tell who sees a button; ShowStatus decides it. A leader without a post
    /// also gets _noneRecruitButton, and an ordinary member of a party with a post also gets
    /// _leaderApplicantsButton.
    /// </summary>
    Button _noneRecruitButton = null!, _leaderApplicantsButton = null!, _leaderRecruitButton = null!, _leaderRemoveButton = null!;
    /// <summary>
    /// Keyed by the post's id, by which updates, answers and delayed password entries find their
    /// row again.
    /// </summary>
    Rows<FinderPost> _list = null!;
    Pager _listPage = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Card(new Row
            {
                Gap = Theme.Gap,
                Grow = 1,
                Children =
                [
                    _memberContent = new(),
                    _noneText = new Label { Look = Look.Quiet, Lines = 2, Grow = 1, TextAlign = Align.End },
                    new Spacer(Theme.Gap),
                    _noneRecruitButton = new Button(Icon.Horn, T("Recruit")) { Kind = ButtonKind.Primary, Clicked = OnClickRecruit },
                    _leaderApplicantsButton = new Button(T("Applicants")) { Clicked = ShowApplicants },
                    _leaderRecruitButton = Tool(Icon.Pencil, T("Change the post"), OnClickRecruit),
                    _leaderRemoveButton = Tool(Icon.Trash, T("Take the post down"), OnClickRemove),
                ],
            }) { Height = 72, Padding = (Theme.WideGap, 0) },
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _list = new(_ => new UIPartyFinderElement(HandleElementSelect))
                    {
                        Gap = Theme.Gap,
                        Key = static post => post.Id,
                        Empty = new EmptyState(Icon.People, T("No party is looking for anybody"), T("Put up a post, and others will find you.")),
                    },
                ],
            },
            _listPage = new Pager { PageRequested = HandlePageChanged },
        ],
    };

    /// <summary>
    /// The button has only an icon, so the tooltip is the only text that explains it.
    /// </summary>
    static Button Tool(Icon icon, Caption hint, Action clicked) => new(icon) { Kind = ButtonKind.Normal, Clicked = clicked, With = [new UIToolTip(hint)] };
}
