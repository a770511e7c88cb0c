using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>The items that a skill, a recipe or a trainer requires: a certain item, or any item of a kind.</summary>
public static class ItemGroupType
{
    public static string GetName(int type, int id) => type switch
    {
        0 => LanguageManager.GetText(LanguageFile.ItemName, id),
        1 => LanguageManager.GetText(LanguageFile.ItemKind1, id),
        2 => LanguageManager.GetText(LanguageFile.ItemKind2, id),
        3 => LanguageManager.GetText(LanguageFile.ItemKind3, id),
        // Any item of an equipment slot. Only the mount slot has a name.
        4 when id == EquipmentType.MOUNT => T(1271, "Mount"),
        _ => "",
    };
}
