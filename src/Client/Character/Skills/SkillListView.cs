using Talveria.Client.Combat;

namespace Talveria.Client.Character;

/// <summary>A paged list of skills, with the selected one on a card. The owner supplies the actions.</summary>
/// <param name="describe">Returns what the card shows of a skill, and for which class.</param>
/// <param name="actions">Buttons and other controls at the bottom of the card.</param>
public sealed class SkillListView(Func<Skill, SkillToolTipData> describe, int skillsPerPage, params Element[] actions) : Composite
{
    IReadOnlyList<Skill> _all = [];

    Rows<Skill> _skills = null!;
    Pager _page = null!;
    SkillCard _card = null!;

    /// <summary>The skill on the card. Its row may be on another page.</summary>
    public Skill? Selected { get; private set; }

    /// <summary>Called when the player clicks a row.</summary>
    public Action? Chosen { get; init; }

    /// <summary>Called when the player right-clicks a learned skill. If this is set, such skills can also be dragged out of the list.</summary>
    public Action<Skill>? BindRequested { get; init; }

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
                    _skills = new(_ => new UISkillSlot(Choose, BindRequested)) { Grow = 1, Empty = new EmptyState(Icon.Book, T("No skills yet")) },
                    _page = new Pager { Changed = _ => ShowPage() },
                ],
            },
            _card = new SkillCard(actions) { Grow = 1 },
        ],
    };

    /// <summary>Shows a new list from its first page, with the first skill selected.</summary>
    public void Show(IReadOnlyList<Skill> skills)
    {
        _page.SetSilently(1);
        Selected = skills.FirstOrDefault();
        Update(skills);
    }

    /// <summary>Refreshes the list, and keeps the page. If the selected skill is gone, the card is cleared.</summary>
    public void Update(IReadOnlyList<Skill> skills)
    {
        _all = skills;
        _page.SetPageData(skills.Count, skillsPerPage, _page.Page);
        ShowPage();
        Select(skills.FirstOrDefault(skill => skill.Id == Selected?.Id));
    }

    /// <summary>Selects a skill without calling <see cref="Chosen"/>.</summary>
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
        foreach (var (index, skill) in _skills.Models.Index()) ((UISkillSlot)_skills.RowAt(index)).Value = skill.Id == Selected?.Id;
    }
}
