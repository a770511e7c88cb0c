using SkiaSharp;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>A slot for a tovra. Marks show whether it is ready to evolve, and whether it has a bonus.</summary>
public sealed class UITovraSlot : UIItemSlot
{
    bool _isReadyToEvolve, _hasBonus;

    public UITovraSlot(float size = 60) : base(size) => OnAssign = OnUnassign = _ => UpdateData();

    /// <summary>A locked slot is semi-transparent and disabled.</summary>
    public void SetLocked(bool locked)
    {
        Interactable = !locked;
        Alpha = locked ? .5f : 1;
        OverlayIcon = locked ? Icon.Lock : Icon.None;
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
            painter.DrawIcon(Icon.ArrowUp, corner, Theme.Amber);
            corner.Offset(0, 15);
        }
        if (_hasBonus) painter.DrawIcon(Icon.Sparkles, corner, Theme.Good);
    }
}
