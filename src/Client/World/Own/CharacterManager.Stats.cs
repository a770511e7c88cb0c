namespace Talveria.Client.World;

/// <summary>A line of the character window, defined by the server.</summary>
/// <param name="ToolTipId">The id of the line's name.</param>
/// <param name="Section">0 basic, 1 detailed, 2 and 3 elemental.</param>
/// <param name="Type">0 shows the first value as a whole number, 1 both as whole numbers, 2 the first with decimals.</param>
/// <param name="Value">The format string for the values.</param>
public sealed record StatData(int ToolTipId, byte Section, byte Id, byte Color, byte Type, byte ValueColor, string Value)
{
    public float Value1 { get; internal set; }
    public float Value2 { get; internal set; }

    public static StatData Read(InPacket p) =>
        new(p.GetInt32(), p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetString());
}

/// <summary>Converts the part of a value above a limit into another value of the same section.</summary>
/// <param name="SubId">The line of the other value.</param>
/// <param name="TransferRate">How much the other value gains per point.</param>
/// <param name="Transfer">The current gain.</param>
public readonly record struct StatTransferData(int Section, int Id, int SubId, float Limit, float TransferRate, float Transfer)
{
    public static StatTransferData Read(InPacket p) =>
        new(p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetFloat(), p.GetFloat(), p.GetFloat());
}

/// <summary>The stat points added and removed by fruits, and their limits.</summary>
public readonly record struct StatFruits(int Added, int AddedMax, int Removed, int RemovedMax);

partial class CharacterManager
{
    static readonly (int Base, int Added)[] s_stats = new (int, int)[CharacterStats.Max];
    static readonly List<StatData> s_statLines = [];
    static readonly List<StatTransferData> s_transfers = [];

    /// <summary>Points that the player can still spend on stats.</summary>
    public static int Points { get; private set; }
    public static StatFruits Fruits { get; private set; }
    public static IReadOnlyList<StatData> StatDataList => s_statLines;

    public static Signal<int> OnUpdatePoints { get; } = new();

    /// <summary>Raised with the index of a stat, its base value and its bonus.</summary>
    public static Signal<int, int, int> OnUpdateStat { get; } = new();

    /// <summary>Raised with true if the player can reset the spent points.</summary>
    public static Signal<bool> ResetButtonStateEvent { get; } = new();
    public static Signal<StatFruits> OnUpdateFruit { get; } = new();
    public static Signal OnUpdateStatList { get; } = new();

    /// <summary>Raised with the section and id of a line whose values have changed.</summary>
    public static Signal<int, int> OnUpdateStatValue { get; } = new();
    public static Signal OnUpdateStatTransferValue { get; } = new();

    public static int GetStat(int index) => (uint)index < (uint)s_stats.Length ? s_stats[index].Base : 0;
    public static int GetAddStat(int index) => (uint)index < (uint)s_stats.Length ? s_stats[index].Added : 0;
    public static int GetTotalStat(int index) => GetStat(index) + GetAddStat(index);

    /// <summary>The lowest and highest total among the stats of the class.</summary>
    public static (int Min, int Max) GetStatRange()
    {
        // Only dark lords have the last stat, leadership.
        var count = ClassData.Id == CharacterClass.DarkLord ? CharacterStats.Max : CharacterStats.Leadership;
        return CharacterStats.GetRange([.. Enumerable.Range(0, count).Select(GetTotalStat)]);
    }

    public static StatData? GetStatData(int section, int id) => s_statLines.Find(line => line.Section == section && line.Id == id);

    public static StatTransferData? GetStatTransferData(int section, int id)
    {
        foreach (var row in s_transfers)
            if (row.Section == section && row.Id == id) return row;
        return null;
    }

    static void HandlePoints(InPacket packet)
    {
        Points = packet.GetInt32();
        OnUpdatePoints.Invoke(Points);
        for (var i = 0; i < s_stats.Length; i++) s_stats[i].Base = packet.GetInt32();
        for (var i = 0; i < s_stats.Length; i++) s_stats[i].Added = packet.GetInt32();
        for (var i = 0; i < s_stats.Length; i++) OnUpdateStat.Invoke(i, s_stats[i].Base, s_stats[i].Added);
        ResetButtonStateEvent.Invoke(packet.GetBool());
        Channels.SkillBindState.Invoke();
    }

