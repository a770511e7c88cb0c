using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A guild of players, of the realm's own people, or of both. <see cref="Guilds"/> changes it and tells of that.</summary>
public sealed class Guild
{
    public uint Id { get; init; }
    public string Name { get; init; } = "";

    /// <summary>As it goes over the wire: a colour for each field, beginning with the lowest row.</summary>
    public byte[] Emblem { get; init; } = new byte[GuildEmblemColor.FIELDS];
    public int Score { get; set; }
    public string Announcement { get; set; } = "";

    /// <summary>The master is the first.</summary>
    public List<Member> Members { get; init; } = [];

    /// <summary>An alliance has the id of the guild that leads it; 0 for none.</summary>
    public uint AllianceId { get; set; }
    public string AllianceName { get; set; } = "";
    public HashSet<uint> Hostiles { get; init; } = [];

    public Member Master => Members[0];

    public bool IsAlliedWith(Guild other) => AllianceId != 0 && AllianceId == other.AllianceId;

    /// <param name="rows">Eight words of eight hexadecimal digits, from the top.</param>
    public static byte[] Paint(string rows) =>
        [.. from row in rows.Split(' ').AsEnumerable().Reverse() from digit in row select Convert.ToByte($"{digit}", 16)];
}

/// <summary>A character in a guild, or one of the realm's own people, who are known by their names.</summary>
public sealed class Member
{
    /// <summary>The ids below are those of characters.</summary>
    public const uint FIRST_OF_REALM = 1_000_000;

    public uint Id { get; init; }
    public string Name { get; set; } = "";
    public CharacterClassData ClassData { get; set; }
    public byte Rank { get; set; } = GuildRankingType.NORMAL;

    /// <summary>When a character last left the world.</summary>
    public DateTimeOffset SeenAt { get; set; }

    public bool IsCharacter => Id < FIRST_OF_REALM;

    public bool Is(Person person) => person.Player is { } player ? Id == player.Character.Id : !IsCharacter && Name == person.Name;
}
