using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>
/// Shows one section of any character's skill tree, and the free points. A click opens the slot's description, unless
/// <see cref="Picked"/> is set. The nodes are created when the view becomes visible.
/// </summary>
public abstract class TreeView : Column
{
    readonly Label _pointsText = new() { Name = nameof(_pointsText), Look = Look.Quiet, Lines = 1 };
    readonly List<UISkillTreeSlot> _slots = [];
    readonly Pager _page;
    readonly Stack _ground;
    readonly Footer _foot;
    bool _isStale;

    protected TreeView(Vector2 pitch, Vector2 size)
    {
        Gap = Theme.Gap;
        Grow = 1;
        Nodes = new(pitch) { Size = (size.X, size.Y) };
        _page = new Pager { Name = nameof(_page), Changed = _ => Rebuild() };
        _ground = Add(new Stack { Grow = 1, Children = [Nodes] });
        _foot = Add(new Footer(new Glyph(Icon.Lozenge, 12) { Color = Theme.Amber }, _pointsText, new Spacer(), _page, new Spacer()));
        Points = 0;
    }

    /// <summary>Whether a slot is shown in colour. By default, slots with points are.</summary>
    public Func<ITreeSlot, bool> IsOpen { get; set; } = static slot => slot.Level > 0;

    public Action<ITreeSlot>? Picked { get; set; }

    public int Points { set => _pointsText.Caption = T(764, "Free points  {0}", $"<size=140%><b>{value}</b></size>".SetColor(Theme.Amber)); }

    protected TreeLayout Nodes { get; }
    protected int Section => _page.Page - 1;
    protected bool IsLastSection => _page.Page == _page.Pages;

    public void AddButtons(params ReadOnlySpan<Button> buttons)
    {
        foreach (var button in buttons) _foot.Add(button);
    }

    /// <summary>Puts an element on top of the nodes.</summary>
    public void AddOverlay(Element overlay) => _ground.Add(overlay);

    /// <summary>Updates the open slots and the links after a level or a condition has changed.</summary>
    public void Refresh()
    {
        if (!IsOn || _isStale) return;
        foreach (var slot in _slots) slot.SetEnabled(IsOpen(slot.Data));
        UpdateLinks();
    }

    /// <summary>Shows a new tree from its first section. Before the server has sent a tree there are no sections, and the pager stays unchanged.</summary>
    protected void ResetSections(int sections)
    {
        if (sections > 0) _page.SetPages(1, sections);
        Rebuild();
    }

    /// <summary>Creates the nodes of the current section.</summary>
    protected abstract void CreateSlots();

    protected abstract void UpdateLinks();

    protected UISkillTreeSlot? Find(ITreeSlot? data) => _slots.Find(slot => ReferenceEquals(slot.Data, data));

    protected void Put(ITreeSlot data, float size, Color frameColor, float across, float down) =>
        _slots.Add(Nodes.Put(new UISkillTreeSlot(data, size, frameColor, () => Pick(data)), across, down));

    protected override void OnEnable()
    {
        if (_isStale) Rebuild();
        else Refresh();
    }

    void Pick(ITreeSlot data)
    {
        if (Picked is not null) Picked(data);
        // A choice slot has no skill to describe.
        else if (data.SkillId != 0) Channels.SelectSkill.Invoke(new(this, data));
    }

    void Rebuild()
    {
        _isStale = !IsOn;
        if (_isStale) return;
        Nodes.Clear();
        _slots.Clear();
        CreateSlots();
        Refresh();
    }
}

/// <summary>A master tree. Each row of its data is a column on the screen.</summary>
public sealed class MasterTreeView() : TreeView(new(ACROSS, DOWN), new(8 * ACROSS + NODE, 3 * DOWN + NODE))
{
    /// <summary>The size of a node, and the distances between the centres of neighbours.</summary>
    const float NODE = 60, ACROSS = 78, DOWN = 102;

    /// <summary>Slots with this link flag or a higher one have no lines to the slots that require them.</summary>
    const byte FIRST_WITHOUT_LINES = 16;

    IReadOnlyList<SkillTreeData> _data = [];

    public void Show(IReadOnlyList<SkillTreeData> slots, int sections)
    {
        _data = slots;
        ResetSections(sections);
    }

    // Positions are numbered across all sections. Slots whose position belongs to another section are hidden.
    IEnumerable<SkillTreeData> OnPage =>
        _data.Where(slot => slot.Section == Section && slot.Position > 0 && (slot.Position - 1) / SkillDefine.SKILL_TREE_COUNT_PER_SECTION == Section);

    protected override void CreateSlots()
    {
        foreach (var slot in OnPage.DistinctBy(static slot => slot.Position)) Put(slot, NODE, Theme.LineHigh, slot.Row, slot.Column);
    }

