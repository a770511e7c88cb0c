using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>A large message that fades in and out over the world: a headline, an ornament and a line of text.</summary>
abstract class SceneMessage : Composite
{
    const double FADE = 0.5;

    Column _words = null!;
    Label _headline = null!, _line = null!;
    Routine? _sequence;

    protected override Element Layout() => _words = new Column
    {
        MaxWidth = 960,
        BlocksPointer = false,
        AlignChildren = Align.Centre,
        Children =
        [
            _headline = new Label { Look = Look.StageName.OnScene, Lines = 1 },
            new Divider { HasLozenge = true, Width = 360 },
            _line = new Label { Look = Look.Field.OnScene, Lines = 1 },
        ],
    };

    protected override void OnCreate() => Alpha = 0;

    /// <summary>Hides the text while a window covers any part of it, because half a line cannot be read.</summary>
    protected override void OnLateUpdate() => _words.Alpha = UIWindow.IsAreaCovered(ScreenBox) ? 0 : 1;

    /// <summary>Fades the message in, and out again after some seconds. A message that is already visible disappears at once.</summary>
    protected void Appear(Caption headline, Caption line, double seconds)
    {
        foreach (var sign in Node.Parent!.All<SceneMessage>()) sign.Vanish();
        _headline.Caption = headline;
        _line.Caption = line;
        // An empty line would still reserve space, and players' names would avoid it.
        _line.Visible = !line.IsEmpty;
        _sequence = Run(Sequence(seconds));
    }

    protected void Vanish()
    {
        _sequence?.Stop();
        // Stops a running fade.
        this.FadeTo(0, 0);
        // FadeTo has no effect on a hidden element.
        Alpha = 0;
    }

    protected void FadeAway()
    {
        _sequence?.Stop();
        this.FadeTo(0, FADE);
    }

    IEnumerator<Wait> Sequence(double seconds)
    {
        yield return Wait.End(this.FadeTo(1, FADE));
        yield return Wait.Seconds(seconds);
        yield return Wait.End(this.FadeTo(0, FADE));
    }
}
