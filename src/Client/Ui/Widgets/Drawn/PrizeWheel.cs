using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>A ship's wheel with a prize on each field. It turns under a fixed pointer, and the prizes stay upright.</summary>
public sealed class PrizeWheel : Canvas
{
    /// <summary>The radii of the wheel's parts, and of the circle on which the prizes are placed.</summary>
    const float RIM = 209, FIELDS = 188, PRIZES = 126, HUB = 48, HANDLE = 243;
    const int HANDLES = 8, SLICES = 8;

    // A spin is computed in fixed time steps, whatever the frame rate. Speeds are in degrees per step, and their changes per second.
    const float STEP = 1 / 30f, SPEEDING_TIME = 1.5f, TOP_SPEED = 24, FINAL_SPEED = 3, ACCELERATION = 24, DECELERATION = 18;

    static readonly Color s_wood = Theme.Hex(0xA77B56), s_darkWood = Theme.Hex(0x6E4E39), s_brass = Theme.Hex(0xBD8A3F), s_field = Theme.Hex(0x1D384B);
    static readonly Color[] s_colors = [Theme.Hex(0x98382E), Theme.Hex(0x2F6A6B), Theme.Hex(0x634CA0), Theme.Hex(0x2F6A6B)];

    // The moving parts have layers of their own, so that a spin does not redraw them.
    readonly Body _body = new() { OwnLayer = true };
    WheelFortuneItem[]? _items;
    Routine? _spin;

    public PrizeWheel()
    {
        Size = (2 * HANDLE + 6, 2 * HANDLE + 6);
        Add(_body);
        Add(new Canvas { Order = 1, Children = [new Pointer(), Hub = new HubButton { Name = "hub", Size = (2 * HUB, 2 * HUB) }] });
    }

    /// <summary>The brass button in the middle.</summary>
    public Button Hub { get; }

    /// <summary>
    /// The prizes, clockwise; the first one is under the pointer at the start. They are created on the first call, because a closed window
    /// must not slow down the loading of the scene.
    /// </summary>
    public IReadOnlyList<WheelFortuneItem> Items
    {
        get
        {
            if (_items is not null) return _items;
            _items = [.. Enumerable.Range(0, SLICES).Select(_ => Add(new WheelFortuneItem { OwnLayer = true, Place = Place.On(Corner.Centre) }))];
            TurnTo(0);
            return _items;
        }
    }

    /// <summary>The index of the field under the pointer.</summary>
    public int Field => (int)MathF.Round((360 - _body.Rotation) / 360 * SLICES) % SLICES;

    /// <summary>Spins the wheel until it stops on a field. Hiding the wheel cancels the spin, without <paramref name="whenStopped"/>.</summary>
    public void Spin(int field, Action whenStopped)
    {
        Stop();
        _spin = Run(SpinC(field, whenStopped));
    }

    public void Stop() => _spin?.Stop();

    IEnumerator<Wait> SpinC(int field, Action whenStopped)
    {
        var before = _body.Rotation;
        var time = Game.Clock.Now;
        foreach (var angle in Steps(before, -360f * field / SLICES, tolerance: Game.Random.Next(5, 10)))
        {
            for (time += STEP; Game.Clock.Now < time;)
            {
                TurnTo(float.Lerp(angle, before, (float)(time - Game.Clock.Now) / STEP));
                yield return Wait.Frame;
            }
            before = angle;
        }
        TurnTo(before);
        whenStopped();
    }

    /// <summary>
    /// The angle after each step of a spin. The wheel speeds up, then slows down for at least a second, and stops on the second step that is
    /// near the target.
    /// </summary>
    /// <param name="tolerance">In degrees. Random, so that the stopping point varies.</param>
    static IEnumerable<float> Steps(float angle, float target, int tolerance)
    {
        var speed = 0f;
        for (var elapsed = 0f; elapsed < SPEEDING_TIME; elapsed += STEP)
        {
            yield return angle += speed;
            speed = Math.Min(speed + ACCELERATION * STEP, TOP_SPEED);
        }
        for (var (elapsed, stepsNearTarget) = (STEP, 0); stepsNearTarget < 2; elapsed += STEP)
        {
            yield return angle += speed;
            speed = Math.Max(speed - DECELERATION * STEP, FINAL_SPEED);
            if (elapsed >= 1 && Math.Abs(MathF.IEEERemainder(angle - target, 360)) <= tolerance) stepsNearTarget++;
        }
    }

    void TurnTo(float degrees)
    {
        _body.Rotation = (degrees % 360 + 360) % 360;
        for (var i = 0; i < _items?.Length; i++) _items[i].Offset = DirectionOf(degrees + 360f * i / SLICES) * PRIZES;
    }

