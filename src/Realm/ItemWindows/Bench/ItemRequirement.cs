namespace Talveria.Realm;

/// <summary>A requirement for an item that the player chooses for a recipe: an item or a kind such as weapons, and a minimum level.</summary>
public sealed record ItemRequirement(string Name, ushort[] Items, byte[] Kinds, byte Level)
{
    const byte ITEM = 0, KIND_1 = 1;

    /// <summary>What each extra level and each excellent option adds to the success rate, and the maximum, in percent.</summary>
    const int RATE_PER_EXTRA = 2, MAX_RATE = 20;

    static readonly Dictionary<string, ItemRequirement> s_all = Catalogue.Read<ItemRequirement>("Wants").ToDictionary(static want => want.Name);

    public static ItemRequirement Named(string name) => s_all[name];

    public bool Fits(Thing thing)
    {
        if (thing.Level < Level) return false;
        if (Items.Contains(thing.Id)) return true;
        return thing.WithCalculatedValues().Kind1 is { } kind && Kinds.Contains(kind);
    }

    /// <summary>What an item that exceeds the requirement adds to the success rate.</summary>
    public byte BonusRateOf(Thing thing) => (byte)Math.Min(MAX_RATE, RATE_PER_EXTRA * (thing.Level - Level + byte.PopCount(thing.Excellent)));

    /// <summary>Writes the requirements that the item picker lists.</summary>
    public OutPacket Write(OutPacket packet)
    {
        packet.AddInt32(Items.Length + Kinds.Length);
        foreach (var id in Items) WriteLine(ITEM, id);
        foreach (var kind in Kinds) WriteLine(KIND_1, kind);
        return packet;

        // The amount is 1, and no options are required.
        void WriteLine(byte group, ushort id) => packet.AddUInt8(group).AddUInt16(id).AddUInt8(Level).AddInt32(1).AddUInt8(0);
    }
}
