/*
 * Turns pointer or key input into a push vector, which the StickController reads through a
 * delegate. While the stick is pressed, OnUpdate follows the pointer, otherwise the keys, and it
 * redraws only when the push changes. The vector's y points up but the screen's points down, so
 * PushOfPointer and Draw both flip it.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>An on-screen stick that moves the character. The arrow keys and W, A, S, D push it too.</summary>
sealed class UIStick : Control
{
    const float SIZE = 168, KNOB = 72, REACH = (SIZE - KNOB) / 2;

    [InGameplayScene(Dock.Stick)] static UIStick Part() => new();

    static readonly (Key Letter, Key Arrow, Vector2 Direction)[] s_keys =
        [(Key.W, Key.Up, Vector2.UnitY), (Key.S, Key.Down, -Vector2.UnitY), (Key.A, Key.Left, -Vector2.UnitX), (Key.D, Key.Right, Vector2.UnitX)];

    /// <summary>How far the stick is pushed to the right (x) and upwards (y). The length is at most 1.</summary>
    Vector2 _pushed;

    public UIStick()
    {
        Size = (SIZE, SIZE);
        OwnLayer = true;
        Node.Add(new StickController(() => _pushed));
    }

    protected override void OnUpdate()
    {
        var pushed = IsPressed ? PushOfPointer() : PushOfKeys();
        // W and D together give (1, 1) with length 1.41, which becomes about (0.71, 0.71). Shorter
        // pushes keep their length.
        if (pushed.Length() > 1) pushed = Vector2.Normalize(pushed);
        if (pushed == _pushed) return;
        _pushed = pushed;
        Redraw();
    }

    /// <summary>
    /// Otherwise the controller could still read the last push from a disabled stick.
    /// </summary>
    protected override void OnDisable() => _pushed = default;

    Vector2 PushOfPointer()
    {
        // REACH is (168 - 72) / 2 = 48, so a pointer 24 to the right of the centre gives x = 0.5.
        var direction = (FromScreen(Game.Input.Pointer) - new Vector2(SIZE / 2)) / REACH;
        return direction with { Y = -direction.Y };
    }

    static Vector2 PushOfKeys()
    {
        var push = Vector2.Zero;
        if (UIManager.KeysAreText || Game.Input.Control || Game.Input.Alt) return push;
        // Opposite keys cancel out, and a letter held with its arrow counts once.
        foreach (var (letter, arrow, direction) in s_keys)
            if (Game.Input.IsDown(letter) || Game.Input.IsDown(arrow)) push += direction;
        return push;
    }

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Theme.Glass, SIZE / 2);
        painter.Border(Box, Theme.LineHigh, SIZE / 2);
        var knob = SKRect.Create(Box.MidX - KNOB / 2 + _pushed.X * REACH, Box.MidY - KNOB / 2 - _pushed.Y * REACH, KNOB, KNOB);
        painter.Fill(knob, Theme.SlateHigh, Theme.SlateLow, KNOB / 2);
        painter.Border(knob, Color.Mix(Theme.MenuLine, Theme.Amber, Math.Max(Hover, _pushed.Length())), KNOB / 2, 2);
    }
}
