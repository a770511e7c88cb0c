using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>Large words that come up over the world and go again: a headline, the ornament, and a line below it.</summary>
abstract class SceneSign : Composite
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
            new Divider { IsRule = true, Width = 360 },
            _line = new Label { Look = Look.Field.OnScene, Lines = 1 },
        ],
    };

    protected override void OnCreate() => Alpha = 0;

    /// <summary>Hides the words while a window covers them, for half a line that looks out tells nothing.</summary>
    protected override void OnLateUpdate() => _words.Alpha = UIWindow.IsOver(ScreenBox) ? 0 : 1;

    /// <summary>Fades the sign in, from nothing even if it was just there, and out again after some seconds. Any other sign goes at once.</summary>
    protected void Appear(Caption headline, Caption line, double seconds)
    {
        foreach (var sign in Node.Parent!.All<SceneSign>()) sign.Vanish();
        _headline.Caption = headline;
        _line.Caption = line;
        // An empty line would still keep the names of players out of its room.
        _line.Visible = !line.IsEmpty;
        _sequence = Run(Sequence(seconds));
    }

    protected void Vanish()
    {
        _sequence?.Stop();
        // Ends a fade that is still under way.
        this.FadeTo(0, 0);
        // A hidden sign runs no fade, not even this one.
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
