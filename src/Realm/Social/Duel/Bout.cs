using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A fighter in the <see cref="RingFights"/>: a player or a simulated player.</summary>
/// <param name="side">0 or 1.</param>
sealed class Fighter(int side, string name, CharacterClassData classData, Session? player = null)
{
    public int Side => side;
    public string Name => name;
    public CharacterClassData ClassData => classData;
    public Session? Player => player;

    /// <summary>The copy of a simulated player that the ring has spawned.</summary>
    public Person? SimulatedPerson { get; set; }

    /// <summary>Null while a player's client loads the map.</summary>
    public Person? Person => player is null ? SimulatedPerson : player.Person;
    public uint Index => player?.Index ?? SimulatedPerson!.Index;

    public static Fighter Of(int side, Session player) => new(side, player.Character.Name, player.Character.ClassData, player);
    public static Fighter Of(int side, Person person) => new(side, person.Name, person.ClassData, person.Player);
}

/// <summary>A fight of two sides. Each death is a point for the other side. Subclasses send the packets for their kind of fight.</summary>
/// <param name="goal">The points that win the fight early. Null if only time ends it.</param>
abstract class Bout(IReadOnlyList<Fighter> fighters, int? goal, int seconds)
{
    public IReadOnlyList<Fighter> Fighters => fighters;
    public int? Goal => goal;
    public int Seconds => seconds;
    public int[] Score { get; } = [0, 0];

    /// <summary>Whether other players may watch.</summary>
    public virtual bool IsPublic => true;

    /// <summary>The side of a player. Null for a spectator.</summary>
    public int? SideOf(Session player) => fighters.FirstOrDefault(fighter => fighter.Player == player)?.Side;

    /// <summary>Called when a player first enters the ring, to explain the fight.</summary>
    public abstract void SendStart(Session player);
    public abstract void SendScore(Session player);

    /// <param name="winner">The winning side. Null for a draw.</param>
    public abstract void SendEnd(Session player, int? winner);

    /// <summary>Applies the result. Called once, before <see cref="SendEnd"/>.</summary>
    public virtual void ApplyResult(int? winner) { }
}
