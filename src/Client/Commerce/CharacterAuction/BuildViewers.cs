/*
 * Shows how a character on sale is built: its stats, skills, master tree and majestic tree. Each
 * viewer gives its packet code to CharacterViewer, draws an empty state in Clear and replaces it
 * in Read. Both need the view that Layout creates. The packets are read field by field, so the
 * order of the reading calls must stay as it is.
 */
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The class, level and stats of a character on sale.</summary>
public sealed class UiCharacterAHStats() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_MAINSTATS)
{
    StatsView _view = null!;

    protected override Element Layout() => _view = new StatsView();

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        _view.ShowCharacter(listed.Name, listed.ClassData, listed.Level);
        // Sets each stat to zero, so that the previous character's values do not remain until the
        // packet arrives.
        Show(0, default, new (int, int)[CharacterStats.Max]);
    }

    protected override void Read(InPacket packet)
    {
        var points = packet.GetInt32();
        var fruits = new StatFruits(
            Added: packet.GetInt32(), AddedMax: packet.GetInt32(), Removed: packet.GetInt32(), RemovedMax: packet.GetInt32());
        // The packet has no count for the stats. Exactly CharacterStats.Max pairs are read, each a
        // value followed by its bonus.
        Show(points, fruits, [.. Enumerable.Range(0, CharacterStats.Max).Select(_ => (packet.GetInt32(), packet.GetInt32()))]);
    }

    void Show(int points, StatFruits fruits, (int Value, int Added)[] stats)
    {
        _view.ShowPoints(points);
        _view.ShowFruits(fruits);
        foreach (var (id, stat) in stats.Index()) _view.ShowStat(id, stat.Value, stat.Added);
        // By design, only the radar's range includes the bonuses.
        var (min, max) = CharacterStats.GetRange([.. stats.Select(static stat => int.CreateSaturating((long)stat.Value + stat.Added))]);
        // A stat of 100 with a bonus of 20 is drawn as 100, while 120 goes into the range. That
        // sum is made in long and capped at the limits of int, so a huge bonus cannot turn it
        // negative.
        _view.Radar.Initialize([.. stats.Select(static stat => stat.Value)], min, max, updateText: true);
    }
}

/// <summary>The skills of a character on sale.</summary>
public sealed class UiCharacterAHSkills() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLS)
{
    const int SKILLS_PER_PAGE = 8;

    SkillListView _list = null!;

    /// <summary>
    /// Listed is read whenever a row is described, so the rows follow the character shown at that
    /// time.
    /// </summary>
    protected override Element Layout() =>
        _list = new(skill => new(skill, Description: true, ClassData: Listed?.ClassData, IsPreview: true), SKILLS_PER_PAGE);

    protected override void Clear(UiCharacterAH.CharacterData listed) => _list.Show([]);

    protected override void Read(InPacket packet)
    {
        var skills = packet.List(packet.GetInt32(), static p => p.GetSkill());
        // The first entry of a repeated skill wins, and the order is by ID: 7, 3, 7 becomes 3, 7.
        _list.Show([.. skills.DistinctBy(static skill => skill.Id).OrderBy(static skill => skill.Id)]);
    }
}

/// <summary>The master tree of a character on sale.</summary>
public sealed class UiCharacterAHSkillTree() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE)
{
    MasterTreeView _view = null!;

    protected override Element Layout() => _view = new();

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        _view.Points = 0;
        _view.Show([], sections: 1);
    }

    protected override void Read(InPacket packet)
    {
        _view.Points = packet.GetInt32();
        // The number of sections follows the list in the packet, so it has to remain the later
        // argument.
        _view.Show(packet.List(packet.GetInt32(), SkillTreeData.Read), packet.GetUInt8());
    }
}

/// <summary>The majestic tree of a character on sale.</summary>
public sealed class UiCharacterAHSkillTree4th() : CharacterViewer(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE4TH)
{
    MajesticTreeView _view = null!;

    protected override Element Layout() => _view = new();

    protected override void Clear(UiCharacterAH.CharacterData listed)
    {
        _view.Points = 0;
        _view.Show(new([], [], MaxSections: 1));
    }

    protected override void Read(InPacket packet)
    {
        // The points precede the tree, so they must be read before MajesticTree.Read continues
        // with the same packet.
        _view.Points = packet.GetInt32();
        _view.Show(MajesticTree.Read(packet));
    }
}
