using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The state of a quest.</summary>
public enum QuestState : byte { NONE, IN_PROGRESS, COMPLETED, CLAIMED, CANCELLED }

/// <summary>The quest window: a list of quests in groups, and the details of the selected quest. Every change comes from the server.</summary>
public sealed partial class UIQuest(UIWindow window) : Panel
{
    static readonly ResultTexts s_results = new() { { 1, T(3080, "This quest is not open to you right now.") } };

    uint _selectedQuestId;

    /// <summary>The quest whose details are shown. They stay until those of the selected quest have arrived.</summary>
    uint _questId;

    IEnumerable<UIQuestGroup> Groups => _groups.Each<UIQuestGroup>();

    internal static (Caption Text, Icon Icon, Color Color) LookOf(QuestState state) => state switch
    {
        QuestState.NONE => (T(3076, "Not begun"), Icon.Lock, Theme.Smoke),
        QuestState.IN_PROGRESS => (T(3077, "In progress"), Icon.Hourglass, Theme.Amber),
        QuestState.COMPLETED => (T(3078, "Finished"), Icon.Check, Theme.Good),
        QuestState.CLAIMED => (T(3081, "Rewarded"), Icon.Check, Theme.Smoke),
        QuestState.CANCELLED => (T(3079, "Given up"), Icon.Close, Theme.Bad),
        _ => (default, Icon.Lock, Theme.Smoke),
    };

    protected override void OnCreate()
    {
        On(PacketCode.QUEST_LIST, HandleList);
        On(PacketCode.QUEST_DATA, HandleData);
        On(PacketCode.QUEST_OBJECTIVE, HandleObjective);
        On(PacketCode.QUEST_STATE, HandleState);
        On(PacketCode.QUEST_CLAIM, HandleResult);
        On(PacketCode.QUEST_CANCEL, HandleResult);
        Listen(window.OnStateChangeEvent, open =>
        {
            window.HasNews = false;
            if (open) SendRequest(PacketCode.QUEST_LIST);
        });
        HandleMarks();
    }

    /// <summary>Whether the details of this quest are shown and no others are being loaded.</summary>
    bool IsValidQuestId(uint id) => id != 0 && id == _questId && id == _selectedQuestId;

    void HandleList(InPacket packet)
    {
        if (!window.IsOpen) return;
        _groups.Clear();
        packet.List(packet.GetInt32(), UIQuestGroup.Group.Read).ForEach(_groups.Put);
        var quests = _groups.Models.SelectMany(static group => group.Quests).ToList();
        // The active quest is selected, or else the one that was selected before.
        // If the server marks several as active, the last one counts.
        var next = quests.FindLast(static quest => quest.IsActive) ?? quests.Find(quest => quest.Id == _selectedQuestId);
        if (next is not null) HandleQuestSelect(next.Id);
        else ShowSelection();
    }

    void HandleQuestSelect(uint id)
    {
        _selectedQuestId = id;
        ShowSelection();
        SendRequest(PacketCode.QUEST_DATA, packet => packet.AddUInt32(id));
    }

    void ShowSelection()
    {
        foreach (var group in Groups) group.ShowSelection(_selectedQuestId);
    }

    void HandleData(InPacket packet)
    {
        var id = packet.GetUInt32();
        if (!window.IsOpen || id != _selectedQuestId) return;
        if (!s_results.CheckResult(packet))
        {
            // The details of the previous quest are still shown, so it is selected again.
            _selectedQuestId = _questId;
            ShowSelection();
            return;
        }
        _questId = id;
        _nameText.Text = packet.GetString();
        _descriptionText.Text = packet.GetString();
        UpdateState((QuestState)packet.GetUInt8(), mayCancel: packet.GetBool(), mayClaim: packet.GetBool());
        _objectives.Read(packet);
        _rewards.Fill(packet.List(packet.GetUInt8(), ItemPackets.GetItem));
        _objectivesHead.Visible = _objectives.Count > 0;
        _rewardsHead.Visible = _rewards.Count > 0;
        _detail.Visible = true;
        _nothingChosen.Visible = false;
    }

    void UpdateState(QuestState state, bool mayCancel, bool mayClaim)
    {
        var (text, icon, color) = LookOf(state);
        _stateText.Show(text, color, icon);
        _cancelButton.Interactable = mayCancel;
        _claimButton.Interactable = mayClaim;
        _stage.IsClaimable = mayClaim;
    }

    void HandleObjective(InPacket packet)
    {
        if (IsValidQuestId(packet.GetUInt32())) _objectives.ReadProgress(packet);
    }

    void HandleState(InPacket packet)
    {
        var id = packet.GetUInt32();
        var state = (QuestState)packet.GetUInt8();
        var mayCancel = packet.GetBool();
        var mayClaim = packet.GetBool();
        var color = packet.GetUInt8();
        var isActive = packet.GetBool();
        var replacedId = packet.GetUInt32();
        if (IsValidQuestId(id)) UpdateState(state, mayCancel, mayClaim);
        foreach (var group in Groups) group.SetState(id, state, color, isActive);
        if (!window.IsOpen && state is QuestState.IN_PROGRESS or QuestState.COMPLETED) window.HasNews = true;
        // If the window shows the quest that this one replaces, this one is selected instead.
        if (IsValidQuestId(replacedId)) HandleQuestSelect(id);
    }

    void SendForShownQuest(ushort code)
    {
        if (IsValidQuestId(_questId)) SendRequest(code, packet => packet.AddUInt32(_questId));
    }

    static void HandleResult(InPacket packet)
    {
        // The id of the quest.
        packet.Skip(sizeof(uint));
        s_results.Show(packet);
    }
}
