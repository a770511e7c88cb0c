/*
 * Draws a prize wheel and spins it to a field that the caller picks. Show fills the wheel; Spin
 * starts one routine that turns it and one that ends the turn, and both move it through TurnTo.
 * TurnTo sets the angle of the body and the offsets of the prizes together, so the two stay
 * aligned. Angles are in degrees, clockwise from the top, and the middle of field i lies i steps
 * from there. The body's Turn records where the wheel stands, and Field is worked out from it.
 */
using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>A ship's wheel with a prize on each field. It turns under a fixed pointer, and the prizes stay upright.</summary>
public sealed class Wheel : Canvas
{
    const float RIM = 209, FIELDS = 188, PRIZES = 126, HUB = 48, HANDLE = 243;
    const int HANDLES = 8, ROUNDS = 4;

    static readonly Color s_wood = Theme.Hex(0xA77B56), s_darkWood = Theme.Hex(0x6E4E39), s_brass = Theme.Hex(0xBD8A3F), s_field = Theme.Hex(0x1D384B);
    static readonly Color[] s_colors = [Theme.Hex(0x98382E), Theme.Hex(0x2F6A6B), Theme.Hex(0x634CA0), Theme.Hex(0x2F6A6B)];

    /// <summary>
    /// The index of a prize is the number of its field, as Spin takes it and Field returns it.
    /// </summary>
    readonly List<Element> _prizes = [];

    // What turns has layers of its own, so that a spin draws nothing anew.
    readonly Body _body = new() { OwnLayer = true };
    Routine? _turning, _spin;

    public Wheel()
    {
        Size = (2 * HANDLE + 6, 2 * HANDLE + 6);
        Add(_body);
        // Pointer and hub are no children of the body, so they stay still while it turns.
        Add(new Canvas { Order = 1, Children = [new Pointer(), Hub = new HubButton { Name = "hub", Size = (2 * HUB, 2 * HUB) }] });
    }

    /// <summary>The brass button in the middle.</summary>
    public Button Hub { get; }

    public bool IsSpinning { get; private set; }

    /// <summary>The field under the pointer; -1 without prizes.</summary>
    public int Field => _prizes.Count == 0 ? -1 : (int)MathF.Round((360 - _body.Turn) / 360 * _prizes.Count) % _prizes.Count;

    /// <summary>Clockwise, the first one under the pointer.</summary>
    public void Show(IEnumerable<(Item Item, Caption Text)> prizes)
    {
        Stop();
        foreach (var prize in _prizes) prize.Destroy();
        _prizes.Clear();
        var all = prizes.ToArray();
        // Up to 9 prizes keep the full 60; more of them shrink to share the circle, so 12 get 45
        // each.
        var size = Math.Min(60, 540f / Math.Max(1, all.Length));
        foreach (var (item, text) in all)
        {
            var art = new Picture { Size = (size, size), With = [new UIToolTip(Item.GetItemNameWithColor(item))] };
            art.SetItemIcon(item);
            _prizes.Add(Add(new Column
            {
                OwnLayer = true,
                Place = Place.On(Corner.Centre),
                AlignChildren = Align.Centre,
                Children = [art, new Label(text) { Look = Look.Strong.OnScene, Lines = 1 }],
            }));
        }
        _body.Fields = all.Length;
        // Must follow the filling of the list, because TurnTo gives the new prizes their offsets.
        TurnTo(0);
    }

    /// <summary>Turns some rounds and comes to rest on a field. It gets there also when its window is closed meanwhile.</summary>
    public void Spin(int field, Action? stopped = null, double seconds = 4)
    {
        Stop();
        var from = _body.Turn;
        // A field comes to the top when the wheel rests at 360 less the field's own angle. Field 3
        // of 8 gives 2160 - 135 = 2025, which is 225 at rest, and Field then reads (360 - 225) /
        // 360 * 8 = 3. With field below the count and the start below 360, the way is longer than
        // ROUNDS full turns.
        var to = (ROUNDS + 2) * 360 - 360f * field / Math.Max(1, _prizes.Count);
        _turning = Tween(seconds, t => TurnTo(from + (to - from) * Ease.Out.Apply(t)));
        IsSpinning = true;
        _spin = Later(seconds, () =>
        {
            // Cleared first, so that Stop leaves the routine alone that is running this. The
            // action comes last, when the wheel rests exactly on its field and a new Spin may
            // begin.
            _spin = null;
            Stop();
            TurnTo(to);
            stopped?.Invoke();
        }, evenHidden: true);
    }

