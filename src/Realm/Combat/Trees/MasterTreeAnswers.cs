/*
 * Lets players spend points in the master tree, and keeps their clients up to date. The branches
 * come from one catalogue shared by all characters, while each character saves only levels by
 * skill. A request goes through Add to CheckAdd and IsOpen, and only then changes the levels. Free
 * points aren't stored but computed from the character's level and these levels, so clearing the
 * levels gives the points back. Bonuses reads BonusesBySkill to turn levels into bonuses.
 */
using Talveria.Client.Combat;
using Talveria.Client.World;
using static Talveria.Realm.Bonuses;

namespace Talveria.Realm;

/// <summary>The levels of a character's master tree, by skill.</summary>
public sealed class MasterTree
{
    public Dictionary<ushort, byte> Levels { get; set; } = [];
}

/// <summary>The master tree. A row opens when a skill of the previous row is complete.</summary>
sealed class MasterTreeAnswers : Answers
{
    /// <summary>The fewest points that can be spent at once.</summary>
    const byte MIN_POINTS = 1;

    /// <summary>
    /// After is the skill that must be complete first, or 0 for none.
    /// </summary>
    sealed record Branch(byte Section, byte Row, byte Column, ushort Skill, ushort Formula, ushort After, StatBonus? Bonus = null)
    {
        /// <summary>
        /// Counts from 1 and through all sections: section 0, row 0, column 2 is 3. It is written
        /// as one byte and Add compares it with one, so it must not exceed 255.
        /// </summary>
        public int Position => Section * SkillDefine.SKILL_TREE_COUNT_PER_SECTION + Row * SkillDefine.SKILL_TREE_COLUMN + Column + 1;
    }

    static readonly List<Branch> s_branches = Catalogue.Read<Branch>("MasterTree");

