namespace Talveria.Client.Hud;

/// <summary>A warp destination.</summary>
/// <param name="Quest">The class quest that must be completed first.</param>
/// <param name="DisplayMapId">The map whose image is shown.</param>
/// <param name="IsNormal">False for a PvP destination.</param>
sealed record TeleportData(ushort Id, string Name, long Price, int Level, byte Quest, ushort DisplayMapId, bool IsNormal)
{
    public static TeleportData Read(InPacket packet) => new(
        Id: packet.GetUInt16(),
        Name: packet.GetString(),
        Price: packet.GetInt64(),
        Level: packet.GetInt32(),
        Quest: packet.GetUInt8(),
        DisplayMapId: packet.GetUInt16(),
        IsNormal: packet.GetBool());
}
