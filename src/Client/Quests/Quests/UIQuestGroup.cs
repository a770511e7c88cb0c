/*
 * Shows quests in groups that collapse, and the reward rows of the details. UIQuest creates a
 * UIQuestGroup for each group in the list packet and passes it a callback, which receives the id
 * of a clicked quest. Later changes come back through ShowSelection and SetState, which UIQuest
 * calls on all groups, so each group must cope with ids that it does not hold.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A group of quests that can be collapsed.</summary>
public sealed class UIQuestGroup : Column
{
    public sealed record Group(uint Id, string Name, bool IsExpanded, List<UIQuestGroupItem.Quest> Quests)
    {
        /// <summary>
        /// The arguments are read from left to right, so their order is the packet's layout. The
        /// number of quests is an Int32 here.
        /// </summary>
        public static Group Read(InPacket packet) =>
            new(packet.GetUInt32(), packet.GetString(), packet.GetBool(), packet.List(packet.GetInt32(), UIQuestGroupItem.Quest.Read));
    }

    readonly Glyph _arrow = new(Icon.Down, 15) { Color = Theme.Ash };
    readonly Rows<UIQuestGroupItem.Quest> _quests;

    public UIQuestGroup(Group group, Action<uint> select)
    {
        _quests = new(quest => new UIQuestGroupItem { Name = $"Quest{quest.Id}", Clicked = () => select(quest.Id) }) { Key = static quest => quest.Id };
        Add(new Pickable
        {
            Name = $"Group{group.Id}",
            Height = 36,
            Padding = (3, 0),
            Clicked = HandleClickName,
            Children = [new Row { Gap = 9, Children = [_arrow, new Label(group.Name) { Look = Look.Name, Lines = 1, Grow = 1 }] }],
        });
        Add(_quests);
        group.Quests.ForEach(_quests.Put);
        Expand(group.IsExpanded);
    }

    /// <summary>Collapses or expands the group. An expanded group is scrolled into view, with its name visible in any case.</summary>
    void HandleClickName()
    {
        // The visibility of the rows is the only record of whether the group is expanded.
        Expand(!_quests.Visible);
        if (!_quests.Visible || Node.GetAbove<ScrollView>() is not { } view) return;
        view.Reveal(this);
        // This comes second so that the name wins when the group is taller than the view.
        view.Reveal(_arrow);
    }

    void Expand(bool value)
    {
        _quests.Visible = value;
        _arrow.Icon = value ? Icon.Down : Icon.Right;
    }

    public void ShowSelection(uint id)
    {
        // Rows and models share their order, so the place of a quest finds its row. Each row is
        // set, which also clears the previous selection; an id from another group clears them all.
        foreach (var (place, quest) in _quests.Models.Index()) ((UIQuestGroupItem)_quests.RowAt(place)).SetSilently(quest.Id == id);
    }

    public void SetState(uint id, QuestState state, byte color, bool isActive)
    {
        // An id that is not in this group changes nothing. The record is copied with its name
        // kept, and the key makes the copy take the old one's place.
        if (_quests.Find(id) is { } quest) _quests.Put(quest with { State = state, Color = color, IsActive = isActive });
    }
}

/// <summary>A quest in the list. The active quest has a flag.</summary>
public sealed class UIQuestGroupItem : ListRow, IRow<UIQuestGroupItem.Quest>
{
    public sealed record Quest(uint Id, string Name, byte Color, QuestState State, bool IsActive)
    {
        public static Quest Read(InPacket packet) =>
            new(packet.GetUInt32(), packet.GetString(), packet.GetUInt8(), (QuestState)packet.GetUInt8(), packet.GetBool());
    }

    readonly Label _nameText = new() { Lines = 1, Grow = 1 };
    readonly Glyph _activeContent = new(Icon.Flag, 15) { Color = Theme.Amber }, _stateImage = new(Icon.None, 15);

    public UIQuestGroupItem() => Add(new Row { Gap = Theme.Gap, Children = [_nameText, _activeContent, _stateImage] });

    public void Show(Quest quest)
    {
        _nameText.Text = quest.Name;
        _nameText.Color = DatabaseManager.GetColor(quest.Color);
        _activeContent.Visible = quest.IsActive;
        (_, _stateImage.Icon, _stateImage.Color) = UIQuest.LookOf(quest.State);
    }
}

/// <summary>A reward item of a quest. A click shows its details.</summary>
public sealed class UIQuestReward : ItemRow
{
    public UIQuestReward(Item item) : base(item) => (Title.Lines, Clicked) = (2, () => UIItemSlot.ShowInfo(Slot));
}
