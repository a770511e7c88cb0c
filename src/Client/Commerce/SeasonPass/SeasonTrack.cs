using SkiaSharp;

namespace Talveria.Client.Commerce;

/// <summary>A row with a cell for each level. All rows with the same scroll bar scroll together.</summary>
sealed class SeasonTrack : Stack, IPointerWheel, IPointerDrag
{
    /// <summary>The width of the names on the left of the tracks.</summary>
    public const float NAMES_WIDTH = 168;

    public const float WIDTH = 900;
    public const float CELL_WIDTH = 96;

    readonly SeasonTrackBar _bar;
    Stack? _content;

    public SeasonTrack(SeasonTrackBar bar) => (_bar, Width, ClipsChildren, TakesPointer) = (bar, WIDTH, true, true);

    public float Length => _content?.Width ?? 0;

    /// <param name="behind">Drawn behind the cells, over their whole width.</param>
    public void Fill(IEnumerable<Element> cells, Element? behind = null)
    {
        var row = new Row { Children = [.. cells.Select(cell => new Stack { Size = (CELL_WIDTH, Height), Children = [cell] })] };
        _content?.Destroy();
        _content = Add(new Stack { Size = (row.Node.Children.Count * CELL_WIDTH, Height) });
        if (behind is not null) _content.Add(new Column { Spread = Spread.Centre, Children = [behind] });
        _content.Add(row);
        _bar.Join(this);
    }

    public void Move(float scroll) => _content?.Place = Place.At(-scroll, 0);

    void IPointerWheel.OnWheel(PointerEvent e) => _bar.Scroll -= e.Wheel * CELL_WIDTH;
    bool IPointerDrag.OnBeginDrag(PointerEvent e) => e.Button == MouseButton.Left;
    void IPointerDrag.OnDrag(PointerEvent e) => _bar.Scroll -= e.Move.X / Screen.Scale;
    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}

/// <summary>The scroll bar below the tracks.</summary>
sealed class SeasonTrackBar : Element, IPointerPress, IPointerDrag
{
    const float WIDTH = SeasonTrack.WIDTH;

    /// <summary>The number of earlier levels that <see cref="GoTo"/> keeps visible.</summary>
    const int LEVELS_BEHIND = 3;

    readonly List<SeasonTrack> _tracks = [];
    float _length = WIDTH;

    public SeasonTrackBar() => (Size, TakesPointer) = ((WIDTH, 18), true);

    public float Scroll
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, _length - WIDTH);
            foreach (var track in _tracks) track.Move(field);
            Redraw();
        }
    }

    public void Join(SeasonTrack track)
    {
        _tracks.RemoveAll(known => known.IsDestroyed || known == track);
        _tracks.Add(track);
        _length = Math.Max(WIDTH, _tracks.Max(static known => known.Length));
        // Applies the scroll position to the new track, and clamps it if the longest track has become shorter.
        Scroll = Scroll;
    }

    public void GoTo(int level) => Scroll = (level - 1 - LEVELS_BEHIND) * SeasonTrack.CELL_WIDTH;

    SKRect Thumb => SKRect.Create(Box.Left + Scroll / _length * WIDTH, Box.Bottom - 9, WIDTH / _length * WIDTH, 6);

    protected override void Draw(Painter painter)
    {
        if (_length <= WIDTH) return;
        painter.Fill(Thumb with { Left = Box.Left, Right = Box.Right }, Theme.Well, 3);
        painter.Fill(Thumb, Theme.LineHigh, 3);
    }

    void IPointerPress.OnPointerDown(PointerEvent e)
    {
        var at = FromScreen(e.Position).X / WIDTH * _length;
        if (at < Scroll || at > Scroll + WIDTH) Scroll = at - WIDTH / 2;
    }

    void IPointerPress.OnPointerUp(PointerEvent e) { }
    bool IPointerDrag.OnBeginDrag(PointerEvent e) => e.Button == MouseButton.Left;
    void IPointerDrag.OnDrag(PointerEvent e) => Scroll += e.Move.X / Screen.Scale * _length / WIDTH;
    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
