using System.Numerics;
using SkiaSharp;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>
/// The content of a reward or result dialog: items pop up on a stage with a flash, above a close button.
/// The items are removed when the window closes.
/// </summary>
public sealed class ItemReveal(UIWindow window) : Composite
{
    const int ACROSS = 3;

    /// <summary>Seconds that the items take to grow.</summary>
    const double GROWING = 0.25;

    /// <summary>Seconds until the title and the glows begin to grow.</summary>
    const double TITLE_WAIT = 0.1;

    /// <summary>Seconds until the glows begin to light up.</summary>
    const double GLOW_WAIT = 0.05;

    Sky _stage = null!;
    Glyph _lostSign = null!;
    Label _title = null!, _remark = null!;
    ScrollView _content = null!;
    Rows<Item[]> _rewards = null!;
    Glows _glows = null!;
    Button _buttonClose = null!;
    bool _success, _isAlone;

    /// <summary>Multiplies the time that the glows take to grow, so a greater value makes them slower.</summary>
    public double GlowDurationFactor { get; init; } = 1;

    /// <summary>Seconds that the glows take to fade in, and again to fade out.</summary>
    public double GlowFadeSeconds { get; init; } = 0.1;

    /// <summary>Seconds that the glows stay bright before they fade.</summary>
    public double GlowHoldSeconds { get; init; } = 0.05;

    /// <summary>Whether a click on the stage closes the window, too.</summary>
    public bool ClosesOnClick { init => _stage.Clicked = value ? window.Hide : null; }

    /// <summary>A text of a few lines, below the items.</summary>
    public string Remark
    {
        set
        {
            _remark.Text = value;
            _remark.Visible = value != "";
        }
    }

    /// <summary>Opens the window with these items. After a failure they are shown as lost, without rays and glows.</summary>
    /// <param name="title">A line above the items.</param>
    /// <param name="owner">The dialog is centred over this element's window, and closes with it.</param>
    public void Show(IReadOnlyList<Item> items, Caption title = default, bool success = true, Element? owner = null)
    {
        _success = success;
        _isAlone = items.Count == 1;
        _stage.HasRays = success;
        _stage.Glow = success ? default : Theme.Bad;
        _title.Caption = title;
        _title.Color = success ? Theme.Bone : Theme.Bad;
        _title.Visible = !title.IsEmpty;
        _remark.Color = success ? Theme.Good : Theme.Bone;
        // Four items form two rows of two, so that the fourth is not alone in its row.
        _rewards.Fill(items.Chunk(items.Count == 4 ? 2 : ACROSS));
        _content.Visible = items.Count > 0;
        _lostSign.Visible = items.Count == 0 && !success;
        _content.ScrollToTop();
        window.ShowFor(owner);

        var seconds = TITLE_WAIT + Math.Max(GROWING * Math.Max(1, GlowDurationFactor), 2 * GlowFadeSeconds + GlowHoldSeconds);
        StopRoutines();
        Tween(seconds, t => Pose(t * seconds), realTime: true);
    }

    void Pose(double time)
    {
        _content.Scale = Grown(time, GROWING);
        _title.Scale = Grown(time - TITLE_WAIT, GROWING);
        _glows.Scale = Grown(time - TITLE_WAIT, GlowDurationFactor * GROWING);
        var sinceDark = time - GLOW_WAIT;
        var untilDark = GLOW_WAIT + 2 * GlowFadeSeconds + GlowHoldSeconds - time;
        _glows.Alpha = _success ? (float)Math.Clamp(Math.Min(sinceDark, untilDark) / GlowFadeSeconds, 0, 1) : 0;

        static float Grown(double time, double seconds) => Ease.Out.Apply((float)Math.Clamp(time / seconds, 0, 1));
    }

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, open =>
        {
            if (open) return;
            StopRoutines();
            _rewards.Clear();
            _glows.Alpha = 0;
        });
        Listen(Pointer.OnPress, HandlePress);
    }

    /// <summary>Closes the dialog when the player presses something in the window below it.</summary>
    void HandlePress(Node? over)
    {
        if (!window.IsOpen || window.Owner is not { } below) return;
        if (over?.GetAbove<UIWindow>() == below) window.Hide();
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        With = [new UIKeyBind(Key.Enter) { OverridesOthers = true, Pressed = window.Hide }],
        Children =
        [
            _stage = new Sky(
                _lostSign = new Glyph(Icon.Hammer, 60) { Color = Theme.Bad },
                _title = new Label { Look = Look.Strong.OnScene, TextAlign = Align.Centre },
                _content = new ScrollView { MaxHeight = 414, Align = Align.Stretch, Children = [_rewards = new Rows<Item[]>(Line) { Gap = Theme.WideGap }] },
                _remark = new Label { Look = Look.Text.OnScene, TextAlign = Align.Centre, Lines = 4, Visible = false })
            {
                MinHeight = 234, Children = [_glows = new Glows { Alpha = 0 }],
            },
            _buttonClose = new Button(Phrase.Close) { Clicked = window.Hide },
        ],
    };

    Row Line(Item[] items)
    {
        var line = new Row { Gap = Theme.Gap, Spread = Spread.Centre, AlignChildren = Align.Start };
        foreach (var item in items)
            line.Add(new UIGenericRewardItem(_isAlone) { Width = _isAlone ? 288 : 93 }).SetData(item, _success);
        return line;
    }

    /// <summary>A stage with a warm light in the centre of its rays, and sparks around them.</summary>
    sealed class Sky(params Element[] lines) : Stage(lines)
    {
        static readonly (float X, float Y, float Size)[] s_sparks =
            [(.18f, .21f, 9), (.31f, .10f, 6), (.80f, .15f, 11), (.87f, .49f, 7), (.93f, .80f, 6), (.12f, .52f, 7)];

        protected override void DrawBackground(Painter painter)
        {
            base.DrawBackground(painter);
            if (!HasRays) return;
            painter.RadialFill(SKRect.Create(Box.MidX - 120, Box.MidY - 126, 240, 216), Theme.AmberLow.Fade(.3f), Theme.AmberLow.Transparent(), spread: new(.5f));
            // With many items, the sparks would overlap the names.
            if (Box.Height > MinHeight) return;
            foreach (var (x, y, size) in s_sparks) painter.Lozenge(new(Box.Left + x * Box.Width, Box.Top + y * Box.Height), size, Theme.AmberEdge);
        }
    }

    /// <summary>The flash behind the items: long rays, short ones, a ring and a bright centre.</summary>
    sealed class Glows : Element
    {
        protected override void Draw(Painter painter)
        {
            var centre = new Vector2(Box.MidX, Box.MidY);
            var radius = Math.Min(Box.Width, Box.Height) / 2;
            painter.Rays(centre, radius, Theme.Amber);
            painter.Rays(centre, radius * .7f, Theme.Bright);
            painter.Ring(centre, radius * .9f, Theme.AmberEdge.Fade(.6f), 2);
            painter.RadialFill(SKRect.Create(centre.X - radius, centre.Y - radius, 2 * radius, 2 * radius), Theme.Bright.Fade(.7f), Theme.Amber.Transparent(), new(.5f));
        }
    }
}
