using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A guild of players, simulated players, or both. Use <see cref="Guilds"/> to change its members or alliance.</summary>
public sealed class Guild
{
    public uint Id { get; init; }
    public string Name { get; init; } = "";

    /// <summary>The colour of each field, beginning with the lowest row, as in packets.</summary>
    public byte[] Emblem { get; init; } = new byte[GuildEmblemColor.PIXEL_COUNT];
    public int Score { get; set; }

    /// <summary>In English if a simulated player leads the guild, so that each member can read it in another language.</summary>
    public string Announcement { get; set; } = "";

    /// <summary>The master is always the first.</summary>
    public List<Member> Members { get; init; } = [];

    /// <summary>The id of the guild that leads the alliance. 0 without one.</summary>
    public uint AllianceId { get; set; }
    public string AllianceName { get; set; } = "";
    public HashSet<uint> Hostiles { get; init; } = [];

    public Member Master => Members[0];

    public bool IsAlliedWith(Guild other) => AllianceId != 0 && AllianceId == other.AllianceId;

    /// <param name="rows">Eight words of eight hexadecimal digits, from the top.</param>
    public static byte[] ParseEmblem(string rows) =>
        [.. from row in rows.Split(' ').AsEnumerable().Reverse() from digit in row select Convert.ToByte($"{digit}", 16)];
}

/// <summary>A character or simulated player in a guild. Simulated players, and their copies in events, are identified by name.</summary>
public sealed class Member
{
    /// <summary>Lower ids belong to characters.</summary>
    public const uint FIRST_SIMULATED = 1_000_000;

    public uint Id { get; init; }
    public string Name { get; set; } = "";
    public CharacterClassData ClassData { get; set; }
    public byte Rank { get; set; } = GuildRankingType.NORMAL;

    /// <summary>When a character last left the world.</summary>
    public DateTimeOffset SeenAt { get; set; }

    public bool IsCharacter => Id < FIRST_SIMULATED;

    public bool Is(Person person) => person.Player is { } player ? Id == player.Character.Id : !IsCharacter && Name == person.Name;
}
