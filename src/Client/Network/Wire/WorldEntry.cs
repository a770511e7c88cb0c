namespace Talveria.Client.Network;

/// <summary>Where a character enters the world.</summary>
/// <param name="Stamp">Sent with every step, so that the server can ignore late steps from the previous map.</param>
public readonly record struct WorldEntry(ushort World, float X, float Y, float Direction, long Stamp)
{
    public static WorldEntry Read(InPacket packet) =>
        new(World: packet.GetUInt16(), X: packet.GetFloat(), Y: packet.GetFloat(), Direction: packet.GetFloat(), Stamp: packet.GetInt64());
}
