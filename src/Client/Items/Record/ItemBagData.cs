/*
 * Decodes one record from a packet into read-only values. The constructor takes the item id, then
 * a set of flags, then only the values whose flags are set, so the length of a record varies.
 * Values that were left out keep their defaults, and IsFlag tells them from values sent as zero.
 */
namespace Talveria.Client.Items;

/// <summary>One possible content of a box or bag.</summary>
public sealed class ItemBagData
{
    readonly ChainedFlags _flags;

    public static class Flag
    {
        public const uint STACK = 0;
        public const uint LEVEL = 1;
        public const uint LUCK = 2;
        public const uint OPTION = 3;
        public const uint ANCIENT = 4;
        public const uint SOCKET = 5;
        public const uint EXPIRATION_TIME = 6;

        /// <summary>The item is excellent. This flag has no value.</summary>
        public const uint EXCELLENT = 7;

        public const uint QUALITY = 8;
        public const uint KIND_1 = 9;
        public const uint KIND_2 = 10;
        public const uint KIND_3 = 11;
        public const uint COLOR_ID = 12;
        public const uint COLOR = 13;
    }

    /// <summary>
    /// The reads must keep this order and these widths, because each one moves the packet on and a
    /// missing or extra one would shift all later values. With only LEVEL and LUCK set, for
    /// example, three bytes follow the flags: LevelMin, LevelMax and Luck.
    /// </summary>
    public ItemBagData(InPacket packet)
    {
        ItemId = packet.GetUInt16();
        _flags = packet.GetChainedFlags();

        if (IsFlag(Flag.STACK))
        {
            StackMin = packet.GetInt32();
            StackMax = packet.GetInt32();
        }
        if (IsFlag(Flag.LEVEL))
        {
            LevelMin = packet.GetUInt8();
            LevelMax = packet.GetUInt8();
        }
        if (IsFlag(Flag.LUCK)) Luck = packet.GetUInt8();
        if (IsFlag(Flag.OPTION))
        {
            OptionMin = packet.GetUInt8();
            OptionMax = packet.GetUInt8();
        }
        if (IsFlag(Flag.ANCIENT)) Ancient = packet.GetUInt8();
        if (IsFlag(Flag.SOCKET))
        {
            SocketMin = packet.GetUInt8();
            SocketMax = packet.GetUInt8();
        }
        if (IsFlag(Flag.EXPIRATION_TIME)) ExpirationTime = packet.GetInt64();
        if (IsFlag(Flag.QUALITY)) QualityId = packet.GetUInt8();
        if (IsFlag(Flag.KIND_1)) Kind1 = packet.GetUInt8();
        if (IsFlag(Flag.KIND_2)) Kind2 = packet.GetUInt8();
        if (IsFlag(Flag.KIND_3)) Kind3 = packet.GetUInt8();
        if (IsFlag(Flag.COLOR_ID)) Color = DatabaseManager.GetColor(packet.GetUInt8());
        // Read after the palette colour, so this one wins if both flags are set. The palette id
        // must still be read then, as it takes up a byte.
        if (IsFlag(Flag.COLOR)) Color = packet.GetColorFromBytes();
    }

    public ushort ItemId { get; }
    public int StackMin { get; }
    public int StackMax { get; }
    public byte LevelMin { get; }
    public byte LevelMax { get; }

    /// <summary>1 if the item has luck, 2 if it may have luck.</summary>
    public byte Luck { get; }

    public byte OptionMin { get; }
    public byte OptionMax { get; }

    /// <summary>The set id of an ancient item.</summary>
    public byte Ancient { get; }

    public byte SocketMin { get; }
    public byte SocketMax { get; }

    /// <summary>The lifetime of the item in seconds.</summary>
    public long ExpirationTime { get; }

    public byte QualityId { get; }

    // The same values as in an item record. No window shows them.
    public byte Kind1 { get; }
    public byte Kind2 { get; }
    public byte Kind3 { get; }

    /// <summary>
    /// Stays white if neither colour flag is set.
    /// </summary>
    public Color Color { get; } = Color.White;

    /// <summary>
    /// Callers need this for EXCELLENT, which fills no property.
    /// </summary>
    public bool IsFlag(uint id) => _flags.HasId(id);
}
