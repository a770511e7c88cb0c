using System.Numerics;
using System.Reflection;

namespace Talveria.Engine;

/// <summary>
/// An element composed of others, each named after the field that holds it. <see cref="Layout"/> runs in the base constructor, so
/// the fields can be used right after <c>new</c>. It can use the parameters of a primary constructor, but no property that an object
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
    /// Whether <see cref="Layout"/> runs only when the element joins the game, or at <see cref="Build"/>. It can then use
    /// everything that the constructor and the object initialiser set.
    /// </summary>
    protected virtual bool IsBuiltLate => false;

    /// <summary>Creates the tree of child elements.</summary>
    protected abstract Element Layout();

    protected internal override void OnBuild() => Build();

    /// <summary>Runs <see cref="Layout"/> unless it has already run.</summary>
    protected internal void Build()
    {
        if (_isBuilt) return;
        _isBuilt = true;
        var content = Layout();
        NameFields(content.Node);
        Add(content);
    }

    /// <summary>Names each element after its field. Elements from outside the layout, such as the window around a panel, keep their names.</summary>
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
            if (node != Node && (node.IsSameOrBelow(content) || isAddedLater)) node.Name = name;
        }
    }

    static FieldInfo[] FieldsOf(Type type)
    {
        if (s_fields.TryGetValue(type, out var known)) return known;
        var fields = new List<FieldInfo>();
        for (var level = type; level is not null && level != typeof(Composite); level = level.BaseType)
            foreach (var field in level.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                // A field like "<window>P" holds a constructor parameter, whose element belongs to another layout.
                if (!field.Name.EndsWith(">P", StringComparison.Ordinal)
                    && (field.FieldType.IsAssignableTo(typeof(Element)) || field.FieldType.IsAssignableTo(typeof(Element[]))))
                    fields.Add(field);
        return s_fields[type] = [.. fields];
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var size = Vector2.Zero;
        foreach (var child in VisibleChildren) size = Vector2.Max(size, child.Measure(room));
        return size;
    }
}
