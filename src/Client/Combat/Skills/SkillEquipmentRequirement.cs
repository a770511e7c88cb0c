namespace Talveria.Client.Combat;

/// <summary>A kind of item that a skill requires or forbids.</summary>
/// <param name="Type">What <paramref name="Id"/> refers to, see <see cref="Items.ItemGroupType"/>.</param>
/// <param name="Grip">1 means two-handed, 2 one-handed.</param>
public readonly record struct SkillEquipmentRequirement(byte Type, ushort Id, byte Grip)
{
    public static SkillEquipmentRequirement Read(InPacket packet) => new(packet.GetUInt8(), packet.GetUInt16(), packet.GetUInt8());
}

/// <summary>Requirements that must all be met.</summary>
public sealed partial record SkillEquipmentRequirementGroup(IReadOnlyList<SkillEquipmentRequirement> Requirements)
{
    public static SkillEquipmentRequirementGroup Read(InPacket packet) =>
        new(packet.List(packet.GetUInt8(), SkillEquipmentRequirement.Read));
}
