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

    protected Tabs MakeTabs() => new()
    {
        Name = "_tabs",
        Children =
        [
            NormalTab = new Tab(T("Places")) { Value = true, Changed = isOn => { if (isOn) BuildTab(isNormal: true); } },
            PvpTab = new Tab(T("Contested")) { Visible = false, Changed = isOn => { if (isOn) BuildTab(isNormal: false); } },
        ],
    };

    protected ScrollView MakeList() => new()
    {
        Grow = 1,
        Children =
        [
            _teleportContent = new(static place => new UIWarpItem(place))
            {
                Name = nameof(_teleportContent), Key = static place => place.Id, Chosen = HandleSelectTeleport,
                Empty = new EmptyState(Icon.Map, T("No way leads on from here.")),
            },
        ],
    };

    protected Card MakeCard() => _card = new(new Row
    {
        Gap = Theme.Wide,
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
                    _name = new Label { Name = nameof(_name), Look = Look.Name, Lines = 1, Plain = true },
                    _requiredLevel = new Remark(Icon.TwoStripes) { Name = nameof(_requiredLevel) },
                    _requiredQuest = new Remark(Icon.Scroll) { Name = nameof(_requiredQuest) },
                    _requiredMoney = new Remark(Icon.Coins) { Name = nameof(_requiredMoney) },
                ],
            },
        ],
    })
    { Enabled = false };

    protected Button MakeButton() => _button = new(T("Travel")) { Name = nameof(_button), Kind = ButtonKind.Primary, Clicked = OnClickTravel };
}

/// <summary>A place in the list; a quest that leads there marks it.</summary>
sealed class UIWarpItem : ListRow
{
    public UIWarpItem(TeleportData place) : base(place.IsNormal ? place.Name : $"{place.Name} ({T(1571, "contested")})") =>
        Add(new UIQuestMark(QuestMarkType.Teleport) { Id = place.Id, Place = Place.On(Corner.Right) });
}
