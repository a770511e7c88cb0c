using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>What a craft takes and may give; a row of a catalogue. Price, materials and points are those of one piece.</summary>
/// <param name="Rate">In percent.</param>
/// <param name="Most">How many can be made at once.</param>
/// <param name="Results">Each piece is one of these.</param>
/// <param name="Wants">The names of what the player chooses for it, from Wants.txt.</param>
/// <param name="Hours">The recipe is offered only in the first so many hours of each day; with 0 always.</param>
public sealed record Recipe(
    ushort Id, Caption Name, long Price, byte Rate, int Points, byte Most, bool TakesTalisman, Thing[] Materials, Thing[] Results,
    string[]? Wants = null, int Hours = 0)
{
    /// <summary>The terms of a change to one item, which makes nothing new.</summary>
    public static Recipe For(long price, byte rate, int points, params Thing[] materials) =>
        new(Id: 0, Name: "", price, rate, points, Most: 1, TakesTalisman: false, materials, Results: []);

    /// <summary>Seconds for which the recipe is still offered today; 0 if it always is.</summary>
    public int SecondsLeft => Hours == 0 ? 0 : Hours * HOUR - (int)(RealTime.Now % DAY);
    public bool IsOffered => Hours == 0 || SecondsLeft > 0;

    /// <summary>What the player chooses for a place; those places follow the fixed materials.</summary>
    public Want? WantAt(int place) => Wants?.ElementAtOrDefault(place - Materials.Length) is { } name ? Want.Named(name) : null;

    /// <summary>The record that the game reads as <see cref="MixInformation"/>.</summary>
    public OutPacket Write(OutPacket packet, Session player)
    {
        // The disclaimer says that a piece is only one of the results.
        var flags = (TakesTalisman ? MixInformation.TALISMAN : 0) | (Results.Length > 1 ? MixInformation.DISCLAIMER : 0);
        // The 0 behind the rate is what chosen things add to it; at first none are chosen.
        packet.AddUInt16(Id).AddUInt8((byte)flags).AddString(Name).AddUInt8(Rate).AddUInt8(0).AddInt32(Points).AddBool(Bench.IsCapped(player));
        packet.AddInt64(Price).AddUInt8(Most).AddInt32(SecondsLeft);
        return WritePlaces(packet).AddList(Results, result => packet.AddThing(result));
    }

    /// <summary>The counted materials, each behind the flag that says whether the player chooses it.</summary>
    public OutPacket WritePlaces(OutPacket packet)
    {
        packet.AddUInt8((byte)(Materials.Length + (Wants?.Length ?? 0)));
        foreach (var material in Materials) WriteMaterial(packet.AddBool(false), material);
        foreach (var _ in Wants ?? []) packet.AddBool(true);
        return packet;
    }

    /// <summary>The terms without name and results: price, rate, points, their cap and the counted materials.</summary>
    public OutPacket WriteTerms(OutPacket packet, Session player) =>
        packet.AddInt64(Price).AddUInt8(Rate).AddInt32(Points).AddBool(Bench.IsCapped(player)).AddList(Materials, one => WriteMaterial(packet, one));

    public static OutPacket WriteMaterial(OutPacket packet, Thing material) => packet.AddThing(material.Unit()).AddInt32((int)material.Count);
}
