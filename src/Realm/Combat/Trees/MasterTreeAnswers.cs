using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>The levels of a character's master tree, by skill.</summary>
public sealed class MasterTree
{
    public Dictionary<ushort, byte> Levels { get; set; } = [];
}

/// <summary>Tells the game the master tree, and the points that are left for it.</summary>
sealed class MasterTreeAnswers : Answers
{
    const byte MOST_LEVEL = 20, STEP = 1;

    /// <summary>Each level beyond brings a point.</summary>
    const int MASTER_LEVEL = 300;

    sealed record Branch(byte Section, byte Row, byte Column, ushort Skill, ushort Formula, ushort After);

    static readonly List<Branch> s_branches = Catalogue.Read<Branch>("MasterTree");

    public MasterTreeAnswers(PracticeRealm realm) : base(realm)
    {
        Entered(Send, Turn.Skills);
        Hero(Send, Turn.Skills);
        On(PacketCode.SKILL_TREE_LIST, static (player, _) => Send(player));
        Command("master", "skill level: raises a skill of the master tree, such as 301", static (player, words) =>
        {
            var skill = (ushort)words.Number(0, 1, ushort.MaxValue);
            if (!s_branches.Exists(branch => branch.Skill == skill)) throw new CommandFault("The master tree has no such skill.");
            player.Character.Kept<MasterTree>().Levels[skill] = (byte)words.Number(1, 0, MOST_LEVEL);
            Send(player);
        });
    }

    static void Send(Session player)
    {
        var levels = player.Character.Kept<MasterTree>().Levels;
        player.Send(PacketCode.SKILL_TREE_LIST, packet =>
        {
            packet.AddInt32(s_branches.Count);
            foreach (var branch in s_branches) Write(packet, branch, levels.GetValueOrDefault(branch.Skill));
            packet.AddUInt8((byte)(s_branches.Max(static branch => branch.Section) + 1));
        });
        // The tree asks for no quests.
        var points = Math.Max(0, player.Character.Level - MASTER_LEVEL - levels.Values.Sum(static level => level));
        player.Send(PacketCode.SKILL_TREE_DATA, packet => packet.AddInt32(points).AddBool(false).AddUInt8(0));
    }

    static void Write(OutPacket packet, Branch branch, byte level)
    {
        const byte NO_ARROW = 255;

        var position = branch.Section * SkillDefine.SKILL_TREE_COUNT_PER_SECTION + branch.Row * SkillDefine.SKILL_TREE_COLUMN + branch.Column + 1;
        packet.AddUInt8((byte)position).AddUInt8(branch.Section).AddUInt8(STEP).AddUInt8(MOST_LEVEL).AddUInt8(NO_ARROW).AddUInt16(branch.After).AddUInt16(0);
        packet.AddUInt16(branch.Skill).AddUInt16(0).AddUInt8(0).AddUInt16(branch.Formula).AddBool(false).AddUInt8(level);
    }
}