    /// <summary>
    /// Ends a spin where it stands, without calling its stopped action.
    /// </summary>
    void Stop()
    {
        _turning?.Stop();
        _spin?.Stop();
        IsSpinning = false;
    }

    void TurnTo(float degrees)
    {
        // A remainder keeps its sign in C#, hence the second step: -90 becomes 270.
        _body.Turn = (degrees % 360 + 360) % 360;
        for (var i = 0; i < _prizes.Count; i++) _prizes[i].Offset = Way(degrees + 360f * i / _prizes.Count) * PRIZES;
    }

    /// <summary>
    /// Since y grows downwards, 0 gives (0, -1), which is up, and 90 gives (1, 0), which is right.
    /// </summary>
    static Vector2 Way(float degrees)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
        return new(sin, -cos);
    }

    sealed class Body : Element
    {
        public int Fields { get; set => Change(ref field, value); }

        protected override void Draw(Painter painter)
        {
            var (centre, step) = (new Vector2(Box.MidX, Box.MidY), 360f / Math.Max(1, Fields));
            // Handles come first, so that the rim covers their feet. The half step puts them at
            // 22.5, 67.5 and so on.
            for (var i = 0; i < HANDLES; i++) DrawHandle(painter, centre, Way((i + .5f) * 360 / HANDLES));
            painter.Disc(centre, RIM, s_darkWood);
            painter.Ring(centre, RIM - 11, s_wood, 12);
            painter.Disc(centre, FIELDS, s_field);
            for (var i = 0; i < Fields; i++)
            {
                // Even fields take the colours in turn, and field 8 starts again with the first;
                // odd ones stay plain.
                var color = i % 2 == 0 ? s_colors[i / 2 % s_colors.Length] : s_field;
                // Starts half a step early, so that the prize sits in the middle of its field.
                painter.Slice(centre, FIELDS, (i - .5f) * step, step, Color.Mix(color, Theme.Void, .55f), color);
            }
            painter.Ring(centre, FIELDS, s_brass, 3);
            for (var i = 0; i < Fields; i++)
            {
                var way = Way((i + .5f) * step);
                painter.Line(centre, centre + way * FIELDS, s_wood, 6);
                painter.Lozenge(centre + way * (RIM - 11), 15, Theme.Gold);
            }
        }

        static void DrawHandle(Painter painter, Vector2 centre, Vector2 way)
        {
            foreach (var (side, color) in (ReadOnlySpan<(float, Color)>)[(-1, s_wood), (1, s_darkWood)])
            {
                var across = new Vector2(-way.Y, way.X) * side;
                var (foot, tip) = (centre + way * (RIM - 3), centre + way * HANDLE);
                painter.Polygon([foot, foot + across * 6, tip - way * 12 + across * 11, tip + across * 5, tip], color);
            }
        }
    }

    sealed class Pointer : Element
    {
        protected override void Draw(Painter painter)
        {
            // The tip ends 170 above the centre, 18 inside the edge of the fields.
            var (top, tip) = (new Vector2(Box.MidX, Box.MidY - RIM - 24), new Vector2(Box.MidX, Box.MidY - RIM + 39));
            var (left, right) = (top + new Vector2(-19, 23), top + new Vector2(19, 23));
            painter.Polygon([top - new Vector2(0, 2), right + new Vector2(2, 0), tip + new Vector2(0, 4), left - new Vector2(2, 0)], Theme.Void.Fade(.7f));
            painter.Polygon([top, right, tip, left], Theme.AmberLow);
            painter.Polygon([top, tip, left], Theme.AmberHigh);
        }
    }

    sealed class HubButton() : Button(Icon.Refresh)
    {
        protected override void Draw(Painter painter)
        {
            var centre = new Vector2(Box.MidX, Box.MidY);
            painter.Disc(centre, HUB, s_brass);
            painter.Disc(centre, HUB - 5, Theme.Gold);
            // A press takes back the tint that hovering adds.
            painter.Disc(centre, HUB - 8, Color.Mix(Theme.Ink, Theme.SlateHigh, IsUsable ? Hover - Press : 0));
            painter.Sign(Icon.TurnRight, Painter.Grow(Box, -27), IsUsable ? Theme.Gold : Theme.LineHigh);
        }
    }
}
