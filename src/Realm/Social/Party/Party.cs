using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A party of a player and simulated players.</summary>
sealed class Party(Session player)
{
    public const int MAX_MEMBERS = 5;

    /// <summary>A member of the party. Without a friend, it is the player.</summary>
    public sealed class Member(byte id, Session player, Person? friend)
    {
        public byte Id => id;
        public Person? SimulatedPlayer => friend;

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

    public List<Member> Members { get; } = [];
    public Member Leader { get; set; } = null!;
    public Member PlayerMember => Members.Find(static seat => seat.SimulatedPlayer is null)!;
    public IEnumerable<Person> SimulatedMembers => Members.Select(static seat => seat.SimulatedPlayer).OfType<Person>();
    public bool IsLedByPlayer => Leader == PlayerMember;

    /// <summary>When the player may travel to a member again.</summary>
    public double NextTravelTime { get; set; }

    public Member? Find(byte id) => Members.Find(seat => seat.Id == id);

    /// <summary>Adds a member with the lowest free id. The first member of a party leads it.</summary>
    /// <param name="friend">Null for the player.</param>
    public void Add(Person? friend)
    {
        var id = (byte)Enumerable.Range(0, MAX_MEMBERS).First(id => Find((byte)id) is null);
        Members.Insert(id, new(id, player, friend));
        Leader ??= Members[0];
    }
}
