namespace Talveria.Client.Quests;

// Where in the interface the quests point, and who shows it.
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
        if (record.Register) UpdateQuestMark(_questMarkUI[record.InstanceId] = record);
        else _questMarkUI.Remove(record.InstanceId);
    }

    void HandleUIMark(InPacket packet)
    {
        var mark = new QuestMarkData((QuestMarkType)packet.GetUInt32(), packet.GetUInt32());
        if (packet.GetBool()) _questMarkData.Add(mark);
        else _questMarkData.Remove(mark);
        foreach (var record in _questMarkUI.Values.Where(record => (record.Type, record.Id) == (mark.Type, mark.Id)).ToArray()) UpdateQuestMark(record);
    }

    void HandleDisconnect()
    {
        _questMarkData.Clear();
        foreach (var record in _questMarkUI.Values.ToArray()) UpdateQuestMark(record);
    }

    void UpdateQuestMark(QuestMarkUI record) => record.SetActive(_questMarkData.Contains(new(record.Type, record.Id)));
}
