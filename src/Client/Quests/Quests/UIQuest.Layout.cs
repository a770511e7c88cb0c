/*
 * Builds the quest window: the groups of quests on the left, the details of one quest on the
 * right, with the buttons for it below. Layout assigns the controls to fields, through which the
 * packet handlers of UIQuest fill them later. A click on a quest goes through UIQuestGroup to
 * HandleQuestSelect, which requests the details, and HandleData then writes them into the controls
 * made by Detail. The two buttons send a request for the quest whose details are shown.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

partial class UIQuest
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Quests"), static window => new UIQuest(window))
    {
        Name = "QuestsWindow", Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Quests)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("level 12").Command("deed kill 0 7").Command("deed loot 7169 1").Open<UIQuest>();

    /// <summary>
    /// Keyed by group id. Each row gets HandleQuestSelect, so that a group can report a click
    /// without knowing this window.
    /// </summary>
    Rows<UIQuestGroup.Group> _groups = null!;
    /// <summary>
    /// Either this or _nothingChosen is visible. HandleData swaps them when details arrive, and a
    /// refused request leaves them as they are.
    /// </summary>
    ScrollView _detail = null!;
    EmptyState _nothingChosen = null!;
    Stage _stage = null!;
    Label _nameText = null!, _descriptionText = null!;
    Chip _stateText = null!;
    /// <summary>
    /// HandleData hides a heading whose list is empty, so no title stands above nothing.
    /// </summary>
    SectionHead _objectivesHead = null!, _rewardsHead = null!;
    ObjectiveList _objectives = null!;
    Rows<Item> _rewards = null!;
    /// <summary>
    /// Both start disabled and follow the permissions in the server's packets, not the quest's
    /// state. They are not disabled while another quest loads; SendForShownQuest sends nothing
    /// then, because the shown and the selected id differ.
    /// </summary>
    Button _cancelButton = null!, _claimButton = null!;

    protected override Element Layout() => new Row
    {
        Grow = 1,
        Gap = Theme.WideGap,
        AlignChildren = Align.Stretch,
        Children =
        [
            new ScrollView
            {
                Width = 264,
                Children =
                [
                    _groups = new(group => new UIQuestGroup(group, HandleQuestSelect))
                    {
                        Gap = Theme.Gap, Key = static group => group.Id, Empty = new EmptyState(Icon.Scroll, T("No quests")),
                    },
                ],
            },
            new Column
            {
                Grow = 1,
                Gap = Theme.WideGap,
                Children =
                [
                    _nothingChosen = new EmptyState(Icon.Bookmark, T("Choose a quest")) { Grow = 1 },
                    _detail = Detail(),
                    new Footer(
                        _cancelButton = new Button(T("Give up"))
                        {
                            Kind = ButtonKind.Danger, Interactable = false, Clicked = () => SendForShownQuest(PacketCode.QUEST_CANCEL),
                        },
                        new Spacer(),
                        _claimButton = new Button(T("Claim reward"))
                        {
                            Kind = ButtonKind.Primary, Interactable = false, Clicked = () => SendForShownQuest(PacketCode.QUEST_CLAIM),
                        }),
                ],
            },
        ],
    };

    /// <summary>
    /// Starts hidden because its labels have no text until the first details arrive.
    /// </summary>
    ScrollView Detail() => new()
    {
        Grow = 1,
        Gap = 9,
        Visible = false,
        Children =
        [
            _stage = new Stage
            {
                Height = 84,
                Children =
                [
                    new Row
                    {
                        Gap = Theme.WideGap,
                        Children =
                        [
                            new Picture(ItemArt.RolledScroll.Sprite) { Size = (60, 60) },
                            new Column
                            {
                                Grow = 1,
                                Gap = 3,
                                Children =
                                [
                                    _nameText = new Label { Look = Look.Name, Lines = 1, ShrinksToFit = true },
                                    _stateText = new Chip { Align = Align.Start },
                                ],
                            },
                        ],
                    },
                ],
            },
            _descriptionText = new Label(),
            _objectivesHead = new SectionHead(T("To do")),
            _objectives = new ObjectiveList(hasBars: true),
            _rewardsHead = new SectionHead(T("Rewards")),
            _rewards = new(static item => new UIQuestReward(item)) { Columns = 2 },
        ],
    };
}
