using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The player's role in the party finder.</summary>
public enum FinderStatus : byte { Alone, LeaderWithoutPost, MemberWithPost, LeaderWithPost, MemberWithoutPost }

/// <summary>Whether the player can join the party of a post.</summary>
public enum JoinState : byte { Open, Locked, Pending, InParty }

/// <summary>A seat of a party in the finder: taken, free or closed.</summary>
public sealed record FinderSeat(byte Kind, bool IsLeader = false, int Level = 0, CharacterClassData? ClassData = null)
{
    public const byte TAKEN = 0, FREE = 1, CLOSED = 2;

    public static List<FinderSeat> ReadAll(InPacket packet) => packet.List(packet.GetUInt8(), static packet => packet.GetUInt8() switch
    {
        TAKEN => new FinderSeat(TAKEN, packet.GetBool(), packet.GetInt32(), packet.GetCharacterClass()),
        var kind => new(kind),
    });
}

/// <summary>The recruiting post of another party.</summary>
public sealed record FinderPost(uint Id, Color Color, string Interest, string Zone, string Leader, JoinState State, List<FinderSeat> Seats)
{
    public static FinderPost Read(uint id, InPacket packet) =>
        new(id, packet.GetColor(), Interest: packet.GetString(), Zone: packet.GetString(), Leader: packet.GetString(),
            (JoinState)packet.GetUInt8(), FinderSeat.ReadAll(packet));
}

/// <summary>A player who has applied to join the party.</summary>
/// <param name="CanAnswer">Whether the player leads the party.</param>
public sealed record FinderApplicant(uint Id, bool CanAnswer, string Name, string ClassName, int Level, CharacterClassData ClassData)
{
    public static FinderApplicant Read(uint id, bool isLeader, InPacket packet) =>
        new(id, CanAnswer: isLeader, Name: packet.GetString(), ClassName: packet.GetString(), Level: packet.GetInt32(), packet.GetCharacterClass());
}

/// <summary>Texts that several windows of the finder share.</summary>
static class FinderTexts
{
    public static readonly Caption
        Title = T(3083, "Party finder"),
        InParty = T(3099, "Already in a party"),
        NotLeader = T(3114, "Only the leader of a party can change its post."),
        Full = T(3124, "This party has no free place."),
        Refused = T(3126, "The party cannot be joined. If it has a password, please check it.");
}
