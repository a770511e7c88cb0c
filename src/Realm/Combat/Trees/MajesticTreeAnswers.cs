using Talveria.Client.World;
using static Talveria.Realm.Bonuses;

namespace Talveria.Realm;

/// <summary>The levels of a character's majestic tree by skill, and the stat points from its side skills.</summary>
public sealed class MajesticLevels
{
    public Dictionary<ushort, byte> Levels { get; set; } = [];
    public int[] Stats { get; set; } = new int[CharacterStats.Max];
}

/// <summary>The majestic tree. A skill opens when all that lead to it are complete. A side skill opens in steps, with the points in branches.</summary>
sealed class MajesticTreeAnswers : Answers
{
    /// <summary>The type of a request for a branch; others are for a side skill.</summary>
    const byte SKILL_SLOT = 0;

    /// <summary>The group of the branches whose points open side skills.</summary>
    const byte COUNTED = 0;

    /// <summary>The fewest points that can be spent at once.</summary>
    const int MIN_POINTS = 1;

    /// <summary>The steps in which a side skill opens, and the levels of each.</summary>
    const byte SIDE_STEPS = 4, LEVELS_PER_STEP = 5;

    /// <summary>Stat points for each level of a side skill without a bonus, as its formula says.</summary>
    const int STATS_PER_LEVEL = 5;

    sealed record Branch(byte Section, byte Position, byte Group, byte Rank, ushort Skill, StatBonus Bonus, ushort Formula, byte[] Leads, ushort Master = 0);

    sealed record Side(byte Column, byte Row, ushort Skill, StatBonus Bonus, ushort Formula)
    {
        /// <summary>The points that branches need before a step opens.</summary>
        public int Condition(int step) => COMPLETE * (Row + 2 * step + 1);
    }

    static readonly List<Branch> s_branches = Catalogue.Read<Branch>("MajesticTree");
    static readonly List<Side> s_sides = Catalogue.Read<Side>("MajesticSides");

