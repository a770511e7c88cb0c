namespace Talveria.Client.Ui;

/// <summary>A short notice that slides in at the top and disappears by itself.</summary>
public sealed class UIPopUpNotification(Action<UIPopUpNotification> whenGone) : Panel
{
    NotificationPlate _plate = null!;
    double _visibleUntil;

    public double TimeBeforeFade { get; init; } = 5;
    public double FadeDuration { get; init; } = 0.15;

    protected override Element Layout() => _plate = new NotificationPlate(Icon.Info) { OwnLayer = true, BlocksPointer = false };

    /// <summary>The text; empty once the notice begins to disappear.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Restarts the display time. Called instead of showing the same text twice.</summary>
    public void RestartTimer() => _visibleUntil = Game.Clock.Now + TimeBeforeFade;

    public void SetData(PopUpData data)
    {
        Text = data.Content.ToString();
        _plate.Text = Text;
        // The newest notice comes first.
        Node.SiblingIndex = 0;
        Run(Display());
    }

    IEnumerator<Wait> Display()
    {
        yield return Wait.End(_plate.Open(0.2, 0, -24));
        RestartTimer();
        while (Game.Clock.Now < _visibleUntil) yield return Wait.Seconds(_visibleUntil - Game.Clock.Now);
        Text = "";
        yield return Wait.End(_plate.Close(FadeDuration, 0, -24));
        whenGone(this);
    }
}
