/*
 * Reads a skill's 16-bit ID, then passes the packet on to Skill's constructor.
 */
namespace Talveria.Client.Combat;

public static class SkillPackets
{
    public static Skill GetSkill(this InPacket packet) => new(packet.GetUInt16(), packet);
}
