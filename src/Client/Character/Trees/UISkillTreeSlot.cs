using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A node of either tree, with the icon and level of its skill. Locked slots are grey, and side slots also have a lock.</summary>
public sealed class UISkillTreeSlot : Slot, IPointerClick
{
    static readonly string[] s_ranks = ["", "I", "II", "III", "IV", "V"];

    readonly Action _picked;
    readonly Color _frameColor;

    /// <param name="frameColor">Shown while the slot is open.</param>
    public UISkillTreeSlot(ITreeSlot data, float size, Color frameColor, Action picked) : base(size)
    {
        Data = data;
        _frameColor = frameColor;
        _picked = picked;
        IsSkill = true;
        Name = IsChoice ? $"Choice{data.Position}" : $"{data.SkillId}";
        Node.Add(new SlotToolTip(this));
        if (data.Icon != 0) Art.SetSkillIcon(data.Icon);
    }

    public ITreeSlot Data { get; }

    /// <summary>The slot has no skill: the player chooses one of the slots that it links to.</summary>
    bool IsChoice => Data.SkillId == 0;

    public void SetEnabled(bool isOpen)
    {
        IsGrey = !isOpen;
        Edge = isOpen ? _frameColor : default;
        CornerTextColor = isOpen ? Theme.LevelText : Theme.Disabled;
        Count = IsChoice || !isOpen && Data.Level == 0 ? "" : $"{Data.Level}";
        CountColor = Data.IsComplete ? Theme.Amber : Theme.Bone;
        CornerText = Data.SkillRank < s_ranks.Length ? s_ranks[Data.SkillRank] : "";
        OverlayIcon = OverlayFor(isOpen);
    }

    Icon OverlayFor(bool isOpen)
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

    sealed class SlotToolTip(UISkillTreeSlot slot) : Component, IPointerOver
    {
        void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(slot, () =>
        {
            var lines = slot.Data.Describe();
            return lines.Lines is [var head, ..] ? (head.Text.SetColor(head.Color), "", lines.WithoutHead()) : ("", "", lines);
        });

        void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(slot);
    }
}
