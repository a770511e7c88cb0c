using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>Names items that a record names by a group of ids.</summary>
public static class ItemGroupType
{
    public static string GetName(int type, int id) => type switch
    {
        0 => LanguageManager.GetText(LanguageFile.ItemName, id),
        1 => LanguageManager.GetText(LanguageFile.ItemKind1, id),
        2 => LanguageManager.GetText(LanguageFile.ItemKind2, id),
        3 => LanguageManager.GetText(LanguageFile.ItemKind3, id),
        // Whatever is worn in a slot; only that of mounts has a name.
        4 when id == EquipmentType.MOUNT => T(1271, "Mount"),
        _ => "",
    };
}
