/*
 * Shows a text at full opacity, waits, fades out and then passes itself to the callback, since it
 * does not remove itself.
 */
using Talveria.Client.Foundation;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>A short text that fades by itself.</summary>
public sealed class UIPopUpNotification(Action<UIPopUpNotification> gone) : Panel
{
    Label _text = null!;

    public double TimeBeforeFade { get; init; } = 2;
    public double FadeDuration { get; init; } = 1.5;

    protected override Element Layout() => new Plate
    {
        Padding = (Theme.Part, Theme.Wide), Fill = Theme.Glass, Border = Theme.LineHigh.Fade(.35f), BlocksPointer = false,
        Children = [_text = new Label { TextAlign = Align.Centre }],
    };

    public void SetData(PopUpData data)
    {
        _text.Text = data.Content.GetText();
        Run(Fade());
    }

    /// <summary>
    /// With the default times, the callback runs about 3.5 seconds after SetData: 2 of waiting and
    /// 1.5 of fading.
    /// </summary>
    IEnumerator<Wait> Fade()
    {
        Alpha = 1;
        yield return Wait.Seconds(TimeBeforeFade);
        yield return Wait.End(this.FadeTo(0, FadeDuration));
        gone(this);
    }
}
