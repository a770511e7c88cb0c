namespace Talveria.Client.Combat;

/// <summary>A buff of the player's character, as sent by the server.</summary>
public sealed class BuffData
{
    /// <summary>The optional fields of a buff's record, in order. Flags at its start tell which of them are present.</summary>
    const uint NAME = 0, DESCRIPTION = 1, DURATION = 2, LEVEL = 3, ICON = 4, ICON_VERSION = 5;

    /// <summary>A line of the buff's tooltip.</summary>
    /// <param name="Value">An int or a float.</param>
    /// <param name="Type">How the value is formatted, for example as a percentage.</param>
    public readonly record struct AttributesData(uint Id, byte ColorId, object Value, byte Type);

    readonly double _time = Game.Clock.Now;

    public BuffData(ushort id, InPacket packet)
    {
        var flags = packet.GetChainedFlags();
        Id = id;
        Name = flags.HasId(NAME) ? packet.GetString() : "";
        Description = flags.HasId(DESCRIPTION) ? packet.GetString() : "";
        Duration = flags.HasId(DURATION) ? packet.GetInt64() : 0;
        Level = flags.HasId(LEVEL) ? packet.GetInt32() : 0;
        IconId = flags.HasId(ICON) ? packet.GetUInt16() : id;
        IconVersion = flags.HasId(ICON_VERSION) ? packet.GetUInt8() : 1;
        Attributes = [.. packet.List(packet.GetUInt8(), static p => new AttributesData(p.GetUInt32(), p.GetUInt8(), ReadNumber(p), p.GetUInt8()))];
        Parameters = [.. packet.List(packet.GetUInt8(), ReadNumber)];
    }

    /// <summary>Reads a type byte (0 means float) and then the number.</summary>
    static object ReadNumber(InPacket packet) => packet.GetUInt8() == 0 ? packet.GetFloat() : (object)packet.GetInt32();

    public ushort Id { get; }

    // The server's texts, for a buff that is missing in the language tables.
    public string Name { get; }
    public string Description { get; }

    /// <summary>Seconds left when the packet arrived; 0 for a buff without a time limit.</summary>
    public long Duration { get; }
    public int Level { get; }
    public ushort IconId { get; }
    public int IconVersion { get; }
    public AttributesData[] Attributes { get; }

    /// <summary>The values for the placeholders of the description.</summary>
    public object[] Parameters { get; }

    /// <summary>Negative for a buff without a time limit.</summary>
    public double RemainTime => Duration - (Game.Clock.Now - _time);
}

/// <summary>The buffs of the player's character.</summary>
public static class BuffManager
{
    static readonly SortedList<ushort, BuffData> s_buffs = [];

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(s_buffs.Clear);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => s_buffs.Clear());
        NetworkManager.OnDisconnect.AddPermanentListener(static () =>
        {
            s_buffs.Clear();
            // Unlike a change of scene, a lost connection leaves the buff bar open.
            OnChange.Invoke();
        });
        PacketReceiver.RegisterHandler(PacketCode.BUFF_LIST, HandleBuffList);
        PacketReceiver.RegisterHandler(PacketCode.BUFF_UPDATE, HandleBuffUpdate);
    }

    public static Signal OnChange { get; } = new();

    public static IList<BuffData> Buffs => s_buffs.Values;

    public static bool HasBuff(ushort id) => s_buffs.ContainsKey(id);

    static void HandleBuffList(InPacket packet)
    {
        s_buffs.Clear();
        foreach (var buff in packet.List(packet.GetUInt8(), static p => new BuffData(p.GetUInt16(), p))) s_buffs[buff.Id] = buff;
        OnChange.Invoke();
    }

    static void HandleBuffUpdate(InPacket packet)
    {
        var id = packet.GetUInt16();
        var isRemoved = packet.GetBool();
        if (isRemoved) s_buffs.Remove(id);
        else s_buffs[id] = new(id, packet);
        OnChange.Invoke();
    }
}
