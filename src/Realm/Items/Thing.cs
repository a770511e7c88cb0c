using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>An item that somebody owns.</summary>
/// <param name="Rarity">Colours its name and its frame; none for common things.</param>
sealed record Thing(ItemInfo Info, byte Level = 0, int Count = 1, Color? Rarity = null)
{
    public const int STACK_SIZE = 100;

    const int POTIONS_AND_PEARLS = 14;
    const ushort PICKAXE = 41, FIRST_FOOD = 7168, LAST_FOOD = 7178;

    public bool IsStack => Info.Id / 512 == POTIONS_AND_PEARLS && Info.Kind == 0;

    /// <summary>Food, drink and the scroll that leads home.</summary>
    public bool IsUsable => Info.Id is >= FIRST_FOOD and <= LAST_FOOD;

    /// <summary>Writes the record in the order in which the game reads it.</summary>
    public void Write(OutPacket packet)
    {
        var flags = new ChainedFlags(KIND_2, VERSION);
        if (Level > 0) flags.Add(LEVEL);
        if (IsStack) flags.Add(STACK);
        if (IsUsable) flags.Add(USABLE);
        if (Info.Slot >= 0) flags.Add(SLOT);
        if (Rarity is not null)
        {
            flags.Add(NAME_COLOR);
            flags.Add(FRAME_COLOR);
        }
        packet.AddUInt16(Info.Id).AddUInt16((ushort)Count);
        flags.Write(packet);
        packet.AddUInt8(Info.Kind);
        if (Level > 0) packet.AddUInt8(Level);
        if (IsStack) packet.AddInt32(Count).AddInt32(STACK_SIZE);
        // Seven lists of options, all empty; the tool that digs also names its maps.
        packet.AddArray(new byte[Info.Id == PICKAXE ? 8 : 7]);
        if (Info.Slot >= 0) packet.AddUInt8((byte)Info.Slot);
        packet.AddUInt8(1);
        for (var i = 0; i < 2 && Rarity is { } color; i++) packet.AddUInt8(color.R).AddUInt8(color.G).AddUInt8(color.B);
    }
}
