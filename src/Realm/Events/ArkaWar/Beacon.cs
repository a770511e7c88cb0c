using System.Numerics;
using Talveria.Client.Events;

namespace Talveria.Realm;

/// <summary>One of the five squares of the war: its obelisk, its pedestals and who holds it.</summary>
sealed class Beacon(byte zone, Caption name, Mark mark, IEnumerable<Mark> pedestals)
{
    public sealed class Pedestal(byte id, Vector2 place)
    {
        public const byte RINGS = 3;

        public byte Id => id;
        public Vector2 Place => place;

        /// <summary>The guild for which its rings burn.</summary>
        public Guild? Guild { get; set; }
        public byte Rings { get; set; }

        /// <summary>The number of rings, as the game counts them: it skips <see cref="ArkaWarPedestal.GONE"/>, at which the pedestal vanishes.</summary>
        public byte State => Rings < ArkaWarPedestal.GONE ? Rings : (byte)(Rings + 1);

        public bool BurnsFor(Guild guild) => Guild == guild && Rings == RINGS;
    }

    public byte Zone => zone;

    /// <summary>The elements count from 1, in the order of the beacons.</summary>
    public byte Element => (byte)(zone + 1);
    public Caption Name => name;
    public Mark Mark => mark;
    public List<Pedestal> Pedestals { get; } = [.. pedestals.Select(static (one, id) => new Pedestal((byte)id, one.Place))];
    public Guild? Holder { get; set; }

    /// <summary>None while it lies broken; only then can the pedestals be lit.</summary>
    public Creature? Obelisk { get; set; }

    public byte State
    {
        get
        {
            if (Obelisk is null) return UIArkaWarObeliskData.BROKEN;
            return Holder is null ? UIArkaWarObeliskData.OPEN : UIArkaWarObeliskData.HELD;
        }
    }

    public void Write(OutPacket packet)
    {
        packet.AddUInt8(Zone).AddString(Name).AddUInt8(Element).AddUInt16(Grounds.FIVE_BEACONS).AddFloat(Mark.Place.X).AddFloat(Mark.Place.Y)
            .AddUInt8(State).AddString(Holder?.Name ?? "");
        packet.AddList(Pedestals, pedestal => packet.AddUInt8(pedestal.Id).AddFloat(pedestal.Place.X).AddFloat(pedestal.Place.Y));
    }
}
