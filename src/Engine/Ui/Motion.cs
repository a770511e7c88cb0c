using System.Numerics;

namespace Talveria.Engine;

public enum Ease : byte { Linear, In, Out }

/// <summary>
/// Redraws animated elements until their animation ends. Also has the transitions that show and hide elements.
/// </summary>
public static class Motion
{
    record struct Moving(Element Element, double Until, double Interval, double Next);

    static readonly List<Moving> s_moving = [];

    /// <summary>Redraws an element for some seconds: in every frame, or less often where that looks the same.</summary>
    /// <param name="interval">Seconds between two redraws; 0 for every frame.</param>
    public static void RedrawFor(Element element, double seconds, double interval = 0)
    {
        var moving = new Moving(element, Game.Clock.RealNow + seconds, interval, 0);
        for (var i = 0; i < s_moving.Count; i++)
        {
            var before = s_moving[i];
            if (before.Element != element || before.Interval != interval) continue;
            if (moving.Until > before.Until) s_moving[i] = moving;
            return;
        }
        s_moving.Add(moving);
    }

    internal static void Update()
    {
        for (var i = s_moving.Count - 1; i >= 0; i--)
        {
            var (element, until, interval, next) = s_moving[i];
            var now = Game.Clock.RealNow;
            if (element.IsOn)
            {
                if (now < next) continue;
                element.Advance();
                if (interval > 0) s_moving[i] = s_moving[i] with { Next = Math.Min(until, now + interval) };
                if (now < until) continue;
            }
            s_moving[i] = s_moving[^1];
            s_moving.RemoveAt(s_moving.Count - 1);
        }
    }

    internal static void Reset() => s_moving.Clear();

    public static float Apply(this Ease ease, float t) => ease switch
    {
        Ease.In => t * t * t,
        Ease.Out => 1 - (1 - t) * (1 - t) * (1 - t),
        _ => t,
    };

    // Transitions

    /// <summary>Fades an element to an opacity. <see cref="Wait.End"/> waits until it is done.</summary>
    public static Routine FadeTo(this Element element, float alpha, double seconds, Ease ease = Ease.Linear)
    {
        var from = element.Alpha;
        return Start(element, seconds, t => element.Alpha = from + (alpha - from) * ease.Apply(t));
    }

    /// <summary>Shows an element: it fades in while it moves from an offset to its place.</summary>
    public static Routine Open(this Element element, double seconds = 0.15, float x = 0, float y = 12, float scale = 1)
    {
        element.Visible = true;
        return Start(element, seconds, t => Step(element, Ease.Out.Apply(t), x, y, scale));
    }

    /// <summary>
    /// Fades an element out while it moves to an offset, then hides it. It may still be fading in, so this starts at its opacity.
    /// </summary>
    public static Routine Close(this Element element, double seconds = 0.1, float x = 0, float y = 12)
    {
        var from = element.Alpha;
        return Start(element, seconds, t =>
        {
            Step(element, from * (1 - Ease.In.Apply(t)), x, y, 1);
            if (t < 1) return;
            element.Visible = false;
            Step(element, 1, 0, 0, 1);
        });
    }

    /// <summary>Starts a transition and stops the previous one: an element that opens again must not go on closing.</summary>
    static Routine Start(Element element, double seconds, Action<float> step)
    {
        element.Transition?.Stop();
        return element.Transition = element.Tween(seconds, step, realTime: true);
    }

    static void Step(Element element, float shown, float x, float y, float scale)
    {
        element.Alpha = shown;
        element.Offset = new Vector2(x, y) * (1 - shown);
        element.Scale = scale + (1 - scale) * shown;
    }
}

/// <summary>An animated number. It moves smoothly to its target, and redraws its element until then.</summary>
public struct AnimatedFloat(float value)
{
    float _from = value;
    double _start, _seconds;

    public float Target { get; private set; } = value;

    public readonly float Value
    {
        get
        {
            var passed = Game.Clock.RealNow - _start;
            return passed >= _seconds ? Target : _from + (Target - _from) * Ease.Out.Apply((float)(passed / _seconds));
        }
    }

    public void AnimateTo(Element element, float target, double seconds)
    {
        if (target == Target) return;
        _from = Value;
        Target = target;
        _start = Game.Clock.RealNow;
        _seconds = seconds;
        if (element.IsOn) Motion.RedrawFor(element, seconds);
    }

    public void Set(float value)
    {
        _from = value;
        Target = value;
        _seconds = 0;
    }
}
