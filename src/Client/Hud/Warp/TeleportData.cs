namespace Talveria.Client.Hud;

/// <summary>A place that players can warp to.</summary>
/// <param name="Quest">The class quest that must be done first.</param>
/// <param name="DisplayMapId">The map whose picture is shown.</param>
/// <param name="IsNormal">False for a place where players fight each other.</param>
sealed record TeleportData(ushort Id, string Name, long Price, int Level, byte Quest, ushort DisplayMapId, bool IsNormal)
{
    public static TeleportData Read(InPacket packet) =>
        new(packet.GetUInt16(), packet.GetString(), packet.GetInt64(), packet.GetInt32(), packet.GetUInt8(), packet.GetUInt16(), packet.GetBool());
}
