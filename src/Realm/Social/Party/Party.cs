using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A party of a player and simulated players.</summary>
sealed class Party(Session player)
{
    public const int MAX_MEMBERS = 5;

    /// <summary>The player, or a simulated player.</summary>
    public sealed class Member(byte id, Session player, Person? simulatedPlayer)
    {
        public byte Id => id;
        public Person? SimulatedPlayer => simulatedPlayer;

        /// <summary>Null for the player while a map loads.</summary>
        public Person? Person => simulatedPlayer ?? player.Person;
        public uint Index => simulatedPlayer?.Index ?? player.Index;
        public string Name => simulatedPlayer?.Name ?? player.Character.Name;
        public int Level => simulatedPlayer?.Level ?? player.Character.Level;
        public CharacterClassData ClassData => simulatedPlayer?.ClassData ?? player.Character.ClassData;

        // The member's bars and place that were last sent to the player, to detect changes.
        public PartyAnswers.Bars? SentBars { get; set; }
        public (Map Map, int X, int Z)? SentCell { get; set; }
    }

    /// <summary>Sorted by id.</summary>
    public List<Member> Members { get; } = [];
    public Member Leader { get; set; } = null!;
    public Member PlayerMember => Members.Find(static member => member.SimulatedPlayer is null)!;
    public IEnumerable<Person> SimulatedMembers => Members.Select(static member => member.SimulatedPlayer).OfType<Person>();
    public bool IsLedByPlayer => Leader == PlayerMember;

    /// <summary>When the player may travel to a member again.</summary>
    public double NextTravelTime { get; set; }

    public Member? Find(byte id) => Members.Find(member => member.Id == id);

    /// <summary>Adds a member with the lowest free id. The first member of a party leads it.</summary>
    /// <param name="simulatedPlayer">Null for the player.</param>
    public void Add(Person? simulatedPlayer)
    {
        var id = (byte)Enumerable.Range(0, MAX_MEMBERS).First(id => Find((byte)id) is null);
        Members.Insert(id, new(id, player, simulatedPlayer));
        Leader ??= Members[0];
    }
}
