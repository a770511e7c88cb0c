namespace Talveria.Engine;

/// <summary>
/// All layers in drawing order: by <see cref="Element.Order"/>, then by position in the tree, and each before the layers inside it.
/// In a fight, layers are added and removed in every frame, so only changed ones are sorted again.
/// </summary>
static class LayerOrder
{
    static readonly HashSet<Element> s_changed = [];

    /// <summary>The inner layers that <see cref="InsertWithInner"/> is inserting. Each nested call adds its own at the end.</summary>
    static readonly List<Element> s_sorting = [];

    /// <summary>The visible elements without a parent element.</summary>
    public static List<Element> Roots { get; } = [];
    public static List<Element> All { get; } = [];

    /// <summary>Call this after layers at or below the element were added, hidden or reordered, and before it leaves its parent.</summary>
    public static void Changed(Element element)
    {
        if (!element.Node.IsAlive) return;
        while (element.Parent is { } around) element = around;
        s_changed.Add(element);
    }

    public static void Update()
    {
        if (s_changed.Count == 0) return;
        // All are removed first, because the binary search in Insert needs a sorted list.
        foreach (var top in s_changed)
        {
            if (top.Layer.EntryCount == 0) continue;
            Roots.Remove(top);
            All.RemoveRange(All.IndexOf(top), top.Layer.EntryCount);
            top.Layer.EntryCount = 0;
        }
        foreach (var top in s_changed)
            if (IsOnScreen(top)) Insert(top);
        s_changed.Clear();
    }

    public static void Reset()
    {
        foreach (var root in Roots) root.Layer.EntryCount = 0;
        Roots.Clear();
        All.Clear();
        s_changed.Clear();
    }

    static bool IsOnScreen(Element element)
    {
        if (!element.IsOn) return false;
        var node = element.Node;
        while (node.Parent is { Element: null } above) node = above;
        return node == Game.Root;
    }

    static void Insert(Element root)
    {
        var index = 0;
        var end = Roots.Count;
        while (index < end)
        {
            var middle = (index + end) / 2;
            var other = Roots[middle];
            var comesBefore = other.Order == root.Order ? other.Node.ComesBefore(root.Node) : other.Order < root.Order;
            if (comesBefore) index = middle + 1;
            else end = middle;
        }
        var first = index < Roots.Count ? All.IndexOf(Roots[index]) : All.Count;
        Roots.Insert(index, root);
        root.Layer.EntryCount = InsertWithInner(root, first) - first;
    }

    /// <summary>Inserts a layer and all layers inside it, and returns the index after the last one.</summary>
    static int InsertWithInner(Element layer, int index)
    {
        All.Insert(index++, layer);
        var first = s_sorting.Count;
        FindInner(layer, first);
        for (var i = first; i < s_sorting.Count; i++) index = InsertWithInner(s_sorting[i], index);
        s_sorting.RemoveRange(first, s_sorting.Count - first);
        return index;
    }

    /// <summary>Adds the nearest layers inside an element to <see cref="s_sorting"/>, sorted from <paramref name="first"/> on.</summary>
    static void FindInner(Element element, int first)
    {
        foreach (var child in element.VisibleChildren)
        {
            if (!child.IsLayer) FindInner(child, first);
            else if (child.IsOn)
            {
                var index = s_sorting.Count;
                while (index > first && s_sorting[index - 1].Order > child.Order) index--;
                s_sorting.Insert(index, child);
            }
        }
    }
}
