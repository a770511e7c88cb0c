using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A node of either tree: its skill, its level in the corner, and grey while it is closed.</summary>
public sealed class UISkillTreeSlot : Slot, IPointerClick
{
    static readonly string[] s_ranks = ["", "I", "II", "III", "IV", "V"];

    readonly Action _picked;
    readonly Color _kind;

    /// <param name="kind">The colour of the frame while the slot is open.</param>
    public UISkillTreeSlot(ITreeSlot data, float size, Color kind, Action picked) : base(size)
    {
        Data = data;
        _kind = kind;
        _picked = picked;
        IsSkill = true;
        Name = IsChoice ? $"Choice{data.Position}" : $"{data.SkillId}";
        Node.Add(new Explanation(this));
        if (data.Icon != 0) Art.SetSkillIcon(data.Icon);
    }

    public ITreeSlot Data { get; }

    /// <summary>The slot has no skill of its own: the player chooses one of the paths that lead on from it.</summary>
    bool IsChoice => Data.SkillId == 0;

    public void SetEnabled(bool isOpen)
    {
        IsGrey = !isOpen;
        Edge = isOpen ? _kind : default;
        MarkColor = isOpen ? Theme.LevelText : Theme.Disabled;
        Count = IsChoice || !isOpen && Data.Level == 0 ? "" : $"{Data.Level}";
        CountColor = Data.IsComplete ? Theme.Amber : Theme.Bone;
        Mark = Data.SkillRank < s_ranks.Length ? s_ranks[Data.SkillRank] : "";
        Stamp = StampOf(isOpen);
    }

    Icon StampOf(bool isOpen)
    {
        if (IsChoice) return Icon.Branches;
        return !isOpen && Data is SkillTreeMajesticSideData ? Icon.Lock : Icon.None;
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