    public MasterTreeAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(Send, HookOrder.Skills);
        On(PacketCode.SKILL_TREE_LIST, static (player, _) => Send(player));
        On(PacketCode.SKILL_TREE_ADD, Add);
        On(PacketCode.SKILL_TREE_RESET, static (player, _) =>
        {
            // TryReset has already sent its result, taken the scroll and cleared the levels, so a
            // refusal needs nothing more.
            if (TryReset(player, PacketCode.SKILL_TREE_RESET, LevelsOf(player))) SendWithSheet(player);
        });
        OnDeed(static (player, deed) =>
        {
            if (deed.Kind != Deed.CLASS) return;
            LevelsOf(player).Clear();
            SendWithSheet(player);
        });
        Command("master", T("skill level: raises a skill of the master tree, such as 301"), static (player, words) =>
        {
            var skill = (ushort)words.Number(0, 1, ushort.MaxValue);
            if (!s_branches.Exists(branch => branch.Skill == skill)) throw new CommandFault(T("The master tree has no such skill."));
            // Sets the level directly, without checking free points or open rows; 0 is allowed
            // too.
            LevelsOf(player)[skill] = words.Number<byte>(1, 0, MAX_LEVEL);
            SendWithSheet(player);
        });
    }

    /// <summary>
    /// A branch without a Bonus uses its skill id as the bonus, so skill 302 gives StatBonus.Life.
    /// Bonuses puts these pairs into one dictionary with those of the majestic tree, so a skill id
    /// that occurs twice would throw.
    /// </summary>
    public static IEnumerable<(ushort, (StatBonus, ushort))> BonusesBySkill =>
        s_branches.Select(static branch => (branch.Skill, (branch.Bonus ?? (StatBonus)branch.Skill, branch.Formula)));

    public static void SendPoints(Session player) => Bonuses.SendPoints(player, PacketCode.SKILL_TREE_DATA, LevelsOf(player), CharacterClass.ChangeUp.MASTER);

    /// <summary>Writes the branches after their count, and the number of sections.</summary>
    /// <param name="isPreview">The slots are only shown, and can't be raised.</param>
    public static void Write(OutPacket packet, Dictionary<ushort, byte> levels, bool isPreview)
    {
        const byte ARROW = 0, NO_ARROW = 255;

        packet.AddInt32(s_branches.Count);
        foreach (var branch in s_branches)
        {
            packet.AddUInt8((byte)branch.Position).AddUInt8(branch.Section).AddUInt8(MIN_POINTS).AddUInt8(MAX_LEVEL);
            packet.AddUInt8(s_branches.Exists(next => next.After == branch.Skill) ? ARROW : NO_ARROW);
            // No branch requires a second skill, improves a class skill, or has a rank.
            packet.AddUInt16(branch.After).AddUInt16(0).AddUInt16(branch.Skill).AddUInt16(0).AddUInt8(0).AddUInt16(branch.Formula);
            packet.AddBool(isPreview).AddUInt8(levels.GetValueOrDefault(branch.Skill));
        }
        // Sections are numbered from 0, so the highest number plus one is their count.
        packet.AddUInt8((byte)(s_branches.Max(static branch => branch.Section) + 1));
    }

    /// <summary>Spends the points of a generated character, row by row.</summary>
    public static void SpendPoints(Character character)
    {
        var levels = character.GetSaved<MasterTree>().Levels;
        // Sorting by row lets a completed row open the next one in the same pass. Points is
        // computed again for each branch: at level 325 with nothing spent, 25 points complete two
        // branches, and the remaining 5 stay free.
        foreach (var branch in s_branches.OrderBy(static branch => (branch.Section, branch.Row)))
            if (Points(character, levels) >= COMPLETE && IsOpen(branch, levels)) levels[branch.Skill] = COMPLETE;
    }

    /// <summary>
    /// Callers change this dictionary in place, so it has to be the saved one and not a copy.
    /// </summary>
    static Dictionary<ushort, byte> LevelsOf(Session player) => player.Character.GetSaved<MasterTree>().Levels;

    static void Send(Session player)
    {
        player.Send(PacketCode.SKILL_TREE_LIST, packet => Write(packet, LevelsOf(player), isPreview: false));
        SendPoints(player);
    }

    /// <summary>
    /// For changes of levels outside Add: bonuses depend on the levels, so the sheet must follow
    /// the tree.
    /// </summary>
    static void SendWithSheet(Session player)
    {
        Send(player);
        CharacterSheet.SendAll(player);
    }

    static void Add(Session player, InPacket packet)
    {
        var section = packet.GetUInt8();
        var position = packet.GetUInt8();
        var points = packet.GetInt32();
        var levels = LevelsOf(player);
        // An unknown slot gives null, which CheckAdd answers with WRONG_CLASS.
        var branch = s_branches.Find(branch => branch.Section == section && branch.Position == position);
        var result = CheckAdd(player.Character, branch, points);
        var answer = OutPacket.Create(PacketCode.SKILL_TREE_ADD).AddUInt8(section).AddUInt8(position).AddUInt8(result);
        if (result == DONE)
        {
            // The cast can't overflow, because CheckAdd limits the sum to MAX_LEVEL.
            var level = (byte)(levels.GetValueOrDefault(branch!.Skill) + points);
            levels[branch.Skill] = level;
            answer.AddUInt8(level);
        }
        player.Send(answer);
        if (result != DONE) return;
        SendPoints(player);
        CharacterSheet.SendAll(player);
    }

    /// <summary>
    /// The first failed check decides the reply, so a closed branch gives TOO_EARLY even if points
    /// are missing too.
    /// </summary>
    static byte CheckAdd(Character character, Branch? branch, int points)
    {
        var levels = character.GetSaved<MasterTree>().Levels;
        if (branch is null || character.ClassData.ChangeUp < CharacterClass.ChangeUp.MASTER) return WRONG_CLASS;
        if (!IsOpen(branch, levels)) return TOO_EARLY;
        // Subtracting avoids the overflow that adding a huge number from the client to the level
        // could cause. At level 18, up to 2 points pass; zero and negative numbers pass too, and
        // are refused below.
        if (points > MAX_LEVEL - levels.GetValueOrDefault(branch.Skill)) return AT_HIGHEST_LEVEL;
        return points >= MIN_POINTS && points <= Points(character, levels) ? DONE : NO_POINTS;
    }

    /// <summary>
    /// Below the first row, a branch needs its After skill, if it has one, and also some complete
    /// skill in the row above it in the same section. Complete means 10 levels, not the maximum of
    /// 20.
    /// </summary>
    static bool IsOpen(Branch branch, Dictionary<ushort, byte> levels)
    {
        if (branch.Row == 0) return true;
        if (branch.After != 0 && levels.GetValueOrDefault(branch.After) < COMPLETE) return false;
        var rowBefore = s_branches.FindAll(before => before.Section == branch.Section && before.Row == branch.Row - 1);
        return rowBefore.Exists(before => levels.GetValueOrDefault(before.Skill) >= COMPLETE);
    }
}
