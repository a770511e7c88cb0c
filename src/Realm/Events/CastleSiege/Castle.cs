using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>The castle on Crown Atoll, as it is kept: who holds it, how its works stand, and what the guilds have put into it.</summary>
sealed class Castle
{
    /// <summary>A guild's part in the castle. What a guild has in the ark and has built waits there while others hold the castle.</summary>
    public sealed class Stake
    {
        public bool IsRegistered { get; set; }
        public int Signs { get; set; }
        public Dictionary<ushort, long> Vault { get; set; } = [];
        public Dictionary<ushort, int> Mercenaries { get; set; } = [];

        /// <summary>The levels to which the guild has improved each work, by the work's name.</summary>
        public Dictionary<string, Dictionary<byte, byte>> Built { get; set; } = [];

        /// <summary>Puts fees and tributes into the vault. What it has no room for is lost.</summary>
        public void Collect(ushort item, long amount) => Vault[item] = Math.Min(Vault.GetValueOrDefault(item) + amount, ArkAnswers.Room(item));
    }

    public sealed class Work
    {
        /// <summary>How much of the work's life is left, in percent.</summary>
        public byte Health { get; set; } = 100;

        /// <summary>By the ids of the improvements.</summary>
        public Dictionary<byte, byte> Levels { get; set; } = [];

        public byte LevelOf(Improvement improvement) => Levels.GetValueOrDefault(improvement.Id);
        public int Gain(Improvement improvement) => LevelOf(improvement) * improvement.Step;
    }

    public sealed record Terms(bool IsOpen = true, ushort Currency = Purse.COINS, long Price = 5000, uint Seconds = 600);

    public uint OwnerId { get; set; }
    public Terms Trials { get; set; } = new();
    public Dictionary<uint, Stake> Stakes { get; set; } = [];
    public Dictionary<string, Work> Works { get; set; } = [];

    public Stake StakeOf(Guild guild) => Stakes.TryGetValue(guild.Id, out var stake) ? stake : Stakes[guild.Id] = new();

    /// <param name="number">Its place among the marks of its kind.</param>
    public Work WorkOf(WorkKind kind, int number) => WorkOf(kind.Mark + number);

    public Work WorkOf(string name) => Works.TryGetValue(name, out var work) ? work : Works[name] = new();
}

/// <summary>Something in which the holders can make a work better, level by level.</summary>
/// <param name="Id">The number of the improvement, and of its icon.</param>
/// <param name="Step">What each level adds.</param>
sealed record Improvement(byte Id, Caption Name, Caption Effect, int Step)
{
    public const byte LEVELS = 3;

    public static readonly Improvement Armour = new(0, T("Armour"), T("Takes {0} % less"), 20);
    public static readonly Improvement Mending = new(3, T("Mending"), T("Mends {0} % a minute"), 15);
    public static readonly Improvement Force = new(1, T("Force"), T("Damage +{0} %"), 50);
    public static readonly Improvement Reach = new(9, T("Reach"), T("Range +{0}"), 2);

    public Caption Describe(int level) => Effect.With(level * Step);
}

/// <summary>A kind of works that the castle has.</summary>
/// <param name="Blows">So many plain blows of a newcomer break one; the strong need up to twice as many.</param>
/// <param name="Price">Coins to build one anew.</param>
sealed record WorkKind(string Mark, ushort Creature, int Blows, long Price, Improvement[] Improvements)
{
    public static readonly WorkKind Gate = new("Gate", Creature: 44, Blows: 14, Price: 8000, [Improvement.Armour, Improvement.Mending])
    {
        Sign = MiniMapData.GATE,
        Names =
        [
            T("South gate, outer ring"), T("North gate, outer ring"), T("West gate, middle ring"), T("East gate, middle ring"),
            T("South gate, inner ring"), T("North gate, inner ring"),
        ],
    };

    public static readonly WorkKind Statue = new("Statue", Creature: 45, Blows: 9, Price: 6000, [Improvement.Armour, Improvement.Mending])
    {
        Sign = MiniMapData.STATUE, Names = [T("Statue"), T("Statue"), T("Statue")],
    };

    public static readonly WorkKind Tower = new("Tower", Creature: 46, Blows: 12, Price: 10_000, [Improvement.Force, Improvement.Reach]);

    public static readonly WorkKind[] All = [Gate, Statue, Tower];

    /// <summary>How the world map shows it.</summary>
    public byte Sign { get; init; }

    /// <summary>What the map and the ark call each, in the order of the marks; without a name it is on no map.</summary>
    public Caption[] Names { get; init; } = [];
}

/// <summary>A kind of fighters whom the holders can hire, to call them in a siege.</summary>
/// <param name="Most">How many the holders can have.</param>
/// <param name="Power">The power of its blows, in percent.</param>
sealed record Mercenary(ushort Creature, string Name, long Price, int Most, int Power)
{
    public static readonly Mercenary[] All =
    [
        new(50, "Harpooner", Price: 2000, Most: 8, Power: 120),
        new(51, "Halberdier", Price: 5000, Most: 4, Power: 250),
    ];

    public static Mercenary? Find(uint id) => Array.Find(All, kind => kind.Creature == id);

    /// <summary>The number of the creature is also the kind's id.</summary>
    public OutPacket Write(OutPacket packet) => packet.AddUInt32(Creature).AddUInt16(Creature).AddString(Name);
}
