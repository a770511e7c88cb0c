namespace Talveria.Client.Ui;

/// <summary>A short text that comes from above, stays a while and goes by itself.</summary>
public sealed class UIPopUpNotification(Action<UIPopUpNotification> whenGone) : Panel
{
    NotificationPlate _plate = null!;
    double _staysUntil;

    public double TimeBeforeFade { get; init; } = 5;
    public double FadeDuration { get; init; } = 0.15;

    protected override Element Layout() => _plate = new NotificationPlate(Icon.Info) { OwnLayer = true, BlocksPointer = false };

    /// <summary>The text that shows just now.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Lets the text stay longer. Called when the same text comes again, which would otherwise stand there twice.</summary>
    public void Renew() => _staysUntil = Game.Clock.Now + TimeBeforeFade;

    public void SetData(PopUpData data)
    {
        Text = data.Content.ToString();
        _plate.Text = Text;
        // The newest notice stands on top.
        Node.SiblingIndex = 0;
        Run(ComeAndGo());
    }

    IEnumerator<Wait> ComeAndGo()
    {
        yield return Wait.End(_plate.Open(0.2, 0, -24));
        Renew();
        while (Game.Clock.Now < _staysUntil) yield return Wait.Seconds(_staysUntil - Game.Clock.Now);
        Text = "";
        yield return Wait.End(_plate.Close(FadeDuration, 0, -24));
        whenGone(this);
    }
}
