namespace Talveria.Engine;

/// <summary>
/// The layers in the order in which they are drawn: by <see cref="Element.Order"/>, equals as in the tree, each before those inside it.
/// In a fight some come and go in every frame, so only what has changed is sorted in again.
/// </summary>
static class LayerOrder
{
    static readonly HashSet<Element> s_changed = [];

    /// <summary>Inner layers that <see cref="InsertWithInner"/> is about to insert. Each call sorts its own at the end.</summary>
    static readonly List<Element> s_sorting = [];

    /// <summary>The elements that stand directly on the screen.</summary>
    public static List<Element> Roots { get; } = [];
    public static List<Element> All { get; } = [];

    /// <summary>Takes note that a layer in or around the element has come or gone, or has another place among the rest.</summary>
    public static void Changed(Element element)
    {
        if (!element.Node.IsAlive) return;
        while (element.Parent is { } around) element = around;
        s_changed.Add(element);
    }

    public static void Update()
    {
        if (s_changed.Count == 0) return;
        // All leave first, for the search below needs a sound order.
        foreach (var top in s_changed)
        {
            if (top.Layer.PlacesInOrder == 0) continue;
            Roots.RemoveAt(PlaceIn(Roots, top));
            All.RemoveRange(PlaceIn(All, top), top.Layer.PlacesInOrder);
            top.Layer.PlacesInOrder = 0;
        }
        foreach (var top in s_changed)
            if (StandsOnScreen(top)) Insert(top);
        s_changed.Clear();
    }

    public static void Reset()
    {
        foreach (var root in Roots) root.Layer.PlacesInOrder = 0;
        Roots.Clear();
        All.Clear();
        s_changed.Clear();
    }

    static int PlaceIn(List<Element> layers, Element layer)
    {
        var place = 0;
        while (layers[place] != layer) place++;
        return place;
    }

    static bool StandsOnScreen(Element element)
    {
        if (!element.IsOn) return false;
        var node = element.Node;
        while (node.Parent is { Element: null } above) node = above;
        return node == Game.Root;
    }

    static void Insert(Element root)
    {
        var place = 0;
        var end = Roots.Count;
        while (place < end)
        {
            var middle = (place + end) / 2;
            var other = Roots[middle];
            var comesBefore = other.Order == root.Order ? other.Node.ComesBefore(root.Node) : other.Order < root.Order;
            if (comesBefore) place = middle + 1;
            else end = middle;
        }
        var first = place < Roots.Count ? PlaceIn(All, Roots[place]) : All.Count;
        Roots.Insert(place, root);
        root.Layer.PlacesInOrder = InsertWithInner(root, first) - first;
    }

    /// <summary>Inserts a layer and all that lie inside it, and returns the place behind the last one.</summary>
    static int InsertWithInner(Element layer, int place)
    {
        All.Insert(place++, layer);
        var first = s_sorting.Count;
        FindInner(layer, first);
        for (var i = first; i < s_sorting.Count; i++) place = InsertWithInner(s_sorting[i], place);
        s_sorting.RemoveRange(first, s_sorting.Count - first);
        return place;
    }

    /// <summary>Adds the nearest layers inside an element to <see cref="s_sorting"/>, sorted from <paramref name="first"/> on.</summary>
    static void FindInner(Element element, int first)
    {
        foreach (var child in element.Shown)
        {
            if (!child.IsLayer) FindInner(child, first);
            else if (child.IsOn)
            {
                var place = s_sorting.Count;
                while (place > first && s_sorting[place - 1].Order > child.Order) place--;
                s_sorting.Insert(place, child);
            }
        }
    }
}