    protected override void UpdateLinks()
    {
        // A required id of 0 means none, so a slot without a skill must not match it.
        foreach (var slot in OnPage.Where(static slot => slot.LinkFlag < FIRST_WITHOUT_LINES && slot.SkillId != 0))
        {
            if (Find(slot) is not { } from) continue;
            foreach (var next in OnPage.Where(next => next.RequiredId1 == slot.SkillId || next.RequiredId2 == slot.SkillId))
                if (Find(next) is { } to) Nodes.Link(from, to, slot.IsComplete);
        }
    }
}

/// <summary>A majestic tree. In its last section, side slots replace the two lowest lanes, which are rows on the screen.</summary>
public sealed class MajesticTreeView() : TreeView(new(ACROSS, DOWN), new(9 * ACROSS + NODE, 6 * DOWN + NODE))
{
    /// <summary>The size of a node, and the distances between the centres of neighbours.</summary>
    const float NODE = 48, ACROSS = 72, DOWN = 63;

    /// <summary>The upper of the two lanes for side slots.</summary>
    const int FIRST_LANE = 5;

    /// <summary>The group of the slots where the tree branches.</summary>
    const byte FORK = 3;

    MajesticTree _tree = new([], [], 0);

    public void Show(MajesticTree tree)
    {
        _tree = tree;
        ResetSections(tree.MaxSections);
    }

    IEnumerable<SkillTreeMajesticData> OnPage =>
        _tree.Slots.Where(slot => slot.Section == Section && slot.Column < (IsLastSection ? FIRST_LANE : SkillDefine.SKILL_TREE_MAJESTIC_COLUMN));

    protected override void CreateSlots()
    {
        foreach (var slot in OnPage.DistinctBy(static slot => slot.Position)) Put(slot, NODE, FrameColorOf(slot), slot.Row, slot.Column);
        if (!IsLastSection) return;
        // The section of a side slot is its lane, and its position the index in that lane. The first columns hold the lane's label.
        foreach (var slot in _tree.SideSlots.DistinctBy(static slot => (slot.Section, slot.Position)))
            if (slot is { Section: < SkillDefine.SKILL_TREE_MAJESTIC_STAT_COLUMN, Position: < SkillDefine.SKILL_TREE_MAJESTIC_STAT_ROW })
                Put(slot, NODE, slot.Section == 0 ? Theme.Gold : Theme.Socket, 3 + 2 * slot.Position, FIRST_LANE + slot.Section);
        Nodes.Put(new Label(T("Might")) { Look = Look.Name }, 0.15f, FIRST_LANE + 0.15f);
        Nodes.Put(new Label(T("Endurance")) { Look = Look.Name }, 0.15f, FIRST_LANE + 1.15f);
    }

    /// <summary>Gold for ranks 1 and 2. Higher ranks have the colour of their group.</summary>
    static Color FrameColorOf(SkillTreeMajesticData slot) => slot.Rank is 1 or 2 ? Theme.Gold : slot.UIGroup switch
    {
        1 => Theme.Teal,
        2 => Theme.AmberLow,
        FORK => Theme.Threat,
        _ => Theme.Socket,
    };

    protected override void UpdateLinks()
    {
        // A choice that has been made disappears, and so do its links.
        Nodes.ClearLinks();
        foreach (var slot in OnPage)
        {
            if (Find(slot) is not { } from) continue;
            from.Visible = !slot.IsChoiceMade;
            if (!from.Visible) continue;
            foreach (var link in slot.LinkData)
                if (link is { Line: true, Data: { IsChoiceMade: false } next } && CanJoin(slot, next) && Find(next) is { } to)
                    Nodes.Link(from, to, slot.IsComplete);
        }
    }

    /// <summary>Lines join slots of the same row or column. Forks are also joined to their diagonal neighbours.</summary>
    static bool CanJoin(SkillTreeMajesticData from, SkillTreeMajesticData to)
    {
        var columns = Math.Abs(from.Column - to.Column);
        var rows = Math.Abs(from.Row - to.Row);
        if (columns == 0 || rows == 0) return true;
        return columns == 1 && rows == 1 && from.UIGroup == FORK;
    }

    /// <summary>Darkens the two lowest lanes, whether they hold side slots or skill slots.</summary>
    protected override void Draw(Painter painter)
    {
        var top = Nodes.Box.Top + FIRST_LANE * DOWN - (DOWN - NODE) / 2;
        painter.Fill(Nodes.Box with { Top = top, Bottom = Nodes.Box.Bottom + 3 }, Theme.Well.Fade(.72f), Theme.Corner);
    }
}
