/*
 * Matches two sets that can fill in either order: the controls that have registered, by instance
 * id, and the marks that the server has turned on. A control is visible while its type and id are
 * among the marks.
 */
namespace Talveria.Client.Quests;

// Shows the marks with which a quest points at a control, such as a destination in the warp window.
partial class UIQuest
{
    readonly Dictionary<int, QuestMarkUI> _questMarkUI = [];
    readonly HashSet<QuestMarkData> _questMarkData = [];

    void HandleMarks()
    {
        On(PacketCode.QUEST_UI_MARK, HandleUIMark);
        Listen(Channels.QuestMarkRegister, HandleQuestMarkRegister);
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
    }

    void HandleQuestMarkRegister(QuestMarkUI record)
    {
        if (!record.Register)
        {
            _questMarkUI.Remove(record.InstanceId);
            return;
        }
        _questMarkUI[record.InstanceId] = record;
        // The mark may have been turned on before this control existed, so its state is applied at
        // once.
        UpdateQuestMark(record);
    }

    void HandleUIMark(InPacket packet)
    {
        var mark = new QuestMarkData((QuestMarkType)packet.GetUInt32(), packet.GetUInt32());
        if (packet.GetBool()) _questMarkData.Add(mark);
        else _questMarkData.Remove(mark);
        foreach (var record in _questMarkUI.Values.Where(record => record.Type == mark.Type && record.Id == mark.Id)) UpdateQuestMark(record);
    }

    void HandleDisconnect()
    {
        // Only the server's marks are forgotten. The controls stay registered and are hidden.
        _questMarkData.Clear();
        foreach (var record in _questMarkUI.Values) UpdateQuestMark(record);
    }

    void UpdateQuestMark(QuestMarkUI record) => record.SetActive(_questMarkData.Contains(new(record.Type, record.Id)));
}
