using System.Numerics;

namespace Talveria.Realm;

/// <summary>A gate at a mark of one map, which leads to a mark of another.</summary>
sealed record Gate(ushort Id, ushort From, string Mark, ushort To, string Arrival);

/// <summary>The gates between the maps. Players can use every gate that they see.</summary>
sealed class GateAnswers : Answers
{
    static readonly List<Gate> s_gates = Catalogue.Read<Gate>("Gates");

    /// <summary>Chooses the model of a gate.</summary>
    const byte TYPE = 1;

    /// <summary>With a flag, a gate would teleport everybody who comes near. These gates need a click.</summary>
    const byte NO_FLAGS = 0;

    public GateAnswers(PracticeRealm realm) : base(realm)
    {
        // The client creates the gates after it has loaded the map.
        OnWarped(SendGates);
        OnLanguageChanged(SendGates);
        On(PacketCode.GATE_USE, Use);
    }

    /// <summary>Returns the first gate on the shortest path from one map to another; null if there is none.</summary>
    public static Gate? FindGateTo(ushort from, ushort to)
    {
        // A breadth-first search, backwards from the goal.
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
            packet.AddFloat(mark.Place.X).AddFloat(mark.Place.Y).AddFloat(mark.Direction).AddUInt8((byte)World.SHOW_DISTANCE);
        }
    });

    void Use(Session player, InPacket packet)
    {
        const byte DONE = 0, REFUSED = 1;

        var id = packet.GetUInt16();
        var gate = s_gates.Find(gate => gate.Id == id);
        var isNear = player.Person is { IsDead: false } person && person.Map.Number == gate?.From
            && person.Map.Find(gate.Mark) is { } mark && Vector2.Distance(mark.Place, person.Place) < World.HIDE_DISTANCE;
        player.Send(PacketCode.GATE_USE, answer => answer.AddUInt8(isNear ? DONE : REFUSED));
        if (!isNear || World.Map(gate!.To).Find(gate.Arrival) is not { } arrival) return;
        // Puts the player in front of the other gate, facing away from it.
        var beforeGate = arrival.Place + 4 * Map.DirectionOf(arrival.Direction);
        World.Warp(player, gate.To, World.Map(gate.To).RandomOpenPlace(beforeGate, 1, Realm.Random), arrival.Direction);
    }
}
