using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A member of the player's party, with the values last sent by the server.</summary>
public sealed class PartyMember
{
    /// <summary>The <see cref="Index"/> of a member who is not in the game.</summary>
    public const uint OFFLINE = uint.MaxValue;

    /// <summary>The member's slot in the party.</summary>
    public byte Id { get; init; }
    public bool IsMe { get; init; }
    public bool IsLeader { get; init; }

    /// <summary>Whether the member has a row in the party frame.</summary>
    public bool Display { get; init; }

    /// <summary>The unit index of the member's character.</summary>
    public uint Index { get; init; } = OFFLINE;
    public string Name { get; set; } = "";

    // In percent.
    public byte HP { get; set; }
    public byte MP { get; set; }
    public byte SD { get; set; }
    public byte AG { get; set; }
    public byte Experience { get; set; }

    public CharacterClassData ClassData { get; set; }

    /// <summary>A level of -1 is not shown.</summary>
    public int Level { get; set; }
    public bool OnQuest { get; set; }

    public ushort MapId { get; set; }
    public float X { get; set; }

    /// <summary>The position along the map's z axis.</summary>
    public float Y { get; set; }
}

/// <summary>The values that PARTY_UPDATE can change.</summary>
public enum PartyProperty : byte { HP, MP, SD, AG, Experience, Level, Class }
