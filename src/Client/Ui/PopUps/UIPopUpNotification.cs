using Talveria.Client.Foundation;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>A short text that comes from above, stays a while and goes by itself.</summary>
public sealed class UIPopUpNotification(Action<UIPopUpNotification> gone) : Panel
{
    NotificationPlate _plate = null!;

    public double TimeBeforeFade { get; init; } = 5;
    public double FadeDuration { get; init; } = 0.15;

    protected override Element Layout() => _plate = new NotificationPlate(Icon.Info) { OwnLayer = true, BlocksPointer = false };

    public void SetData(PopUpData data)
    {
        _plate.Title = data.Title.GetText();
        _plate.Text = data.Content.GetText();
        Node.SiblingIndex = 0;
        Run(ComeAndGo());
    }

    IEnumerator<Wait> ComeAndGo()
    {
        yield return Wait.End(_plate.Open(0.2, 0, -24));
        yield return Wait.Seconds(TimeBeforeFade);
        yield return Wait.End(_plate.Close(FadeDuration, 0, -24));
        gone(this);
    }
}
