using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>Why a character cannot be played.</summary>
public enum CharacterState : byte { None, Deleted, TimeLocked, Locked, Auctioned, Disabled = 255 }

/// <summary>An entry of the character list.</summary>
public sealed class CharacterListData(InPacket packet)
{
    public uint ID { get; } = packet.GetUInt32();
    public CharacterClassData ClassData { get; } = CharacterClassData.Read(packet);
    public int Level { get; } = packet.GetInt32();
    public string Name { get; } = packet.GetString();
    public byte PKLevel { get; } = packet.GetUInt8();
    public CharacterState State { get; set; } = (CharacterState)packet.GetUInt8();

    /// <summary>Seconds left in the state. The character list counts them down.</summary>
    public int StateTime { get; set; } = packet.GetInt32();
    /// <summary>The base stats, indexed by the constants of <see cref="CharacterStats"/>.</summary>
    public int[] Stats { get; } = [packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32()];
    public string MapName { get; } = packet.GetString();
    public IReadOnlyList<EquipmentData> Equipment { get; } = packet.List(packet.GetUInt8(), static p => new EquipmentData(p));

    /// <summary>Whether the character can enter the world. It also can in states that the client does not know.</summary>
    public bool CanPlay => State is not
        (CharacterState.Deleted or CharacterState.TimeLocked or CharacterState.Locked or CharacterState.Auctioned or CharacterState.Disabled);
}
