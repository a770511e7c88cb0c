using System.Numerics;

namespace Talveria.Realm;

/// <summary>A gate stands at a mark of one map, and leads to a mark of another.</summary>
sealed record Gate(ushort Id, ushort From, string Mark, ushort To, string Arrival);

/// <summary>The gates between the maps. They can be used from as far as they are seen.</summary>
sealed class GateAnswers : Answers
{
    static readonly List<Gate> s_gates = Catalogue.Read<Gate>("Gates");

    /// <summary>Chooses the model of a gate.</summary>
    const byte TYPE = 1;

    /// <summary>A flag would let a gate take everybody who comes near. All of these wait for a click.</summary>
    const byte NO_FLAGS = 0;

    public GateAnswers(PracticeRealm realm) : base(realm)
    {
        // The game gets the gates before the map, and places them once the map is loaded.
        Warped(SendGates);
        Translated(SendGates);
        On(PacketCode.GATE_USE, Use);
    }

    /// <summary>The gate of a map that is the first on the shortest way to another, however many gates lie on that way.</summary>
    public static Gate? Towards(ushort from, ushort to)
    {
        // Goes back from the goal, gate by gate.
        List<ushort> reached = [to];
        for (var k = 0; k < reached.Count; k++)
            foreach (var gate in s_gates.FindAll(gate => gate.To == reached[k] && !reached.Contains(gate.From)))
            {
                if (gate.From == from) return gate;
                reached.Add(gate.From);
            }
        return null;
    }

    void SendGates(Session player) => player.Send(PacketCode.GATE_LIST, packet =>
    {
        var map = World.Map(player.Character.World);
        var gates = s_gates.FindAll(gate => gate.From == map.Number && map.Find(gate.Mark) is not null);
        packet.AddInt32(gates.Count);
        foreach (var gate in gates)
        {
            var mark = map.Find(gate.Mark)!.Value;
            packet.AddUInt16(gate.Id).AddString(World.NameOf(gate.To)).AddUInt8(TYPE).AddUInt8(NO_FLAGS);
            packet.AddFloat(mark.Place.X).AddFloat(mark.Place.Y).AddFloat(mark.Direction).AddUInt8((byte)World.VIEW);
        }
    });

    void Use(Session player, InPacket packet)
    {
        const byte DONE = 0, REFUSED = 1;

        var id = packet.GetUInt16();
        var gate = s_gates.Find(gate => gate.Id == id);
        var isNear = player.Person is { IsDead: false } person && person.Map.Number == gate?.From
            && person.Map.Find(gate.Mark) is { } mark && Vector2.Distance(mark.Place, person.Place) < World.LOST;
        player.Send(PacketCode.GATE_USE, answer => answer.AddUInt8(isNear ? DONE : REFUSED));
        if (!isNear || World.Map(gate!.To).Find(gate.Arrival) is not { } arrival) return;
        // The player stands before the gate as if having just stepped out of it.
        var beforeGate = arrival.Place + 4 * Map.Towards(arrival.Direction);
        World.Warp(player, gate.To, World.Map(gate.To).Draw(beforeGate, 1, Realm.Random), arrival.Direction);
    }
}
