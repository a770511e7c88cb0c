using System.Numerics;

namespace Talveria.Client.Ui;

// Components that animate the element on their node while it is visible: With = [new UIFadeInOut()]
// Windows use UIFadeInOut and UIFlashImage. Only the gallery uses the others.

/// <summary>The base of most of them. Calls <see cref="Animate"/> each frame with the seconds since the element was shown.</summary>
public abstract class UIAnimated : ElementComponent<Element>
{
    double _shownSince;

    protected override void OnCreate() => Element.OwnLayer = true;
    protected override void OnEnable() => _shownSince = Game.Clock.Now;
    protected override void OnUpdate() => Animate((float)(Game.Clock.Now - _shownSince));

    protected abstract void Animate(float time);

    /// <summary>A triangle wave: rises from 0 to the top and falls back to 0, by 1 per unit of time.</summary>
    protected static float BackAndForth(float time, float top) => top - MathF.Abs(time % (2 * top) - top);
}

/// <summary>Fades in and out repeatedly, to attract attention.</summary>
public sealed class UIFadeInOut : UIAnimated
{
    public float FadeDelay { get; init; }

    /// <summary>Seconds for a change of opacity by 1.</summary>
    public float FadeTime { get; init; } = 0.5f;
    public float MinAlpha { get; init; } = 0.5f;
    public float MaxAlpha { get; init; } = 1;

    protected override void Animate(float time)
    {
        var span = MaxAlpha - MinAlpha;
        Element.Alpha = time < FadeDelay || span <= 0 ? MaxAlpha : MaxAlpha - BackAndForth((time - FadeDelay) / FadeTime, span);
    }
}

/// <summary>Half a second on, half a second off. It uses the game clock, so that all such elements blink in sync.</summary>
public sealed class UIBlinkingImage : UIAnimated
{
    protected override void Animate(float time) => Element.Alpha = Game.Clock.Now % 1 < 0.5 ? 1 : 0;
}

/// <summary>Rotates continuously.</summary>
public sealed class UIImageRotate(float degreesPerSecond) : UIAnimated
{
    protected override void Animate(float time) => Element.Rotation = time * degreesPerSecond % 360;
}

/// <summary>Bobs up and down.</summary>
public sealed class UISinNoise1DEffect : UIAnimated
{
    public float HeightScale { get; init; } = 3;
    public float XScale { get; init; } = 2;

    protected override void Animate(float time) => Element.Offset = new(0, -HeightScale * MathF.Sin(time * XScale));
}

/// <summary>Twinkles: fades out and in again, each time with a new random rotation.</summary>
public sealed class UIEffect1 : UIAnimated
{
    /// <summary>How often the element has faded out.</summary>
    int _twinkles;

    /// <summary>Fades per second.</summary>
    public float FadeSpeed { get; init; } = 1;
    public float MinRotation { get; init; }
    public float MaxRotation { get; init; } = 180;

    protected override void Animate(float time)
    {
        // The first fade hides the element, the second shows it again, and so on.
        var fades = time * FadeSpeed;
        var twinkles = (int)(fades + 1) / 2;
        var hasFadedOut = twinkles > _twinkles;
        if (hasFadedOut) Element.Rotation = float.Lerp(MinRotation, MaxRotation, Game.Random.NextSingle());
        Element.Alpha = MathF.Abs(1 - fades % 2);
        _twinkles = twinkles;
    }
}

/// <summary>Invisible until <see cref="Flash"/> makes it flash once.</summary>
public sealed class UIFlashImage : ElementComponent<Element>
{
    /// <summary>How much opacity the element gains, and then loses, per second.</summary>
    public float Speed { get; init; } = 7;

    protected override void OnEnable() => Element.Alpha = 0;
    protected override void OnDisable() => Element.Alpha = 0;

    public void Flash()
    {
        if (Element.Alpha == 0) Tween(2 / Speed, t => Element.Alpha = 1 - MathF.Abs(1 - 2 * t));
    }
}

/// <summary>Slides a panel out of the screen at the nearer side, and back.</summary>
public sealed class UISlide : ElementComponent<Element>
{
    /// <summary>Units per second.</summary>
    public float Speed { get; init; } = 3000;

    /// <summary>Whether the panel is shown; otherwise it is off the screen.</summary>
    public bool State { get; set; } = true;

    public void Show() => State = true;
    public void Hide() => State = false;
    public void Toggle() => State = !State;
    public void Toggle(bool value) => State = value;

    protected override void OnStart() => Element.Offset = Target;

    /// <summary>The offset to which the panel slides: 0 while shown, otherwise just beyond the nearer side of the screen.</summary>
    Vector2 Target
    {
        get
        {
            if (State) return Vector2.Zero;
            // ScreenBox is in pixels and includes the offset, which is in units.
            var box = Element.ScreenBox;
            var shownMiddle = box.MidX - Element.Offset.X * Screen.Scale;
            var isLeft = shownMiddle < Screen.Size.X * Screen.Scale / 2;
            var wayOut = isLeft ? -box.Right / Screen.Scale : Screen.Size.X - box.Left / Screen.Scale;
            return new(Element.Offset.X + wayOut, 0);
        }
    }

    protected override void OnUpdate()
    {
        var target = Target;
        var step = Speed * (float)Game.Clock.Delta;
        var way = target - Element.Offset;
        Element.Offset = way.Length() <= step ? target : Element.Offset + Vector2.Normalize(way) * step;
    }
}

/// <summary>Moves the element a little while the pointer is over it.</summary>
public sealed class UIOnMouseOverTranslate(float x = 50, float y = 0) : ElementComponent<Element>, IPointerOver
{
    void IPointerOver.OnPointerEnter(PointerEvent e) => Move(new(x, y));
    void IPointerOver.OnPointerExit(PointerEvent e) => Move(Vector2.Zero);

    void Move(Vector2 target)
    {
        var from = Element.Offset;
        StopRoutines();
        Tween(Theme.HoverSeconds, t => Element.Offset = Vector2.Lerp(from, target, Ease.Out.Apply(t)), realTime: true);
    }
}

/// <summary>Zooms the element around its centre with the mouse wheel.</summary>
public sealed class UIZoomInOut : ElementComponent<Element>, IPointerWheel
{
    public float ZoomSpeed { get; init; } = 0.1f;
    public float MaxZoom { get; init; } = 10;

    void IPointerWheel.OnWheel(PointerEvent e) => Zoom(e.Wheel);

    public void Zoom(float value) => Element.Scale = Math.Clamp(Element.Scale * (1 + ZoomSpeed * value), 1, MaxZoom);
}

/// <summary>Removes the element after some seconds, or on a click.</summary>
public sealed class UIAnimatedText(double duration) : Component, IPointerClick
{
    protected override void OnStart() => Later(duration, Node.Destroy);
    void IPointerClick.OnPointerClick(PointerEvent e) => Node.Destroy();
}
