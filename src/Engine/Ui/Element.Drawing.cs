using System.Numerics;
using System.Reflection;
using SkiaSharp;

namespace Talveria.Engine;

partial class Element
{
    static readonly Dictionary<Type, bool> s_paints = [];

    Layer? _layer;
    bool _ownLayer;

    /// <summary>The top left corner of this layer, in units from that of the layer around it.</summary>
    Vector2 _spot;

    Vector2 _offset;
    float _scale = 1, _rotation;
    int _order;

    /// <summary>
    /// Whether the element has its own texture, so that moving, fading and scaling it repaint nothing. Elements without a parent
    /// always have one.
    /// </summary>
    public bool OwnLayer
    {
        get => _ownLayer;
        set
        {
            if (_ownLayer == value) return;
            RedrawAll();
            _layer?.Free();
            _ownLayer = value;
            RedrawAll();
            Relayout();
            LayerOrder.Changed(this);
        }
    }

    internal bool IsLayer => _ownLayer || Parent is null;
    internal Layer Layer => _layer ??= new(this);

    /// <summary>Layers with a higher order are drawn over their siblings.</summary>
    public int Order
    {
        get => _order;
        set
        {
            _order = value;
            LayerOrder.Changed(this);
        }
    }

    // Transforms, which do not affect the layout

    /// <summary>Moves the drawn element, in units to the right and down.</summary>
    public Vector2 Offset { get => _offset; set => Move(ref _offset, value); }

    /// <summary>Scales the drawn element around its centre.</summary>
    public float Scale { get => _scale; set => Move(ref _scale, value); }

    /// <summary>Rotates the drawn element clockwise, in degrees.</summary>
    public float Rotation { get => _rotation; set => Move(ref _rotation, value); }

    /// <summary>The latest animation that showed, hid or faded the element.</summary>
    internal Routine? Transition { get; set; }

