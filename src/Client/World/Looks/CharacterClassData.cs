namespace Talveria.Client.World;

/// <summary>The classes of characters.</summary>
public static class CharacterClass
{
    public const byte DarkWizard = 0;
    public const byte DarkKnight = 1;
    public const byte Elf = 2;
    public const byte MagicGladiator = 3;
    public const byte DarkLord = 4;
    public const byte Summoner = 5;
    public const byte RageFighter = 6;
    public const byte GrowLancer = 7;
    public const byte RuneWizard = 8;
    public const byte Slayer = 9;
    public const byte GunCrusher = 10;
    public const byte WhiteMage = 11;
    public const byte Mage = 12;
    public const byte IllusionKnight = 13;

    /// <summary>How far a character has advanced in its class.</summary>
    public static class ChangeUp
    {
        public const byte NONE = 0;
        public const byte COMMON = 1;
        public const byte IMPROVED = 2;
        public const byte MASTER = 3;
        public const byte MAJESTIC = 4;
        public const byte ABILITY = 5;
    }
}

/// <summary>A character's class and model.</summary>
/// <param name="Id">One of <see cref="CharacterClass"/>; 255 is none.</param>
/// <param name="ChangeUp">One of <see cref="CharacterClass.ChangeUp"/>.</param>
/// <param name="Version">The version of the model; 0 is none.</param>
/// <param name="ModelChangeUp">The advancement that selects the model.</param>
public readonly record struct CharacterClassData(byte Id, byte ChangeUp, byte Gender, byte Version, byte ModelChangeUp)
{
    public string Bundle => $"c{Version}{Id}{ModelChangeUp}";
    public string Path => $"Characters/V{Version}/";

    public static CharacterClassData Read(InPacket packet) =>
        new(packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8());

    public bool IsValid() => Id != 255 && Version != 0;

    /// <summary>The asset of the bare body part for an equipment slot.</summary>
    public string GetAsset(int slot)
    {
        var part = slot switch
        {
            EquipmentType.HELM => "Helm",
            EquipmentType.ARMOR => "Armor",
            EquipmentType.PANTS => "Pants",
            EquipmentType.GLOVES => "Gloves",
            EquipmentType.BOOTS => "Boots",
            _ => "",
        };
        return $"{part}_{Id}_{ModelChangeUp}_{Gender}";
    }
}