    static Vector2 DirectionOf(float degrees)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
        return new(sin, -cos);
    }

    sealed class Body : Element
    {
        protected override void Draw(Painter painter)
        {
            var centre = new Vector2(Box.MidX, Box.MidY);
            var step = 360f / SLICES;
            for (var i = 0; i < HANDLES; i++) DrawHandle(painter, centre, DirectionOf((i + .5f) * 360 / HANDLES));
            painter.Disc(centre, RIM, s_darkWood);
            painter.Ring(centre, RIM - 11, s_wood, 12);
            painter.Disc(centre, FIELDS, s_field);
            for (var i = 0; i < SLICES; i++)
            {
                var color = i % 2 == 0 ? s_colors[i / 2 % s_colors.Length] : s_field;
                painter.Slice(centre, FIELDS, (i - .5f) * step, step, Color.Mix(color, Theme.Void, .55f), color);
            }
            painter.Ring(centre, FIELDS, s_brass, 3);
            for (var i = 0; i < SLICES; i++)
            {
                var direction = DirectionOf((i + .5f) * step);
                painter.Line(centre, centre + direction * FIELDS, s_wood, 6);
                painter.Lozenge(centre + direction * (RIM - 11), 15, Theme.Gold);
            }
        }

        static void DrawHandle(Painter painter, Vector2 centre, Vector2 direction)
        {
            foreach (var (side, color) in (ReadOnlySpan<(float, Color)>)[(-1, s_wood), (1, s_darkWood)])
            {
                var across = new Vector2(-direction.Y, direction.X) * side;
                var foot = centre + direction * (RIM - 3);
                var tip = centre + direction * HANDLE;
                painter.Polygon([foot, foot + across * 6, tip - direction * 12 + across * 11, tip + across * 5, tip], color);
            }
        }
    }

    sealed class Pointer : Element
    {
        protected override void Draw(Painter painter)
        {
            var top = new Vector2(Box.MidX, Box.MidY - RIM - 24);
            var tip = new Vector2(Box.MidX, Box.MidY - RIM + 39);
            var left = top + new Vector2(-19, 23);
            var right = top + new Vector2(19, 23);
            painter.Polygon([top - new Vector2(0, 2), right + new Vector2(2, 0), tip + new Vector2(0, 4), left - new Vector2(2, 0)], Theme.Void.Fade(.7f));
            painter.Polygon([top, right, tip, left], Theme.AmberLow);
            painter.Polygon([top, tip, left], Theme.AmberHigh);
        }
    }

    sealed class HubButton() : Button(Icon.TurnRight)
    {
        protected override void Draw(Painter painter)
        {
            var centre = new Vector2(Box.MidX, Box.MidY);
            painter.Disc(centre, HUB, s_brass);
            painter.Disc(centre, HUB - 5, Theme.Gold);
            painter.Disc(centre, HUB - 8, Color.Mix(Theme.Ink, Theme.SlateHigh, IsUsable ? Hover - Press : 0));
            painter.DrawIcon(Icon, Painter.Grow(Box, -27), IsUsable ? Theme.Gold : Theme.LineHigh);
        }
    }
}

/// <summary>A prize on a <see cref="PrizeWheel"/>. It shows the item's icon until its own image is loaded.</summary>
public sealed class WheelFortuneItem : Column
{
    readonly Picture _safeImage = new(), _image = new() { Visible = false };
    readonly Label _amountText = new() { Look = Look.Strong.OnScene, Lines = 1, Color = DatabaseManager.GetColor(ItemColorType.LEVEL) };
    readonly UIToolTip _toolTip = new(default);
    string _url = "";

    public WheelFortuneItem()
    {
        AlignChildren = Align.Centre;
        Children = [new Stack { Size = (60, 60), TakesPointer = true, With = [_toolTip], Children = [_safeImage, _image] }, _amountText];
    }

    public void Load(string url, Item item, long amount)
    {
        _url = url;
        _toolTip.Text = Item.GetItemNameWithColor(item);
        _amountText.Text = amount < 1 ? "" : $"x{CurrencyConverter.ConvertToString(amount)}";
        _safeImage.SetItemIcon(item);
        ShowImage(null);
        if (url != "") WebPictures.Load(url, sprite => { if (!IsDestroyed && url == _url) ShowImage(sprite); });
    }

    void ShowImage(Sprite? sprite)
    {
        _image.Sprite = sprite;
        _image.Visible = sprite is not null;
        _safeImage.Visible = sprite is null;
    }
}
