using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A list row for a skill, with its rank. A skill that is not learned yet is dimmed and has a lock icon.</summary>
public sealed class UISkillSlot : ListEntry, IRow<Skill>, IPointerClick
{
    readonly UISpellSlot _slot;

    /// <summary>A learned skill has one pip, and each upgrade adds another.</summary>
    readonly Pips _ranks = new(max: SkillRank.HIGHEST + 1);

    readonly Glyph _lock = new(Icon.Lock, 15);
    readonly Action<Skill>? _bindRequested;

    /// <param name="bindRequested">Called for a right click on a learned skill. If given, such a skill can also be dragged.</param>
    public UISkillSlot(Action<Skill> chosen, Action<Skill>? bindRequested = null)
        : this(new UISpellSlot(48) { SlotGroup = UISpellSlot_Group.List, IsStatic = true })
    {
        Clicked = () => chosen(Skill);
        _bindRequested = bindRequested;
    }

    UISkillSlot(UISpellSlot slot) : base(slot) => (_slot, Right) = (slot, [_ranks, _lock]);

    Skill Skill => _slot.GetSkill()!;

    static bool HasRanks => !FeatureManager.IsFeatureDisabled(FeatureId.SkillUpgrade);

    /// <summary>The text below a skill's name.</summary>
    internal static Caption StateOf(Skill skill)
    {
        if (skill.IsLearned) return HasRanks ? SkillRank.NameOf(skill) : default;
        var isReadyToLearn = SkillManager.IsRequiredStat(skill, basic: true) == SkillRequirement.OK;
        return isReadyToLearn ? T("The class trainer teaches it") : T("Not learned yet");
    }

    public void Show(Skill skill)
    {
        var rank = skill.GetChainedValue(SkillChainedId.LEVEL);
        _slot.Assign(skill.GetCopy());
        _slot.IsGrey = !skill.IsLearned;
        _slot.IsDragAndDropEnabled = skill.IsLearned && _bindRequested is not null;
        Title.Text = skill.Name;
        Title.Color = skill.IsLearned ? Theme.Bone : ItemColorType.GetColor(ItemColorType.DISABLED);
        Line = StateOf(skill);
        LineColor = rank > 0 ? Theme.NearestColor(SkillRank.GetColor(rank)) : Theme.Ash;
        _ranks.Value = rank + 1;
        _lock.Visible = !skill.IsLearned;
        IsDim = !skill.IsLearned;
        _ranks.Visible = skill.IsLearned && HasRanks && (rank > 0 || skill.HasChainedId(SkillChainedId.UPGRADE_AVAILABLE));
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left) Click();
        else if (e.Button == MouseButton.Right && Skill.IsLearned) _bindRequested?.Invoke(Skill);
    }
}

/// <summary>A row of the class trainer. Skills that the character cannot learn yet are grey.</summary>
sealed class UISkillLearnItem : ListEntry, IRow<UIClassTrainer.SkillData>
{
    readonly UISpellSlot _slot;
    readonly UICurrency _price = new();

    public UISkillLearnItem() : this(new UISpellSlot(48) { BlocksPointer = false }) { }

    UISkillLearnItem(UISpellSlot slot) : base(slot) => (_slot, Right) = (slot, [_price]);

    public void Show(UIClassTrainer.SkillData data)
    {
        var skill = SkillManager.GetSkill(data.Id)?.GetCopy() ?? new(data.Id);
        _slot.Assign(skill);
        Title.Text = skill.Name;
        _slot.IsGrey = !data.Available;
        IsDim = !data.Available;
        Line = skill.GetChainedValue(SkillChainedId.REQUIRED_LEVEL) is > 0 and var level ? T(425, "From level {0}", level) : default;
        data.ShowPrice(_price);
    }
}

/// <summary>A type of rune, with its amount in the inventory.</summary>
sealed class UISkillRune(Item item) : Composite
{
    readonly UICurrency _amount = new() { HasEffect = false };

    public Item Item { get; set; } = item;

    protected override Element Layout() => _amount;

    public void ShowAmount()
    {
        _amount.SetCurrency(Item);
        _amount.SetValue(InventoryManager.Instance.GetItemAmount(Item));
        if (_amount.Value == 0) _amount.Color = Theme.Smoke;
    }
}
