namespace Talveria.Client.Combat;

/// <summary>A kind of item that a skill asks for or refuses.</summary>
/// <param name="Type">How <paramref name="Id"/> names the items.</param>
/// <param name="Grip">1 asks for both hands, 2 for one.</param>
public readonly record struct SkillEquipmentRequirement(byte Type, ushort Id, byte Grip)
{
    public static SkillEquipmentRequirement Read(InPacket packet) => new(packet.GetUInt8(), packet.GetUInt16(), packet.GetUInt8());
}

/// <summary>Requirements that hold together.</summary>
public sealed partial record SkillEquipmentRequirementGroup(IReadOnlyList<SkillEquipmentRequirement> Requirements)
{
    public static SkillEquipmentRequirementGroup Read(InPacket packet) =>
        new(packet.List(packet.GetUInt8(), SkillEquipmentRequirement.Read));
}
