using Talveria.Client.Ui;
using static Talveria.Client.World.EquipmentChainedFlag;

namespace Talveria.Client.World;

static class GearSamples
{
    /// <summary>The same suit as it usually is, excellent, of old times, and made of light.</summary>
    [Gallery(World = true)]
    static void Gear(Visitor visitor)
    {
        visitor.Warp(1, 144, 124);
        var (index, place) = (900_000u, ViewportManager.Me!.Position);
        foreach (var flags in (ChainedFlags[])[new(), new(EXCELLENT), new(ANCIENT), new(ADDITIVE)])
        {
            var shift = ++index % 10 * 1.2f - 3;
            Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(index).AddFloat(place.X + shift + 1).AddFloat(place.Z + shift - 1).AddFloat(135)
                .AddUInt8(100).AddInt16(1).AddUInt8(0).AddArray([CharacterClass.DarkKnight, 0, 0, 1, 1]));
            foreach (var (slot, item) in ((byte, ushort)[])[(2, 3587), (3, 4099), (4, 4611), (5, 5123), (6, 5635), (7, 6145)])
                Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet => flags.Write(packet.AddUInt32(index).AddBool(false).AddUInt8(slot).AddUInt16(item)));
        }
        visitor.Step(2);
    }

    static void Receive(ushort code, Action<OutPacket> body) => PacketReceiver.ReceivePacket(new(code, OutPacket.Create(code, body).GetBuffer().ToArray()));
}