    void Move<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        var layer = IsLayer;
        if (!layer) RedrawAll();
        field = value;
        Screen.PlacesAreStale = true;
        if (!layer) RedrawAll();
    }

    bool IsMoved => _offset != Vector2.Zero || _scale != 1 || _rotation != 0;

    /// <summary>Offset, scale and rotation as a matrix. The offset is rounded to whole pixels so that text stays sharp.</summary>
    /// <param name="scale">Pixels per unit.</param>
    Matrix3x2 Movement(float scale)
    {
        var offset = new Vector2(MathF.Round(_offset.X * scale), MathF.Round(_offset.Y * scale));
        if (_scale == 1 && _rotation == 0) return Matrix3x2.CreateTranslation(offset);
        var pivot = (new Vector2(Box.Left, Box.Top) + Extent / 2) * scale;
        return Matrix3x2.CreateScale(_scale, pivot) * Matrix3x2.CreateRotation(_rotation * (MathF.PI / 180), pivot) * Matrix3x2.CreateTranslation(offset);
    }

    // Drawing

    /// <summary>Draws the element below its children. The painter takes units.</summary>
    protected virtual void Draw(Painter painter) { }

    /// <summary>Draws over the children.</summary>
    protected virtual void DrawOver(Painter painter) { }

    /// <summary>How far the element draws beyond its box, in units.</summary>
    protected virtual float DrawOverflow => 1;

    /// <summary>Whether children are clipped to the box.</summary>
    protected virtual bool Clips => false;

    /// <summary>The units over which children fade out before they are clipped.</summary>
    private protected virtual (float Top, float Bottom) SoftEdges => default;

    /// <summary>
    /// The area to which the element's drawing is clipped. Anything outside would not be erased when the element is repainted.
    /// </summary>
    SKRect DrawnArea => SKRect.Inflate(Box, DrawOverflow, DrawOverflow);

    /// <summary>Whether the type overrides <see cref="Draw"/> or <see cref="DrawOver"/>.</summary>
    bool Paints
    {
        get
        {
            var type = GetType();
            if (s_paints.TryGetValue(type, out var paints)) return paints;
            bool Has(string name) =>
                type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic, [typeof(Painter)])!.DeclaringType != typeof(Element);
            return s_paints[type] = Has(nameof(Draw)) || Has(nameof(DrawOver));
        }
    }

    /// <summary>Marks the element for repainting.</summary>
    public void Redraw()
    {
        if (IsOn) MarkDirty();
    }

    /// <summary>Marks a part of the element for repainting, in the coordinates of <see cref="Box"/>.</summary>
    protected void Redraw(SKRect part)
    {
        if (IsOn) MarkDirty(part);
    }

    /// <summary>Runs in each frame of an animation that <see cref="Motion"/> redraws.</summary>
    protected internal virtual void Advance() => Redraw();

    /// <summary>Marks the element and its children for repainting.</summary>
    protected internal void RedrawAll()
    {
        if (!Node.ActiveInTree) return;
        MarkDirty();
        foreach (var child in VisibleChildren)
            if (!child.IsLayer) child.RedrawAll();
    }

    void MarkDirty()
    {
        // A clipping element marks its box for its children too: after a move, the new box would clip what they mark in the old one.
        if (!Box.IsEmpty && (Paints || Clips)) MarkDirty(DrawnArea);
    }

    void MarkDirty(SKRect area)
    {
        for (var element = this; ;)
        {
            if (element.IsLayer)
            {
                element.Layer.MarkDirty(area);
                return;
            }
            if (element.IsMoved) area = element.Movement(1).ToSkia().MapRect(area);
            element = element.Parent!;
            if (!element.Clips) continue;
            area.Intersect(element.Box);
            if (area.IsEmpty) return;
        }
    }

    internal void Paint(Painter painter)
    {
        if (_alpha <= 0 && !IsLayer) return;
        var canvas = painter.Canvas;
        var faded = _alpha < 1 && !IsLayer;
        var moved = IsMoved && !IsLayer;
        var saved = canvas.Save();
        if (moved)
        {
            var movement = Movement(painter.Scale).ToSkia();
            canvas.Concat(in movement);
        }
        if (faded) painter.BeginFade(_alpha);
        PaintInPlace(painter);
        if (faded) painter.EndFade();
        canvas.RestoreToCount(saved);
    }

    void PaintInPlace(Painter painter)
    {
        var canvas = painter.Canvas;
        var paints = Paints && Enabled && !painter.IsOutsideClip(DrawnArea);
        if (paints)
        {
            canvas.Save();
            canvas.ClipRect(painter.Pixels(DrawnArea));
            Draw(painter);
            canvas.Restore();
        }
        if (!Clips || !painter.IsOutsideClip(Box)) PaintChildren(painter);
        if (!paints) return;
        canvas.Save();
        canvas.ClipRect(painter.Pixels(DrawnArea));
        DrawOver(painter);
        canvas.Restore();
    }

    void PaintChildren(Painter painter)
    {
        var canvas = painter.Canvas;
        if (Clips)
        {
            canvas.Save();
            canvas.ClipRect(painter.Pixels(Box));
        }
        var (top, bottom) = SoftEdges;
        var isSoft = top > 0 || bottom > 0;
        if (isSoft) painter.BeginFade(1);
        foreach (var child in VisibleChildren)
            if (!child.IsLayer) child.Paint(painter);
        if (isSoft) painter.EndFade(Box, top, bottom);
        if (Clips) canvas.Restore();
    }

    /// <summary>Adds the area in which the element and its children can draw, in units of the layer.</summary>
    internal void AddBounds(ref SKRect bounds, SKRect clip)
    {
        if (Paints && Enabled && !Box.IsEmpty)
        {
            var area = ToLayer(DrawnArea);
            if (area.IntersectsWith(clip))
            {
                area.Intersect(clip);
                bounds = bounds.IsEmpty ? area : SKRect.Union(bounds, area);
            }
        }
        if (Clips) clip.Intersect(ToLayer(Box));
        foreach (var child in VisibleChildren)
            if (!child.IsLayer) child.AddBounds(ref bounds, clip);
    }

    /// <summary>Converts an area of the element to units of its layer, with all transforms between them applied.</summary>
    SKRect ToLayer(SKRect area)
    {
        for (var element = this; !element.IsLayer; element = element.Parent!)
            if (element.IsMoved) area = element.Movement(1).ToSkia().MapRect(area);
        return area;
    }

    // On the screen

    /// <summary>Maps this layer's pixels to the screen's. <see cref="Locate"/> updates it.</summary>
    internal Matrix3x2 ToScreen { get; private set; } = Matrix3x2.Identity;
    internal float ScreenAlpha { get; private set; } = 1;
    internal SKRect ScreenClip { get; private set; }
    internal bool IsReachable { get; private set; }

    /// <summary>Updates the layer's position on the screen. The layer around it must be located first.</summary>
    internal void Locate(float scale)
    {
        var matrix = Movement(scale);
        matrix.Translation += new Vector2(MathF.Floor(_spot.X * scale + 0.5f), MathF.Floor(_spot.Y * scale + 0.5f));
        var alpha = _alpha;
        var clip = Screen.Area;
        var reachable = BlocksPointer;
        var element = Parent;
        for (; element is not null; element = element.Parent)
        {
            if (element.Clips) clip.Intersect(element.ToScreenOf(element.Box, scale));
            // A window's veil is drawn below its inner layers, so these are faded instead.
            if (element is WindowFrame { IsVeiled: true }) alpha *= 1 - WindowFrame.Veil;
            if (element.IsLayer) break;
            if (element.IsMoved) matrix *= element.Movement(scale);
            alpha *= element._alpha;
            reachable &= element.BlocksPointer;
        }
        if (element is not null)
        {
            matrix *= element.ToScreen;
            alpha *= element.ScreenAlpha;
            reachable &= element.IsReachable;
            clip.Intersect(element.ScreenClip);
        }
        ToScreen = matrix;
        ScreenAlpha = alpha;
        ScreenClip = clip;
        IsReachable = reachable;
    }

    /// <summary>Maps the element's pixels in its layer to the screen's, with all transforms applied.</summary>
    Matrix3x2 MatrixToScreen(float scale)
    {
        var matrix = Matrix3x2.Identity;
        var element = this;
        for (; !element.IsLayer; element = element.Parent!)
            if (element.IsMoved) matrix *= element.Movement(scale);
        return matrix * element.ToScreen;
    }

    SKRect ToScreenOf(SKRect box, float scale)
    {
        var pixels = new SKRect(MathF.Floor(box.Left * scale + 0.5f), MathF.Floor(box.Top * scale + 0.5f),
            MathF.Floor(box.Right * scale + 0.5f), MathF.Floor(box.Bottom * scale + 0.5f));
        return MatrixToScreen(scale).ToSkia().MapRect(pixels);
    }

    /// <summary>The element's rectangle on the screen in pixels.</summary>
    public SKRect ScreenBox => ToScreenOf(Box, Screen.Scale);
    public Vector2 ScreenMiddle => new(ScreenBox.MidX, ScreenBox.MidY);

    /// <summary>Converts screen pixels to units from the element's top left corner.</summary>
    public Vector2 FromScreen(Vector2 pixels) => Matrix3x2.Invert(MatrixToScreen(Screen.Scale), out var inverse)
        ? Vector2.Transform(pixels, inverse) / Screen.Scale - new Vector2(Box.Left, Box.Top)
        : new(float.NaN);

    /// <summary>Whether a point of the screen lies in the element, with all transforms applied.</summary>
    public bool Contains(Vector2 pixels)
    {
        var point = FromScreen(pixels);
        return point.X >= 0 && point.Y >= 0 && point.X < Box.Width && point.Y < Box.Height;
    }

    // Pointer

    /// <summary>Whether the element, or another component of its node, handles pointer events.</summary>
    bool IsTarget
    {
        get
        {
            if (TakesPointer) return true;
            for (var i = 0; i < Node.Components.Count; i++)
                if (Node.Components[i] is IPointerTarget) return true;
            return false;
        }
    }

    /// <summary>The topmost element of this layer at a point in units.</summary>
    internal Element? Find(Vector2 point)
    {
        if (!BlocksPointer) return null;
        if (IsMoved && !IsLayer)
        {
            if (!Matrix3x2.Invert(Movement(1), out var inverse)) return null;
            point = Vector2.Transform(point, inverse);
        }
        var inside = Box.Contains(point.X, point.Y);
        if (Clips && !inside) return null;
        var children = VisibleChildren;
        for (var i = children.Length - 1; i >= 0; i--)
            if (!children[i].IsLayer && children[i].Find(point) is { } found) return found;
        return inside && Enabled && IsTarget ? this : null;
    }
}

static class SkiaMatrix
{
    public static SKMatrix ToSkia(this Matrix3x2 m) => new(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);
}
