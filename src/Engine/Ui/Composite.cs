using System.Numerics;
using System.Reflection;

namespace Talveria.Engine;

/// <summary>
/// An element made of others, which are named after the fields that hold them. The layout is built during construction, so the
/// fields can be used right after <c>new</c>. The layout knows the arguments of a primary constructor, but nothing that an
/// initialiser sets.
/// </summary>
public abstract class Composite : Element
{
    static readonly Dictionary<Type, FieldInfo[]> s_fields = [];

    bool _isBuilt;

    protected Composite()
    {
        Node.Name = GetType().Name;
        if (!IsBuiltLate) Build();
    }

    /// <summary>
    /// Whether the layout is built only when the element joins the game, or at <see cref="Build"/>. Then it also knows what
    /// constructor and initialiser set.
    /// </summary>
    protected virtual bool IsBuiltLate => false;

    /// <summary>The tree of elements, written as it is seen.</summary>
    protected abstract Element Layout();

    protected internal override void OnBuild() => Build();

    /// <summary>Makes sure that the fields of the layout are set.</summary>
    protected internal void Build()
    {
        if (_isBuilt) return;
        _isBuilt = true;
        var content = Layout();
        NameFields(content.Node);
        Add(content);
    }

    /// <summary>Names each element after its field. Elements of others, such as the window around a panel, keep their names.</summary>
    void NameFields(Node content)
    {
        foreach (var field in FieldsOf(GetType()))
        {
            // The field behind a property is called "<Property>k__BackingField".
            var name = field.Name is ['<', .. var rest] ? rest[..rest.IndexOf('>')] : field.Name;
            var value = field.GetValue(this);
            if (value is Element element) Name(element.Node, name);
            else if (value is Element[] elements)
                for (var i = 0; i < elements.Length; i++) Name(elements[i].Node, name + i);
        }

        void Name(Node node, string name)
        {
            var isAddedLater = node.Parent is null && !node.IsAlive;
            if (node != Node && (node.IsBelow(content) || isAddedLater)) node.Name = name;
        }
    }

    static FieldInfo[] FieldsOf(Type type)
    {
        if (s_fields.TryGetValue(type, out var known)) return known;
        var fields = new List<FieldInfo>();
        for (var level = type; level is not null && level != typeof(Composite); level = level.BaseType)
            foreach (var field in level.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                // An element that the constructor was given, in a field like "<window>P", belongs to somebody else.
                if (!field.Name.EndsWith(">P", StringComparison.Ordinal)
                    && (field.FieldType.IsAssignableTo(typeof(Element)) || field.FieldType.IsAssignableTo(typeof(Element[]))))
                    fields.Add(field);
        return s_fields[type] = [.. fields];
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var size = Vector2.Zero;
        foreach (var child in Shown) size = Vector2.Max(size, child.Measure(room));
        return size;
    }
}
