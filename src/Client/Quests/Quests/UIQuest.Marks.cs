namespace Talveria.Client.Quests;

// The marks by which quests point at places of the interface: those that the server has turned on, and the widgets that show them.
partial class UIQuest
{
    readonly Dictionary<int, QuestMarkUI> _questMarkUI = [];
    readonly HashSet<QuestMarkData> _questMarkData = [];

    void KeepMarks()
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
        var records = _questMarkUI.Values.Where(record => record.Type == mark.Type && record.Id == mark.Id).ToArray();
        foreach (var record in records) UpdateQuestMark(record);
    }

    void HandleDisconnect()
    {
        _questMarkData.Clear();
        foreach (var record in _questMarkUI.Values.ToArray()) UpdateQuestMark(record);
    }

    void UpdateQuestMark(QuestMarkUI record) => record.SetActive(_questMarkData.Contains(new(record.Type, record.Id)));
}
