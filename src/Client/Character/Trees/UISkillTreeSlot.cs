using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A node of either tree: its skill, its level in the corner, and grey while it is closed.</summary>
public sealed class UISkillTreeSlot : Slot, IPointerClick
{
    static readonly string[] s_ranks = ["", "I", "II", "III", "IV", "V"];

    readonly Action _picked;
    readonly Color _kind;

    /// <param name="kind">Its frame while it is open.</param>
    public UISkillTreeSlot(ITreeSlot data, float size, Color kind, Action picked) : base(size)
    {
        Data = data;
        _kind = kind;
        _picked = picked;
        IsSkill = true;
        Name = data.SkillId == 0 ? $"Choice{data.Position}" : $"{data.SkillId}";
        Node.Add(new Explanation(this));
        if (data.Icon != 0) Art.SetSkillIcon(data.Icon);
    }

    public ITreeSlot Data { get; }

    public void SetEnabled(bool isOpen)
    {
        var isChoice = Data.SkillId == 0;
        IsGrey = !isOpen;
        Edge = isOpen ? _kind : default;
        MarkColor = isOpen ? Theme.LevelText : Theme.Disabled;
        Count = isChoice || !isOpen && Data.Level == 0 ? "" : $"{Data.Level}";
        CountColor = Data.IsComplete ? Theme.Amber : Theme.Bone;
        Mark = Data.SkillRank < s_ranks.Length ? s_ranks[Data.SkillRank] : "";
        Stamp = isChoice ? Icon.Branches : !isOpen && Data is SkillTreeMajesticSideData ? Icon.Lock : Icon.None;
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsUsable) return;
        OnUse.Invoke(this);
        UIToolTipManager.Hide(this);
        _picked();
    }

    sealed class Explanation(UISkillTreeSlot slot) : Component, IPointerOver
    {
        void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(slot, () =>
        {
            var lines = slot.Data.Describe();
            return lines.Lines is [var head, ..] ? (head.Text.SetColor(head.Color), "", lines.WithoutHead()) : ("", "", lines);
        });

        void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(slot);
    }
}