    public MajesticTreeAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(Send, HookOrder.Skills);
        On(PacketCode.MAJESTIC_SKILL_TREE_ADD, Add);
        On(PacketCode.MAJESTIC_SKILL_TREE_RESET, static (player, _) =>
        {
            if (TryReset(player, PacketCode.MAJESTIC_SKILL_TREE_RESET, LevelsOf(player))) Clear(player);
        });
        OnDeed(static (player, deed) => { if (deed.Kind == Deed.CLASS) Clear(player); });
        Command("majestic", T("level skills: raises skills of the majestic tree, such as 1200"), static (player, words) =>
        {
            var level = words.Number<byte>(0, 0, MAX_LEVEL);
            var skills = new List<ushort>();
            // Reads at least one skill, so that a missing one is reported.
            for (var place = 1; place < Math.Max(2, words.Length); place++) skills.Add(words.Number<ushort>(place, 1, ushort.MaxValue));
            if (!skills.TrueForAll(static skill => s_branches.Exists(branch => branch.Skill == skill)))
                throw new CommandFault(T("The majestic tree has no such skill."));
            foreach (var skill in skills) LevelsOf(player)[skill] = level;
            Send(player);
            CharacterSheet.SendAll(player);
        });
    }

    public static IEnumerable<(ushort, (StatBonus, ushort))> BonusesBySkill => s_branches.Where(static branch => branch.Skill != 0)
        .Select(static branch => (branch.Skill, (branch.Bonus, branch.Formula))).Concat(s_sides.Select(static side => (side.Skill, (side.Bonus, side.Formula))));

    public static void SendPoints(Session player) =>
        Bonuses.SendPoints(player, PacketCode.MAJESTIC_SKILL_TREE_DATA, LevelsOf(player), CharacterClass.ChangeUp.MAJESTIC);

    /// <summary>Writes the branches and the side skills, each after their count, and the number of sections.</summary>
    /// <param name="isPreview">The slots are only shown, and can't be raised.</param>
    public static void Write(OutPacket packet, Dictionary<ushort, byte> levels, bool isPreview)
    {
        const bool HAS_ARROW = true;

        packet.AddInt32(s_branches.Count);
        foreach (var branch in s_branches)
        {
            packet.AddUInt8(branch.Section).AddUInt8(branch.Position).AddUInt8(branch.Group).AddUInt16(branch.Skill);
            packet.AddUInt8(branch.Rank).AddUInt16(branch.Formula).AddUInt8((byte)branch.Leads.Length);
            foreach (var position in branch.Leads) packet.AddInt32(position).AddBool(HAS_ARROW);
            packet.AddInt32(MIN_POINTS).AddInt32(MAX_LEVEL).AddInt32(COMPLETE);
            // How many skills of the master tree must be complete first, and which.
            packet.AddUInt8(branch.Master == 0 ? (byte)0 : (byte)1);
            if (branch.Master != 0) packet.AddUInt16(branch.Master).AddInt32(COMPLETE);
            // No required skills of this tree, because the leads define them, and no improved class skill.
            packet.AddUInt8(0).AddUInt16(0).AddUInt8(branch.Skill == 0 ? (byte)0 : branch.Rank);
            packet.AddBool(isPreview).AddUInt8(levels.GetValueOrDefault(branch.Skill));
        }
        packet.AddInt32(s_sides.Count);
        foreach (var side in s_sides)
        {
            packet.AddUInt8(side.Column).AddUInt8(side.Row).AddUInt16(side.Skill).AddUInt8(SIDE_STEPS);
            for (var step = 0; step < SIDE_STEPS; step++)
                packet.AddInt32(side.Condition(step)).AddInt32(MIN_POINTS).AddInt32(LEVELS_PER_STEP * (step + 1));
            // One formula for all levels.
            packet.AddUInt8(1).AddInt32(0).AddInt32(MAX_LEVEL).AddUInt16(side.Formula);
            // A side skill improves no class skill.
            packet.AddUInt16(0).AddBool(isPreview).AddUInt8(levels.GetValueOrDefault(side.Skill));
        }
        packet.AddUInt8((byte)(s_branches.Max(static branch => branch.Section) + 1));
    }

    /// <summary>Spends the points of a generated character, up to the first choice of paths.</summary>
    public static void SpendPoints(Character character)
    {
        var levels = character.GetSaved<MajesticLevels>().Levels;
        foreach (var branch in s_branches.TakeWhile(static branch => branch.Skill != 0))
            if (Points(character, levels) >= COMPLETE && IsOpen(branch, character)) levels[branch.Skill] = COMPLETE;
    }

    static Dictionary<ushort, byte> LevelsOf(Session player) => player.Character.GetSaved<MajesticLevels>().Levels;

    static void Send(Session player)
    {
        player.Send(PacketCode.MAJESTIC_SKILL_TREE_LIST, packet => Write(packet, LevelsOf(player), isPreview: false));
        SendPoints(player);
    }

    static void Clear(Session player)
    {
        LevelsOf(player).Clear();
        Array.Clear(player.Character.GetSaved<MajesticLevels>().Stats);
        Send(player);
        CharacterSheet.SendAll(player);
    }

    static void Add(Session player, InPacket packet)
    {
        var type = packet.GetUInt8();
        var section = packet.GetUInt8();
        var position = packet.GetUInt8();
        var points = packet.GetInt32();
        var character = player.Character;
        var levels = LevelsOf(player);
        var branch = type == SKILL_SLOT ? s_branches.Find(branch => branch.Section == section && branch.Position == position) : null;
        var side = type == SKILL_SLOT ? null : s_sides.Find(side => side.Column == section && side.Row == position);
        var skill = branch?.Skill ?? side?.Skill ?? 0;
        // The sum of forged values could overflow an int.
        var stats = side is { Bonus: StatBonus.None } ? packet.List(CharacterStats.Max, static stat => (long)stat.GetInt32()) : null;
        var level = levels.GetValueOrDefault(skill);
        var result = CheckAdd();
        var answer = OutPacket.Create(PacketCode.MAJESTIC_SKILL_TREE_ADD).AddUInt8(type).AddUInt8(section).AddUInt8(position).AddUInt8(result);
        if (result == DONE)
        {
            levels[skill] = (byte)(level + points);
            answer.AddUInt8(levels[skill]);
        }
        player.Send(answer);
        if (result != DONE) return;
        foreach (var (stat, share) in (stats ?? []).Index()) character.GetSaved<MajesticLevels>().Stats[stat] += (int)share;
        SendPoints(player);
        CharacterSheet.SendAll(player);

        byte CheckAdd()
        {
            if (skill == 0 || character.ClassData.ChangeUp < CharacterClass.ChangeUp.MAJESTIC) return WRONG_CLASS;
            if (points > MAX_LEVEL - level) return AT_HIGHEST_LEVEL;
            if (points < 1 || points > Points(character, levels)) return NO_POINTS;
            if (stats is not null && !IsFairShare(character, stats, points)) return NO_POINTS;
            if (side is null) return IsOpen(branch!, character) ? DONE : TOO_EARLY;
            var lastStep = (level + points - 1) / LEVELS_PER_STEP;
            return PointsFor(side.Column, levels) >= side.Condition(lastStep) ? DONE : TOO_EARLY;
        }
    }

    static bool IsFairShare(Character character, List<long> stats, int points)
    {
        if (stats.Count != CharacterStats.Max || stats.Min() < 0) return false;
        if (stats.Sum() != STATS_PER_LEVEL * points) return false;
        return stats[CharacterStats.Leadership] == 0 || character.ClassData.Id == CharacterClass.DarkLord;
    }

    /// <summary>The points that open the side skills of a column: those in branches of ranks 1 and 2, or of ranks 3 and 4.</summary>
    static int PointsFor(int column, Dictionary<ushort, byte> levels) =>
        s_branches.Where(branch => branch.Group == COUNTED && (branch.Rank - 1) / 2 == column).Sum(branch => levels.GetValueOrDefault(branch.Skill));

    /// <summary>Whether a branch can be raised.</summary>
    static bool IsOpen(Branch branch, Character character)
    {
        var levels = character.GetSaved<MajesticLevels>().Levels;
        if (branch.Master != 0 && character.GetSaved<MasterTree>().Levels.GetValueOrDefault(branch.Master) < COMPLETE) return false;
        var section = s_branches.FindAll(other => other.Section == branch.Section);
        return section.Where(before => before.Leads.Contains(branch.Position)).All(LetsThrough);

        bool LetsThrough(Branch before)
        {
            if (before.Skill != 0) return levels.GetValueOrDefault(before.Skill) >= COMPLETE;
            // A branch without a skill is a choice: when it is open, only one of its paths can be taken.
            if (!IsOpen(before, character)) return false;
            var otherPaths = section.Where(path => path != branch && before.Leads.Contains(path.Position));
            return otherPaths.All(path => levels.GetValueOrDefault(path.Skill) == 0);
        }
    }
}
