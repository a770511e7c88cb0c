namespace Talveria.Client.Quests;

/// <summary>A name in an objective's sentence: either a type and an id, or a text from the server.</summary>
public sealed class ObjectiveParam(InPacket packet)
{
    public const byte MONSTER = 1, ITEM = 3, EVENT = 5, JOB_QUEST = 9;

    public int Id { get; } = packet.GetInt32();
    public byte Type { get; } = packet.GetUInt8();
    public string Name { get; } = packet.GetString();
}

/// <summary>An objective of a quest, an achievement or a daily task, with the player's progress.</summary>
/// <param name="isAmount">Whether the packet contains the player's amount.</param>
public sealed class ObjectiveData(InPacket packet, bool isAmount)
{
    /// <summary>The values of <see cref="State"/>. Closed objectives are grey.</summary>
    public const byte OPEN = 0, DONE = 1, CLOSED = 2;

    /// <summary>The text id of the sentence that describes the objective.</summary>
    public ushort ConditionId { get; } = packet.GetUInt16();
    public IReadOnlyList<ObjectiveParam> Params { get; } = packet.List(packet.GetUInt8(), static packet => new ObjectiveParam(packet));
    public int Amount { get; set; } = isAmount ? packet.GetInt32() : 0;
    public int MaxAmount { get; } = packet.GetInt32();
    public byte State { get; set; }

    public float Progress => MaxAmount == 0 ? 0 : (float)Amount / MaxAmount;
}
