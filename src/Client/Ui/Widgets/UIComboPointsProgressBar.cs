namespace Talveria.Client.Ui;

/// <summary>A bar of ten segments, each of which fills in ten steps. Only the gallery shows it.</summary>
public sealed class UIComboPointsProgressBar : Bar
{
    public UIComboPointsProgressBar(BarFill fill) : base(fill, 9) => Notches = 10;

    // Only the last step is rounded up. As floats, 0.53 * 100 is slightly less than 53, so it is rounded first.
    public void SetFillAmount(float amount) => Value = amount > 0.99f ? 1 : MathF.Floor(MathF.Round(amount * 100, 3)) / 100;

    [Gallery]
    static UIComboPointsProgressBar Sample()
    {
        var bar = new UIComboPointsProgressBar(BarFill.Shield) { Width = 438 };
        bar.SetFillAmount(0.37f);
        return bar;
    }
}
