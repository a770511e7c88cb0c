using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>Names what a skill, a recipe or a trainer asks for: one item, or any item of a kind.</summary>
public static class ItemGroupType
{
    public static string GetName(int type, int id) => type switch
    {
        0 => LanguageManager.GetText(LanguageFile.ItemName, id),
        1 => LanguageManager.GetText(LanguageFile.ItemKind1, id),
        2 => LanguageManager.GetText(LanguageFile.ItemKind2, id),
        3 => LanguageManager.GetText(LanguageFile.ItemKind3, id),
        // Anything worn in a slot. Only the slot of mounts has a name.
        4 when id == EquipmentType.MOUNT => T(1271, "Mount"),
        _ => "",
    };
}
