using Talveria.Client.Combat;

namespace Talveria.Client.Character;

/// <summary>The skills of a character in pages, and the chosen one on a card. It only shows them; what can be done is up to its owner.</summary>
/// <param name="describe">Says how much the card tells of a skill, and for whose class.</param>
/// <param name="actions">Buttons and the like at the foot of the card.</param>
public sealed class SkillListView(Func<Skill, SkillToolTipData> describe, int skillsPerPage, params Element[] actions) : Composite
{
    IReadOnlyList<Skill> _all = [];

    Rows<Skill> _skills = null!;
    Pager _page = null!;
    SkillCard _card = null!;

    /// <summary>The skill on the card. Its row may be on another page.</summary>
    public Skill? Selected { get; private set; }

    /// <summary>The player has clicked a row.</summary>
    public Action? Chosen { get; init; }

    /// <summary>The player has right-clicked a learned skill. If this is set, such skills can also be dragged out of the list.</summary>
    public Action<Skill>? Bound { get; init; }

    protected override Element Layout() => new Row
    {
        Gap = Theme.Margin,
        AlignChildren = Align.Stretch,
        Children =
        [
            new Column
            {
                Width = 324,
                Children =
                [
                    _skills = new(_ => new UISkillSlot(Choose, Bound)) { Grow = 1, Empty = new EmptyState(Icon.Book, T("No skills yet")) },
                    _page = new Pager { Changed = _ => ShowPage() },
                ],
            },
            _card = new SkillCard(actions) { Grow = 1 },
        ],
    };

    /// <summary>Shows other skills: the first page, and its first skill on the card.</summary>
    public void Show(IReadOnlyList<Skill> skills)
    {
        _page.SetSilently(1);
        Selected = skills.FirstOrDefault();
        Update(skills);
    }

    /// <summary>Shows the same skills as they are now, and keeps the page. If the chosen skill is gone, the card is empty.</summary>
    public void Update(IReadOnlyList<Skill> skills)
    {
        _all = skills;
        _page.SetPageData(skills.Count, skillsPerPage, _page.Page);
        ShowPage();
        Select(skills.FirstOrDefault(skill => skill.Id == Selected?.Id));
    }

    /// <summary>Puts a skill on the card, and tells nobody.</summary>
    public void Select(Skill? skill)
    {
        Selected = skill;
        _card.Show(skill is null ? default : describe(skill));
        MarkRow();
    }

    void Choose(Skill skill)
    {
        Select(skill);
        Chosen?.Invoke();
    }

    void ShowPage()
    {
        _skills.Fill(_page.Slice(_all));
        MarkRow();
    }

    void MarkRow()
    {
        foreach (var (place, skill) in _skills.Models.Index()) ((UISkillSlot)_skills.RowAt(place)).Value = skill.Id == Selected?.Id;
    }
}
