using System.Numerics;

namespace Talveria.Client.Ui;

/// <summary>Places the nodes of a tree on a grid, from left to right, and draws the links between them.</summary>
/// <param name="pitch">The distance from one node to the next, across and down.</param>
public sealed class TreeLayout(Vector2 pitch) : Stack
{
    readonly List<(Element From, Element To, bool IsLit)> _links = [];

    public T Put<T>(T node, float column, float row) where T : Element
    {
        node.Place = Place.At(column * pitch.X, row * pitch.Y);
        return Add(node);
    }

    /// <summary>Adds or replaces the link between two nodes.</summary>
    /// <param name="isLit">Whether the first node has the level that the second requires.</param>
    public void Link(Element from, Element to, bool isLit)
    {
        _links.RemoveAll(link => link.From == from && link.To == to);
        _links.Add((from, to, isLit));
        Redraw();
    }

    public void Clear()
    {
        DestroyChildren();
        ClearLinks();
    }

    public void ClearLinks()
    {
        _links.Clear();
        Redraw();
    }

    protected override void Draw(Painter painter)
    {
        foreach (var (from, to, isLit) in _links)
        {
            var a = new Vector2(from.Box.MidX, from.Box.MidY);
            var b = new Vector2(to.Box.MidX, to.Box.MidY);
            var color = isLit ? Theme.Amber : Theme.Line;
            painter.Line(a, b, color, 2);
            painter.Lozenge((a + b) / 2, 10, color);
        }
    }
}

/// <summary>An item surrounded by its sockets, clockwise from the top. Links to filled sockets are amber.</summary>
public sealed class SocketRing : Stack
{
    readonly Slot[] _sockets;
    readonly float _radius;

    /// <param name="sockets">Slots of any kind, usually five.</param>
    public SocketRing(Slot centre, IEnumerable<Slot> sockets, float radius = 123)
    {
        _sockets = [.. sockets];
        _radius = radius;
        var side = 2 * radius + _sockets.Select(static socket => socket.Width).DefaultIfEmpty().Max();
        Size = (side, side);
        Add(centre).Place = Place.On(Corner.Centre);
        foreach (var (i, socket) in _sockets.Index())
        {
            Add(socket).Place = Place.On(Corner.Centre, MathF.Round(OffsetOf(i).X), MathF.Round(OffsetOf(i).Y));
            socket.Art.SpriteChanged = Redraw;
            // Clearing a slot only hides its sprite, which does not call SpriteChanged.
            if (socket is UIItemSlot slot)
            {
                slot.OnAssign += _ => Redraw();
                slot.OnUnassign += _ => Redraw();
            }
        }
    }

    Vector2 OffsetOf(int socket)
    {
        var (sin, cos) = MathF.SinCos(MathF.Tau * socket / _sockets.Length);
        return new Vector2(sin, -cos) * _radius;
    }

    protected override void Draw(Painter painter)
    {
        var centre = new Vector2(Box.MidX, Box.MidY);
        painter.Ring(centre, _radius, Theme.LineHigh.Fade(.5f));
        // Lines from each socket to the next but one form a star.
        for (var i = 0; i < _sockets.Length; i++) painter.Line(centre + OffsetOf(i), centre + OffsetOf(i + 2), Theme.LineHigh.Fade(.3f), 1);
        for (var i = 0; i < _sockets.Length; i++)
        {
            var color = _sockets[i].IsEmpty ? Theme.LineHigh.Fade(.5f) : Theme.Amber;
            painter.Line(centre, centre + OffsetOf(i), color, 2);
        }
    }
}
