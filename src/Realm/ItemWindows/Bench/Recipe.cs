using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>A crafting recipe, read from a table such as Mixes.txt. Price, materials and points are per piece.</summary>
/// <param name="SuccessRate">The success rate in percent.</param>
/// <param name="MaxAmount">How many can be made at once.</param>
/// <param name="Results">Each piece is a random one of these.</param>
/// <param name="Requirements">A row of Wants.txt for each item that the player chooses.</param>
/// <param name="Hours">How long the recipe is offered after midnight. 0 means always.</param>
public sealed record Recipe(
    ushort Id, Caption Name, long Price, byte SuccessRate, int Points, byte MaxAmount, bool TakesTalisman, Thing[] Materials, Thing[] Results,
    string[]? Requirements = null, int Hours = 0)
{
    /// <summary>The cost and success rate of changing an existing item.</summary>
    public static Recipe ForItemChange(long price, byte rate, int points, params Thing[] materials) =>
        new(Id: 0, Name: "", price, rate, points, MaxAmount: 1, TakesTalisman: false, materials, Results: []);

    /// <summary>Seconds until the offer ends today, negative after that. 0 if the recipe is always offered.</summary>
    public int SecondsLeft => Hours == 0 ? 0 : Hours * HOUR - (int)(RealTime.Now % DAY);
    public bool IsOffered => Hours == 0 || SecondsLeft > 0;

    /// <summary>The requirement at an index of the material list. Null for fixed materials, which come first.</summary>
    public ItemRequirement? RequirementAt(int index) => Requirements?.ElementAtOrDefault(index - Materials.Length) is { } name ? ItemRequirement.Named(name) : null;

    /// <summary>Writes the record that the client reads as <see cref="MixInformation"/>.</summary>
    public OutPacket Write(OutPacket packet, Session player)
    {
        // The disclaimer tells the player that each piece is only one of the results.
        var flags = (TakesTalisman ? MixInformation.TALISMAN : 0) | (Results.Length > 1 ? MixInformation.DISCLAIMER : 0);
        // The 0 is the bonus of chosen items. None are chosen yet.
        packet.AddUInt16(Id).AddUInt8((byte)flags).AddString(Name).AddUInt8(SuccessRate).AddUInt8(0).AddInt32(Points).AddBool(Bench.HasReachedDailyLimit(player));
        packet.AddInt64(Price).AddUInt8(MaxAmount).AddInt32(SecondsLeft);
        return WriteMaterials(packet).AddList(Results, result => packet.AddThing(result));
    }

    /// <summary>Writes the materials. Each starts with a flag that says whether the player chooses it.</summary>
    public OutPacket WriteMaterials(OutPacket packet)
    {
        packet.AddUInt8((byte)(Materials.Length + (Requirements?.Length ?? 0)));
        foreach (var material in Materials) WriteMaterial(packet.AddBool(false), material);
        foreach (var _ in Requirements ?? []) packet.AddBool(true);
        return packet;
    }

    /// <summary>Writes the terms that the client reads with <see cref="MixInformation.ReadOffer"/>.</summary>
    public OutPacket WriteTerms(OutPacket packet, Session player) =>
        packet.AddInt64(Price).AddUInt8(SuccessRate).AddInt32(Points).AddBool(Bench.HasReachedDailyLimit(player)).AddList(Materials, one => WriteMaterial(packet, one));

    public static OutPacket WriteMaterial(OutPacket packet, Thing material) => packet.AddThing(material.WithoutAmount()).AddInt32((int)material.Count);
}
