using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Somebody in the <see cref="Ring"/>: a player, or one of the realm's own, who is as strong there as the player.</summary>
/// <param name="side">0 or 1.</param>
sealed class Fighter(int side, string name, CharacterClassData classData, Session? player = null)
{
    public int Side => side;
    public string Name => name;
    public CharacterClassData ClassData => classData;
    public Session? Player => player;

    /// <summary>The figure that the ring has made for one of the realm's own.</summary>
    public Person? Figure { get; set; }

    /// <summary>None while a player's game loads.</summary>
    public Person? Person => player is null ? Figure : player.Person;
    public uint Index => player?.Index ?? Figure!.Index;

    public static Fighter Of(int side, Session player) => new(side, player.Character.Name, player.Character.ClassData, player);
    public static Fighter Of(int side, Person person) => new(side, person.Name, person.ClassData, person.Player);
}

/// <summary>A fight of two sides, in which every fall is a point for the other. Each kind of fight has its own packets.</summary>
/// <param name="goal">The points that win it before its time is up; none if only the time ends it.</param>
abstract class Bout(IReadOnlyList<Fighter> fighters, int? goal, int seconds)
{
    public IReadOnlyList<Fighter> Fighters => fighters;
    public int? Goal => goal;
    public int Seconds => seconds;
    public int[] Score { get; } = [0, 0];

    /// <summary>Whether other players may look on.</summary>
    public virtual bool IsPublic => true;

    /// <summary>The side on which a player fights; none for a player who only looks on.</summary>
    public int? SideOf(Session player) => fighters.FirstOrDefault(fighter => fighter.Player == player)?.Side;

    /// <summary>Tells a player who has come to the ring what is fought there.</summary>
    public abstract void SendStart(Session player);
    public abstract void SendScore(Session player);

    /// <param name="winner">None for a draw.</param>
    public abstract void SendEnd(Session player, int? winner);

    /// <summary>Does what follows from the end, no matter who is still there to hear of it.</summary>
    public virtual void Settle(int? winner) { }
}
