namespace Talveria.Client.Quests;

// Quest marks, which point at controls such as a warp: those that the server has turned on, and the widgets that show them.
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
        _questMarkData.Clear();
        foreach (var record in _questMarkUI.Values) UpdateQuestMark(record);
    }

    void UpdateQuestMark(QuestMarkUI record) => record.SetActive(_questMarkData.Contains(new(record.Type, record.Id)));
}
