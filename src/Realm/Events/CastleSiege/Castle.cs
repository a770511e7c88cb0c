using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>The saved state of the castle on Crown Atoll: its owner, its structures, and the property of each guild.</summary>
sealed class Castle
{
    /// <summary>A guild's registration for the siege and its property in the castle, which is kept while another guild holds the castle.</summary>
    public sealed class Stake
    {
        public bool IsRegistered { get; set; }

        /// <summary>The pennants that the guild has handed in.</summary>
        public int Signs { get; set; }
        public Dictionary<ushort, long> Vault { get; set; } = [];
        public Dictionary<ushort, int> Mercenaries { get; set; } = [];

        /// <summary>The upgrades that the guild gets back with the castle: levels by structure name and <see cref="Improvement.Id"/>.</summary>
        public Dictionary<string, Dictionary<byte, byte>> Built { get; set; } = [];

        /// <summary>Adds fees and tributes to the vault. Anything above its capacity is lost.</summary>
        public void Collect(ushort item, long amount) => Vault[item] = Math.Min(Vault.GetValueOrDefault(item) + amount, ArkAnswers.Capacity(item));
    }

    /// <summary>A structure of the castle: a gate, statue or tower.</summary>
    public sealed class Work
    {
        /// <summary>The remaining health, in percent.</summary>
        public byte Health { get; set; } = 100;

        /// <summary>The upgrade levels, by <see cref="Improvement.Id"/>.</summary>
        public Dictionary<byte, byte> Levels { get; set; } = [];

        public byte LevelOf(Improvement improvement) => Levels.GetValueOrDefault(improvement.Id);
        public int EffectOf(Improvement improvement) => LevelOf(improvement) * improvement.Step;
    }

    /// <summary>The terms on which guests can enter the Land of Trials.</summary>
    public sealed record Terms(bool IsOpen = true, ushort Currency = Purse.COINS, long Price = 5000, uint Seconds = 600);

    public uint OwnerId { get; set; }
    public Terms Trials { get; set; } = new();
    public Dictionary<uint, Stake> Stakes { get; set; } = [];
    public Dictionary<string, Work> Works { get; set; } = [];

    public Stake StakeOf(Guild guild) => Stakes.TryGetValue(guild.Id, out var stake) ? stake : Stakes[guild.Id] = new();

    /// <param name="number">The index among the marks of this kind.</param>
    public Work StructureOf(StructureKind kind, int number) => StructureOf(kind.Mark + number);

    public Work StructureOf(string name) => Works.TryGetValue(name, out var work) ? work : Works[name] = new();
}

/// <summary>An upgrade for structures, with several levels.</summary>
/// <param name="Id">Also the id of the icon.</param>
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

/// <summary>A kind of structure in the castle.</summary>
/// <param name="HitsToDestroy">The normal attacks that a newcomer needs to break one. Strong players need up to twice as many.</param>
/// <param name="Price">The coins for rebuilding one.</param>
sealed record StructureKind(string Mark, ushort Creature, int HitsToDestroy, long Price, Improvement[] Improvements)
{
    public static readonly StructureKind Gate = new("Gate", Creature: 44, HitsToDestroy: 14, Price: 8000, [Improvement.Armour, Improvement.Mending])
    {
        MapIcon = MiniMapData.GATE,
        Names =
        [
            T("South gate, outer ring"), T("North gate, outer ring"), T("West gate, middle ring"), T("East gate, middle ring"),
            T("South gate, inner ring"), T("North gate, inner ring"),
        ],
    };

    public static readonly StructureKind Statue = new("Statue", Creature: 45, HitsToDestroy: 9, Price: 6000, [Improvement.Armour, Improvement.Mending])
    {
        MapIcon = MiniMapData.STATUE, Names = [T("Statue"), T("Statue"), T("Statue")],
    };

    public static readonly StructureKind Tower = new("Tower", Creature: 46, HitsToDestroy: 12, Price: 10_000, [Improvement.Force, Improvement.Reach]);

    public static readonly StructureKind[] All = [Gate, Statue, Tower];

    /// <summary>The icon on the world map.</summary>
    public byte MapIcon { get; init; }

    /// <summary>The display names, in the order of the marks. Structures without a name are not on the map.</summary>
    public Caption[] Names { get; init; } = [];
}

/// <summary>A kind of fighter that the holders can hire, and call during a siege.</summary>
/// <param name="MaxCount">The most that the holders can have.</param>
/// <param name="Power">The damage of its attacks, in percent.</param>
sealed record Mercenary(ushort Creature, string Name, long Price, int MaxCount, int Power)
{
    public static readonly Mercenary[] All =
    [
        new(50, "Harpooner", Price: 2000, MaxCount: 8, Power: 120),
        new(51, "Halberdier", Price: 5000, MaxCount: 4, Power: 250),
    ];

    public static Mercenary? Find(uint id) => Array.Find(All, kind => kind.Creature == id);

    /// <summary>The creature id is also the id of the kind.</summary>
    public OutPacket Write(OutPacket packet) => packet.AddUInt32(Creature).AddUInt16(Creature).AddString(Name);
}
