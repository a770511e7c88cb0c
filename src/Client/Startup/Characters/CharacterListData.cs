using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>What keeps a character from being played.</summary>
public enum CharacterState : byte { None, Deleted, TimeLocked, Locked, Auctioned, Disabled = 255 }

/// <summary>A character of the account, as the list shows it.</summary>
public sealed class CharacterListData(InPacket packet)
{
    public uint ID { get; } = packet.GetUInt32();
    public CharacterClassData ClassData { get; } = CharacterClassData.Read(packet);
    public int Level { get; } = packet.GetInt32();
    public string Name { get; } = packet.GetString();
    public byte PKLevel { get; } = packet.GetUInt8();
    public CharacterState State { get; set; } = (CharacterState)packet.GetUInt8();

    /// <summary>Seconds that are left of the state.</summary>
    public int StateTime { get; set; } = packet.GetInt32();
    /// <summary>The values by their place in <see cref="CharacterStats"/>.</summary>
    public int[] Stats { get; } = [packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32()];
    public string MapName { get; } = packet.GetString();
    public IReadOnlyList<EquipmentData> Equipment { get; } = packet.List(packet.GetUInt8(), static p => new EquipmentData(p));

    /// <summary>Whether the character can enter the world. States that the client does not know don't lock it.</summary>
    public bool CanPlay => State is not
        (CharacterState.Deleted or CharacterState.TimeLocked or CharacterState.Locked or CharacterState.Auctioned or CharacterState.Disabled);
}
