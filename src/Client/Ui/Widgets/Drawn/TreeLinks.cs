using System.Numerics;

namespace Talveria.Client.Ui;

/// <summary>The nodes of a tree at their places, and the links between them. The tree grows from left to right.</summary>
/// <param name="pitch">From the middle of one node to that of the next, across and down.</param>
public sealed class TreeLinks(Vector2 pitch) : Stack
{
    readonly List<(Element From, Element To, bool IsLit)> _links = [];

    public T Put<T>(T node, float column, float row) where T : Element
    {
        node.Place = Place.At(column * pitch.X, row * pitch.Y);
        return Add(node);
    }

    /// <summary>Links two nodes, or changes their link. It is lit when the first has the level that the second needs.</summary>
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

/// <summary>An item in a ring of its sockets, the first one at the top. The link of a filled socket is amber.</summary>
public sealed class SocketRing : Stack
{
    readonly Slot[] _sockets;
    readonly float _radius;

    /// <param name="sockets">Slots of any kind; five, as a rule.</param>
    public SocketRing(Slot centre, IEnumerable<Slot> sockets, float radius = 123)
    {
        _sockets = [.. sockets];
        _radius = radius;
        var side = 2 * radius + _sockets.Select(static socket => socket.Width).DefaultIfEmpty().Max();
        Size = (side, side);
        Add(centre).Place = Place.On(Corner.Centre);
        foreach (var (i, socket) in _sockets.Index())
        {
            Add(socket).Place = Place.On(Corner.Centre, MathF.Round(Way(i).X), MathF.Round(Way(i).Y));
            socket.Art.SpriteChanged = Redraw;
            // An emptied slot only hides its sprite, so SpriteChanged says nothing.
            if (socket is UIItemSlot slot)
            {
                slot.OnAssign += _ => Redraw();
                slot.OnUnassign += _ => Redraw();
            }
        }
    }

    Vector2 Way(int socket)
    {
        var (sin, cos) = MathF.SinCos(MathF.Tau * socket / _sockets.Length);
        return new Vector2(sin, -cos) * _radius;
    }

    protected override void Draw(Painter painter)
    {
        var centre = new Vector2(Box.MidX, Box.MidY);
        painter.Ring(centre, _radius, Theme.LineHigh.Fade(.5f));
        // Lines from each socket to the next but one draw a star.
        for (var i = 0; i < _sockets.Length; i++) painter.Line(centre + Way(i), centre + Way(i + 2), Theme.LineHigh.Fade(.3f), 1);
        for (var i = 0; i < _sockets.Length; i++) painter.Line(centre, centre + Way(i), _sockets[i].IsEmpty ? Theme.LineHigh.Fade(.5f) : Theme.Amber, 2);
    }
}
