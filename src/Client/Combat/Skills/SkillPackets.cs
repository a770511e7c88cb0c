namespace Talveria.Client.Combat;

/// <summary>Skills on the wire.</summary>
public static class SkillPackets
{
    public static Skill GetSkill(this InPacket packet) => new(packet.GetUInt16(), packet);
}
