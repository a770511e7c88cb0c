using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>
/// Anybody's skill tree, a section at a time, with its free points. It only shows: a click opens the slot's description,
/// unless <see cref="Picked"/> says what it does instead. The nodes are made when the tree comes into view.
/// </summary>
public abstract class TreeView : Column
{
    readonly Label _pointsText = new() { Name = nameof(_pointsText), Look = Look.Quiet, Lines = 1 };
    readonly List<UISkillTreeSlot> _slots = [];
    readonly Pager _page;
    readonly Stack _ground;
    readonly Foot _foot;
    bool _isStale;

    protected TreeView(Vector2 pitch, Vector2 size)
    {
        Gap = Theme.Gap;
        Grow = 1;
        Links = new(pitch) { Size = (size.X, size.Y) };
        _page = new Pager { Name = nameof(_page), Changed = _ => Rebuild() };
        _ground = Add(new Stack { Grow = 1, Children = [Links] });
        _foot = Add(new Foot(new Glyph(Icon.Lozenge, 12) { Color = Theme.Amber }, _pointsText, new Spacer(), _page, new Spacer()));
        Points = 0;
    }

    /// <summary>Whether a slot is shown in colour; by default, whether it has a level.</summary>
    public Func<ITreeSlot, bool> IsOpen { get; set; } = static slot => slot.Level > 0;

    public Action<ITreeSlot>? Picked { get; set; }

    public int Points { set => _pointsText.Caption = T(764, "Free points  {0}", $"<size=140%><b>{value}</b></size>".SetColor(Theme.Amber)); }

    protected TreeLinks Links { get; }
    protected int Section => _page.Page - 1;
    protected bool IsLastSection => _page.Page == _page.Pages;

    public void AddButtons(params ReadOnlySpan<Button> buttons)
    {
        foreach (var button in buttons) _foot.Add(button);
    }

    /// <summary>Lays an element over the nodes.</summary>
    public void AddOverlay(Element overlay) => _ground.Add(overlay);

    /// <summary>Shows which slots are open now, after a level or a condition has changed.</summary>
    public void Refresh()
    {
        if (!IsOn || _isStale) return;
        foreach (var slot in _slots) slot.SetEnabled(IsOpen(slot.Data));
        UpdateLinks();
    }

    /// <summary>Begins another tree at its first section. Before the tree has come it has no sections, and the pager stays as it is.</summary>
    protected void Begin(int sections)
    {
        if (sections > 0) _page.SetPages(1, sections);
        Rebuild();
    }

    /// <summary>Puts the nodes of the section at their places.</summary>
    protected abstract void CreateSlots();

    protected abstract void UpdateLinks();

    protected UISkillTreeSlot? Find(ITreeSlot? data) => _slots.Find(slot => ReferenceEquals(slot.Data, data));

    protected void Put(ITreeSlot data, float size, Color kind, float across, float down) =>
        _slots.Add(Links.Put(new UISkillTreeSlot(data, size, kind, () => Pick(data)), across, down));

    protected override void OnEnable()
    {
        if (_isStale) Rebuild();
        else Refresh();
    }

    void Pick(ITreeSlot data)
    {
        if (Picked is not null) Picked(data);
        // A choice has no skill to describe.
        else if (data.SkillId != 0) Channels.SelectSkill.Invoke(new(this, data));
    }

    void Rebuild()
    {
        _isStale = !IsOn;
        if (_isStale) return;
        Links.Clear();
        _slots.Clear();
        CreateSlots();
        Refresh();
    }
}

/// <summary>A master tree. Its rows are the columns on the screen.</summary>
public sealed class MasterTreeView() : TreeView(new(ACROSS, DOWN), new(8 * ACROSS + NODE, 3 * DOWN + NODE))
{
    /// <summary>The size of a node, and the way to the next one across and down.</summary>
    const float NODE = 60, ACROSS = 78, DOWN = 102;

    /// <summary>From this link flag on, a slot has no lines to the slots that require it.</summary>
    const byte FIRST_WITHOUT_LINES = 16;

    IReadOnlyList<SkillTreeData> _data = [];

    public void Show(IReadOnlyList<SkillTreeData> slots, int sections)
    {
        _data = slots;
        Begin(sections);
    }

    // Positions count on from section to section. A slot shows only if its position lies in its own section.
    IEnumerable<SkillTreeData> OnPage =>
        _data.Where(slot => slot.Section == Section && slot.Position > 0 && (slot.Position - 1) / SkillDefine.SKILL_TREE_COUNT_PER_SECTION == Section);

