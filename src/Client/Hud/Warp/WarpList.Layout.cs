/*
 * Builds the controls that WarpList fills and reads. A subclass places the results of MakeTabs and
 * MakePlaces in its own layout, and both must have run before a list arrives, because the handlers
 * use the fields set here. Turning on a tab fills the rows, choosing a row updates the card, and
 * the card's requirements decide whether the travel button works.
 */
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

partial class WarpList
{
    Rows<TeleportData> _teleportContent = null!;
    Card _card = null!;
    Picture _miniMap = null!;
    Label _name = null!;
    Remark _requiredLevel = null!, _requiredQuest = null!, _requiredMoney = null!;
    Button _button = null!;

    protected Tab NormalTab { get; private set; } = null!;
    protected Tab PvpTab { get; private set; } = null!;

    /// <summary>
    /// Handlers ignore the tab that is switched off, so a change of tab builds the list once. The
    /// second tab stays hidden until a list packet says otherwise.
    /// </summary>
    protected Tabs MakeTabs() => new()
    {
        HasEqualWidths = true,
        Children =
        [
            NormalTab = new Tab(T("Places")) { Value = true, Changed = isOn => { if (isOn) BuildTab(isNormal: true); } },
            PvpTab = new Tab(T("Contested")) { Visible = false, Changed = isOn => { if (isOn) BuildTab(isNormal: false); } },
        ],
    };

    /// <param name="others">Elements to the left of the travel button.</param>
    protected Column MakePlaces(params Element[] others)
    {
        _button = new(T("Travel")) { Kind = ButtonKind.Primary, Clicked = OnClickTravel, Interactable = false };
        return new() { Grow = 1, Gap = Theme.WideGap, Children = [MakeList(), MakeCard(), new Footer([.. others, _button]) { HasEqualWidths = true }] };
    }

    ScrollView MakeList() => new()
    {
        Grow = 1,
        Children =
        [
            _teleportContent = new(static place => new UIWarpItem(place) { Name = $"{place.Id}" })
            {
                // The key is what Select, Reveal and FindRow look up, so it must stay the place
                // id.
                Key = static place => place.Id, Chosen = HandleSelectTeleport,
                Empty = new EmptyState(Icon.Map, T("You cannot warp from here")),
            },
        ],
    };

    /// <summary>
    /// Transparent until Refresh finds the selected place among the rows of the current tab.
    /// </summary>
    Card MakeCard() => _card = new(new Row
    {
        Gap = Theme.WideGap,
        AlignChildren = Align.Start,
        Children =
        [
            _miniMap = new Picture { Size = (114, 114), Corner = Theme.Corner },
            new Column
            {
                Grow = 1,
                Gap = 3,
                Children =
                [
                    _name = new Label { Look = Look.Name, Lines = 2, IsPlainText = true },
                    _requiredLevel = new Remark(Icon.TwoStripes),
                    _requiredQuest = new Remark(Icon.Scroll),
                    _requiredMoney = new Remark(Icon.Coins),
                ],
            },
        ],
    })
    { Alpha = 0 };
}

/// <summary>A destination in the list, with a mark if a quest leads there.</summary>
sealed class UIWarpItem : ListRow
{
    readonly UIQuestMark _questMark;

    public UIWarpItem(TeleportData place) : base(place.IsNormal ? place.Name : $"{place.Name} ({T(1571, "contested")})") =>
        Add(_questMark = new UIQuestMark(QuestMarkType.Teleport) { Id = place.Id, Place = Place.On(Corner.Right) });

    /// <summary>
    /// SelectMarked reads this from the row, since the place data does not know about quests.
    /// </summary>
    public bool HasQuestMark => _questMark.Visible;
}