    // The lines of the character window

    static void HandleStatsList(InPacket packet)
    {
        s_statLines.Clear();
        s_statLines.AddRange(packet.List(packet.GetUInt8(), StatData.Read));
        OnUpdateStatList.Invoke();
    }

    static void HandleStats(InPacket packet) => ReadValues(packet, section: 0, isPair: true);
    static void HandleDetailedStats(InPacket packet) => ReadValues(packet, section: 1, isPair: false);

    static void HandleElementalStats(InPacket packet)
    {
        // The elemental lines have two sections: one with two values per line, the other with one.
        var isPair = packet.GetUInt8() == 0;
        ReadValues(packet, isPair ? 2 : 3, isPair);
    }

    static void ReadValues(InPacket packet, int section, bool isPair)
    {
        while (!packet.IsEmpty()) UpdateStatData(section, packet.GetUInt8(), packet.GetFloat(), isPair ? packet.GetFloat() : 0);
    }

    public static void UpdateStatData(int section, int id, float value1, float value2)
    {
        if (GetStatData(section, id) is not { } line) return;
        line.Value1 = value1;
        line.Value2 = value2;
        OnUpdateStatValue.Invoke(section, id);
    }

    static void HandleStatTransfer(InPacket packet)
    {
        s_transfers.Clear();
        s_transfers.AddRange(packet.ReadToEnd(StatTransferData.Read));
        OnUpdateStatTransferValue.Invoke();
    }

    // Fruits

    static readonly IndexedTexts
        s_fruitFailed = new(1228, "The fruit had no effect this time.", "The fruit had no effect on this attribute."),
        s_fruitWorked = new(1230, "{0} rises by {1}.", "{0} falls by {1}. The points are free again."),
        s_fruitAtLimit = new(1232, "This attribute cannot rise any further.", "This attribute cannot fall any further."),
        s_fruitNoPoints = new(1235, "You have no points left to add.", "You have no points left to remove.");

    static void HandleFruitData(InPacket packet) =>
        SetFruits(new(Added: packet.GetInt32(), AddedMax: packet.GetInt32(), Removed: packet.GetInt32(), RemovedMax: packet.GetInt32()));

    static void HandleFruitUse(InPacket packet)
    {
        const byte WORKED = 0, FAILED = 1, IN_ARMOR = 2, HAD_ENOUGH = 3, NO_POINTS = 4, AT_LIMIT = 5, LOW_LEVEL = 6;
        switch (packet.GetUInt8())
        {
            case WORKED:
                var direction = packet.GetUInt8();
                var stat = packet.GetUInt8();
                var total = packet.GetInt32();
                var amount = packet.GetInt32();
                SetFruits(direction == 0 ? Fruits with { Added = total } : Fruits with { Removed = total });
                PopUp.Show("", s_fruitWorked[direction].With(CharacterStats.GetStatName(stat), amount));
                break;
            case FAILED: PopUp.Show("", s_fruitFailed[packet.GetUInt8()]); break;
            case IN_ARMOR: PopUp.Show("", T(1226, "Take off your armour before you eat this fruit.")); break;
            case HAD_ENOUGH: PopUp.Show("", T(1227, "You cannot eat another fruit of this kind.")); break;
            case NO_POINTS: PopUp.Show("", s_fruitNoPoints[packet.GetUInt8()]); break;
            case AT_LIMIT: PopUp.Show("", s_fruitAtLimit[packet.GetUInt8()]); break;
            case LOW_LEVEL: PopUp.Show("", T(1234, "You need a higher level to eat this fruit.")); break;
        }
    }

    static void SetFruits(StatFruits fruits)
    {
        Fruits = fruits;
        OnUpdateFruit.Invoke(fruits);
    }

    static void ClearStats()
    {
        Points = 0;
        Fruits = default;
        Array.Clear(s_stats);
        s_statLines.Clear();
        s_transfers.Clear();
    }
}
