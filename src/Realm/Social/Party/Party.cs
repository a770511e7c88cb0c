using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A party of a player and simulated players.</summary>
sealed class Party(Session player)
{
    public const int MOST = 5;

    /// <summary>A member of the party. Without a friend, it is the player.</summary>
    public sealed class Seat(byte id, Session player, Person? friend)
    {
        public byte Id => id;
        public Person? Friend => friend;

        /// <summary>Null for the player while a map loads.</summary>
        public Person? Person => friend ?? player.Person;
        public uint Index => friend?.Index ?? player.Index;
        public string Name => friend?.Name ?? player.Character.Name;
        public int Level => friend?.Level ?? player.Character.Level;
        public CharacterClassData ClassData => friend?.ClassData ?? player.Character.ClassData;

        // The member's bars and place that were last sent to the player, to detect changes.
        public object? SentBars { get; set; }
        public object? SentCell { get; set; }
    }

    public List<Seat> Seats { get; } = [];
    public Seat Leader { get; set; } = null!;
    public Seat Own => Seats.Find(static seat => seat.Friend is null)!;
    public IEnumerable<Person> Friends => Seats.Select(static seat => seat.Friend).OfType<Person>();
    public bool IsLedByPlayer => Leader == Own;

    /// <summary>When the player may travel to a member again.</summary>
    public double NextMove { get; set; }

    public Seat? Find(byte id) => Seats.Find(seat => seat.Id == id);

    /// <summary>Adds a member with the lowest free id. The first member of a party leads it.</summary>
    /// <param name="friend">Null for the player.</param>
    public void Add(Person? friend)
    {
        var id = (byte)Enumerable.Range(0, MOST).First(id => Find((byte)id) is null);
        Seats.Insert(id, new(id, player, friend));
        Leader ??= Seats[0];
    }
}
