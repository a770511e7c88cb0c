namespace Talveria.Client.World;

/// <summary>Reads equipment and classes from packets, and finds the names of classes.</summary>
public static class LookExtensions
{
    public static EquipmentData GetEquipmentData(this InPacket packet) => new(packet);

    public static CharacterClassData GetCharacterClass(this InPacket packet) => CharacterClassData.Read(packet);

    extension(DatabaseManager)
    {
        public static string GetCharacterName(CharacterClassData classData) => DatabaseManager.GetCharacterName(classData.Id);
    }
}
