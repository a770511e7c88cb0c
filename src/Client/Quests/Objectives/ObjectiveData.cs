namespace Talveria.Client.Quests;

/// <summary>Something that an objective names: by its kind and id, or in the server's own words.</summary>
public sealed class ObjectiveParam(InPacket packet)
{
    public const byte MONSTER = 1, ITEM = 3, EVENT = 5, JOB_QUEST = 9;

    public int Id { get; } = packet.GetInt32();
    public byte Type { get; } = packet.GetUInt8();
    public string Name { get; } = packet.GetString();
}

/// <summary>What a quest, an achievement or a task of the day asks for, and how far the player has come.</summary>
/// <param name="isAmount">Whether the packet tells the amount that the player has reached.</param>
public sealed class ObjectiveData(InPacket packet, bool isAmount)
{
    /// <summary>The values of <see cref="State"/>. Closed objectives are greyed.</summary>
    public const byte OPEN = 0, DONE = 1, CLOSED = 2;

    /// <summary>The id of the sentence that says what to do.</summary>
    public ushort ConditionId { get; } = packet.GetUInt16();
    public IReadOnlyList<ObjectiveParam> Params { get; } = packet.List(packet.GetUInt8(), static packet => new ObjectiveParam(packet));
    public int Amount { get; set; } = isAmount ? packet.GetInt32() : 0;
    public int MaxAmount { get; } = packet.GetInt32();
    public byte State { get; set; }

    public float Progress => MaxAmount == 0 ? 0 : (float)Amount / MaxAmount;
}
