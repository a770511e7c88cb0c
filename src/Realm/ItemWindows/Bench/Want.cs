namespace Talveria.Realm;

/// <summary>What an item must be to serve in a recipe: one of some items, or of some kinds such as weapons, from a level on.</summary>
public sealed record Want(string Name, ushort[] Items, byte[] Kinds, byte Level)
{
    const byte ITEM = 0, KIND_1 = 1;

    /// <summary>The percent that each level beyond the wanted one, and each excellent option, adds to the chance; and the most that all add.</summary>
    const int RATE_A_LEVEL = 2, MOST_RATE = 20;

    static readonly Dictionary<string, Want> s_all = Catalogue.Read<Want>("Wants").ToDictionary(static want => want.Name);

    public static Want Named(string name) => s_all[name];

    public bool Fits(Thing thing)
    {
        if (thing.Level < Level) return false;
        if (Items.Contains(thing.Id)) return true;
        return thing.Complete().Kind1 is { } kind && Kinds.Contains(kind);
    }

    /// <summary>What a thing adds to the chance by being better than it has to be.</summary>
    public byte RateOf(Thing thing) => (byte)Math.Min(MOST_RATE, RATE_A_LEVEL * (thing.Level - Level + byte.PopCount(thing.Excellent)));

    /// <summary>The counted lines that the picker shows.</summary>
    public OutPacket Write(OutPacket packet)
    {
        packet.AddInt32(Items.Length + Kinds.Length);
        foreach (var id in Items) WriteLine(ITEM, id);
        foreach (var kind in Kinds) WriteLine(KIND_1, kind);
        return packet;

        // One thing is wanted, and it needs no options.
        void WriteLine(byte group, ushort id) => packet.AddUInt8(group).AddUInt16(id).AddUInt8(Level).AddInt32(1).AddUInt8(0);
    }
}
