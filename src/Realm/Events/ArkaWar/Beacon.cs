using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>One of the five beacons: an obelisk, its pedestals and the guild that holds it.</summary>
sealed class Beacon(byte zone, Caption name, Mark mark, IEnumerable<Mark> pedestals)
{
    public sealed class Pedestal(byte id, Vector2 place)
    {
        public const byte RINGS = 3;

        public byte Id => id;
        public Vector2 Place => place;

        /// <summary>The guild that lit the rings.</summary>
        public Guild? Guild { get; set; }
        public byte Rings { get; set; }

        /// <summary>The number of rings in packets. It skips <see cref="ArkaWarPedestal.GONE"/>, which removes the pedestal.</summary>
        public byte State => Rings < ArkaWarPedestal.GONE ? Rings : (byte)(Rings + 1);

        public bool BurnsFor(Guild guild) => Guild == guild && Rings == RINGS;
    }

    public byte Zone => zone;

    /// <summary>The beacons are in the order of <see cref="ElementAttributeType"/>, which begins at 1.</summary>
    public byte Element => (byte)(zone + 1);
    public Caption Name => name;
    public Mark Mark => mark;
    public List<Pedestal> Pedestals { get; } = [.. pedestals.Select(static (one, id) => new Pedestal((byte)id, one.Place))];
    public Guild? Holder { get; set; }

    /// <summary>Null while it is broken. Only then can the pedestals be lit.</summary>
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
        packet.AddUInt8(Zone).AddString(Name).AddUInt8(Element).AddUInt16(EventMaps.FIVE_BEACONS).AddFloat(Mark.Place.X).AddFloat(Mark.Place.Y)
            .AddUInt8(State).AddString(Holder?.Name ?? "");
        packet.AddList(Pedestals, pedestal => packet.AddUInt8(pedestal.Id).AddFloat(pedestal.Place.X).AddFloat(pedestal.Place.Y));
    }
}
