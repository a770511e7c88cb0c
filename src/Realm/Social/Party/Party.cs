using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A player and some of the town's people.</summary>
sealed class Party(Session player)
{
    public const int MOST = 5;

    /// <summary>A place in the party; without one of the town's people it is the player's.</summary>
    public sealed class Seat(byte id, Session player, Person? friend)
    {
        public byte Id => id;
        public Person? Friend => friend;

        /// <summary>The player has none while a map loads.</summary>
        public Person? Person => friend ?? player.Person;
        public uint Index => friend?.Index ?? player.Index;
        public string Name => friend?.Name ?? player.Character.Name;
        public int Level => friend?.Level ?? player.Character.Level;
        public CharacterClassData ClassData => friend?.ClassData ?? player.Character.ClassData;

        // The member's bars and place, as the player's game was last told them. They are only compared with the present ones.
        public object? ToldBars { get; set; }
        public object? ToldCell { get; set; }
    }

    public List<Seat> Seats { get; } = [];
    public Seat Leader { get; set; } = null!;
    public Seat Own => Seats.Find(static seat => seat.Friend is null)!;
    public IEnumerable<Person> Friends => Seats.Select(static seat => seat.Friend).OfType<Person>();
    public bool IsLedByPlayer => Leader == Own;

    /// <summary>When the player may travel to a member again.</summary>
    public double NextMove { get; set; }

    public Seat? Find(byte id) => Seats.Find(seat => seat.Id == id);

    /// <summary>Gives somebody the first free place. Whoever is the first in a party leads it.</summary>
    /// <param name="friend">Nobody for the player.</param>
    public void Add(Person? friend)
    {
        var id = (byte)Enumerable.Range(0, MOST).First(id => Find((byte)id) is null);
        Seats.Insert(id, new(id, player, friend));
        Leader ??= Seats[0];
    }
}