    protected override void CreateSlots()
    {
        foreach (var slot in OnPage.DistinctBy(static slot => slot.Position)) Put(slot, NODE, Theme.LineHigh, slot.Row, slot.Column);
    }

    protected override void UpdateLinks()
    {
        // A required id of 0 means none.
        foreach (var slot in OnPage.Where(static slot => slot.LinkFlag < FIRST_WITHOUT_LINES && slot.SkillId != 0))
        {
            if (Find(slot) is not { } from) continue;
            foreach (var next in OnPage.Where(next => next.RequiredId1 == slot.SkillId || next.RequiredId2 == slot.SkillId))
                if (Find(next) is { } to) Links.Link(from, to, slot.IsComplete);
        }
    }
}

/// <summary>A majestic tree. On its last section the side slots take the place of the two lowest lanes.</summary>
public sealed class MajesticTreeView() : TreeView(new(ACROSS, DOWN), new(9 * ACROSS + NODE, 6 * DOWN + NODE))
{
    /// <summary>The size of a node, and the way to the next one across and down.</summary>
    const float NODE = 48, ACROSS = 72, DOWN = 63;

    /// <summary>The upper of the two lanes that side slots take.</summary>
    const int FIRST_LANE = 5;

    /// <summary>The group of the slots from which paths part.</summary>
    const byte FORKING = 3;

    MajesticTree _tree = new([], [], 0);

    public void Show(MajesticTree tree)
    {
        _tree = tree;
        Begin(tree.MaxSections);
    }

    IEnumerable<SkillTreeMajesticData> OnPage =>
        _tree.Slots.Where(slot => slot.Section == Section && slot.Column < (IsLastSection ? FIRST_LANE : SkillDefine.SKILL_TREE_MAJESTIC_COLUMN));

    protected override void CreateSlots()
    {
        foreach (var slot in OnPage.DistinctBy(static slot => slot.Position)) Put(slot, NODE, KindOf(slot), slot.Row, slot.Column);
        if (!IsLastSection) return;
        // The section of a side slot is its lane, and its position the place in that lane.
        foreach (var slot in _tree.SideSlots.DistinctBy(static slot => (slot.Section, slot.Position)))
            if (slot is { Section: < SkillDefine.SKILL_TREE_MAJESTIC_STAT_COLUMN, Position: < SkillDefine.SKILL_TREE_MAJESTIC_STAT_ROW })
                Put(slot, NODE, slot.Section == 0 ? Theme.Gold : Theme.Socket, 3 + 2 * slot.Position, FIRST_LANE + slot.Section);
        Links.Put(new Label(T("Might")) { Look = Look.Name }, 0.15f, FIRST_LANE + 0.15f);
        Links.Put(new Label(T("Endurance")) { Look = Look.Name }, 0.15f, FIRST_LANE + 1.15f);
    }

    /// <summary>The colour of a slot's frame: gold for the ranks 1 and 2, and for the higher ranks that of their group.</summary>
    static Color KindOf(SkillTreeMajesticData slot) => slot.Rank is 1 or 2 ? Theme.Gold : slot.UIGroup switch
    {
        1 => Theme.Teal,
        2 => Theme.AmberLow,
        FORKING => Theme.Threat,
        _ => Theme.Socket,
    };

    protected override void UpdateLinks()
    {
        // A choice that has been made disappears, and so do its links.
        Links.ClearLinks();
        foreach (var slot in OnPage)
        {
            if (Find(slot) is not { } from) continue;
            from.Visible = !slot.IsChoiceMade;
            if (!from.Visible) continue;
            foreach (var link in slot.LinkData)
                if (link is { Line: true, Data: { IsChoiceMade: false } next } && CanJoin(slot, next) && Find(next) is { } to)
                    Links.Link(from, to, slot.IsComplete);
        }
    }

    /// <summary>Lines run along rows and columns. Only from a fork do they also run to the next slots aslant.</summary>
    static bool CanJoin(SkillTreeMajesticData from, SkillTreeMajesticData to)
    {
        var columns = Math.Abs(from.Column - to.Column);
        var rows = Math.Abs(from.Row - to.Row);
        if (columns == 0 || rows == 0) return true;
        return columns == 1 && rows == 1 && from.UIGroup == FORKING;
    }

    /// <summary>Sets the two lowest lanes apart, in every section.</summary>
    protected override void Draw(Painter painter)
    {
        var top = Links.Box.Top + FIRST_LANE * DOWN - (DOWN - NODE) / 2;
        painter.Fill(Links.Box with { Top = top, Bottom = Links.Box.Bottom + 3 }, Theme.Well.Fade(.72f), Theme.Corner);
    }
}
