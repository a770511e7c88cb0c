using SkiaSharp;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The slot of a tovra. It marks one that is ready to evolve, and one whose bonus still runs.</summary>
public sealed class UITovraSlot : UIItemSlot
{
    bool _isReadyToEvolve, _hasBonus;

    public UITovraSlot(float size = 60) : base(size) => OnAssign = OnUnassign = _ => UpdateData();

    /// <summary>A locked slot is pale, shows a lock, and cannot be used.</summary>
    public void SetLocked(bool locked)
    {
        Interactable = !locked;
        Alpha = locked ? .5f : 1;
        Stamp = locked ? Icon.Lock : Icon.None;
    }

    public void SetReadyToEvolve(bool value) => Change(ref _isReadyToEvolve, value);
    public void SetBonus(bool value) => Change(ref _hasBonus, value);

    public void UpdateData()
    {
        SetReadyToEvolve(GetItem()?.HasChainedId(ItemChainedFlag.TOVRA_EVOLVE) == true);
        SetBonus(GetItem()?.GetRemainTimer(ItemTimer.ID.TOVRA_BONUS) > 0);
    }

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        var corner = SKRect.Create(Box.Right - 18, Box.Top + 3, 15, 15);
        if (_isReadyToEvolve)
        {
            painter.Sign(Icon.ArrowUp, corner, Theme.Amber);
            corner.Offset(0, 15);
        }
        if (_hasBonus) painter.Sign(Icon.Sparkles, corner, Theme.Good);
    }
}
