/*
 * Turns a skill's equipment and buff requirements into display text: names are looked up per
 * entry, joined with " & " inside an equipment group and with commas between groups or buffs.
 */
using Talveria.Client.Items;

namespace Talveria.Client.Combat;

// A skill's requirements as text
partial class Skill
{
    public string Name => LanguageManager.GetText(LanguageFile.SkillName, Id);

    public string GetAllowedEquipment() => Join(_allowedEquipment.Select(group => group.GetText()));
    public string GetDeniedEquipment() => Join(_deniedEquipment.Select(group => group.GetText()));
    public string GetAllowedBuff() => Join(_allowedBuff.Select(BuffName));
    public string GetDeniedBuff() => Join(_deniedBuff.Select(BuffName));

    static string BuffName(ushort id) => LanguageManager.GetText(LanguageFile.BuffName, id);

    /// <summary>
    /// Drops empty names first, so a nameless entry leaves no stray comma; an empty list gives "".
    /// </summary>
    static string Join(IEnumerable<string> names) => string.Join(", ", names.Where(name => name != ""));
}

partial record SkillEquipmentRequirementGroup
{
    /// <summary>
    /// If no requirement has a name, this returns "", which Join then skips.
    /// </summary>
    public string GetText() => string.Join(" & ", Requirements.Select(NameOf).Where(name => name != ""));

    static string NameOf(SkillEquipmentRequirement requirement)
    {
        // An empty name is matched before the grip, so no grip text appears without an item.
        var name = ItemGroupType.GetName(requirement.Type, requirement.Id);
        return (name, requirement.Grip) switch
        {
            ("", _) => "",
            (_, 1) => T(3140, "{0} in both hands", name),
            (_, 2) => T(3139, "{0} in one hand", name),
            _ => name,
        };
    }
}
