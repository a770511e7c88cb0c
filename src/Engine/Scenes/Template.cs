using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using System.Text.Json;

namespace Talveria.Engine;

/// <summary>The default asset of a property, for content that doesn't set one.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class DefaultAssetAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>
/// A tree of nodes and components, read from a downloaded JSON file. The file can only create registered component types and set their
/// public properties. Everything else is skipped and logged.
/// </summary>
public sealed class Template
{
    const int MaxNodes = 20_000, MaxComponents = 20_000, MaxParticles = 100_000;

    /// <summary>The most skipped names and values that are logged.</summary>
    const int MaxSkipped = 1000;

    static readonly Dictionary<string, Type> s_types = [];
    static readonly HashSet<string> s_skipped = [];

    static Template()
    {
        Game.OnRestart(static () => { lock (s_skipped) s_skipped.Clear(); });
        Register<Model>();
        Register<Animator>();
        Register<Collider>();
        Register<Lamp>();
        Register<Decal>();
        Register<SpriteRenderer>();
        Register<Emitter>();
        Register<Ribbon>();
        Register<Trail>();
        Register<Light>();
        Register<Ground>();
        Register<Water>();
        Register<Props>();
        Register<Camera>();
    }

    /// <summary>Allows templates to create this type of component.</summary>
    public static void Register<T>() where T : Component, new()
    {
        lock (s_types) s_types[typeof(T).Name] = typeof(T);
    }

    /// <summary>Allows this type of component and all types in its assembly that derive from it.</summary>
    public static void RegisterKinds<T>() where T : Component
    {
        lock (s_types)
            foreach (var type in typeof(T).Assembly.GetExportedTypes())
                if (!type.IsAbstract && type.IsAssignableTo(typeof(T))) s_types[type.Name] = type;
    }

    sealed record Part(Type Type, List<(PropertyInfo Property, object? Value)> Values);
    sealed record Branch(string Name, Vector3 Position, Vector3 Rotation, Vector3 Scale, bool Active, int Layer, List<Part> Parts, List<Branch> Children);

    /// <summary>
    /// A reference to another node of the tree, or to a component there. It is resolved when the tree is created. Only a component's
    /// own property can hold one, not a list or record.
    /// </summary>
    sealed record Link(string Path);

    readonly Bundle _home;
    readonly Branch _top;
    int _nodes, _components, _particles;

    Template(Bundle home, JsonElement json, string name)
    {
        _home = home;
        _top = ReadNode(json, name);
    }

    /// <summary>
    /// Reads a template and returns a function that creates a new copy of its tree. Invalid JSON throws <see cref="InvalidDataException"/>.
    /// </summary>
    public static Func<Node> Read(Bundle home, string name, byte[] file)
    {
        try
        {
            using var json = JsonDocument.Parse(file, new JsonDocumentOptions { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true });
            return new Template(home, json.RootElement, name).Make;
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException)
        {
            throw new InvalidDataException($"The template \"{name}\" is damaged: {e.Message}", e);
        }
    }

    // Reading

    Branch ReadNode(JsonElement json, string name)
    {
        AddToTotals(nodes: 1);
        var parts = new List<Part>();
        foreach (var component in List(json, "components"))
            if (ReadComponent(component) is { } part) parts.Add(part);
        var children = List(json, "children").Select(child => ReadNode(child, "")).ToList();
        var position = Vector(json, "position") ?? default;
        var rotation = Vector(json, "rotation") ?? default;
        var scale = Vector(json, "scale") ?? Vector3.One;
        var isActive = !json.TryGetProperty("active", out var active) || active.ValueKind != JsonValueKind.False;
        var layer = json.TryGetProperty("layer", out var value) && value.TryGetInt32(out var number) ? Math.Clamp(number, 0, 31) : 0;
        return new Branch(Text(json, "name") ?? name, position, rotation, scale, isActive, layer, parts, children);
    }

    /// <summary>Adds to the totals of the tree, and throws if they exceed a limit.</summary>
    void AddToTotals(int nodes = 0, int components = 0, int particles = 0)
    {
        _nodes += nodes;
        _components += components;
        _particles += particles;
        if (_nodes > MaxNodes || _components > MaxComponents || _particles > MaxParticles)
            throw new InvalidDataException("The template holds too many nodes, components or particles.");
    }

    static IEnumerable<JsonElement> List(JsonElement json, string name) =>
        json.TryGetProperty(name, out var list) && list.ValueKind == JsonValueKind.Array ? list.EnumerateArray() : [];

    static string? Text(JsonElement json, string name) =>
        json.TryGetProperty(name, out var value) && value.ValueKind == JsonValueKind.String ? value.GetString() : null;

    Vector3? Vector(JsonElement json, string name) => json.TryGetProperty(name, out var value) ? (Vector3?)Convert(value, typeof(Vector3)) : null;

    Part? ReadComponent(JsonElement json)
    {
        var name = Text(json, "type") ?? "";
        Type? type;
        lock (s_types) type = s_types.GetValueOrDefault(name);
        if (type is null)
        {
            LogSkipped($"component \"{name}\"");
            return null;
        }
        var values = ReadProperties(json, type);
        AddToTotals(components: 1, particles: type == typeof(Emitter) ? CountParticles(values) : 0);
        foreach (var property in type.GetProperties())
        {
            if (property.GetCustomAttribute<DefaultAssetAttribute>() is not { } standard) continue;
            var isNamed = values.Exists(value => value.Property.Name == property.Name);
            if (!isNamed) values.Add((property, Assets.Get(property.PropertyType, _home, standard.Name)));
        }
        return new Part(type, values);
    }

    /// <summary>The number of particles that an emitter will have at once. If the JSON sets the count twice, the last value applies.</summary>
    static int CountParticles(List<(PropertyInfo Property, object? Value)> emitter)
    {
        var count = emitter.FindLast(static value => value.Property.Name == nameof(Emitter.Count)).Value;
        return count is int particles ? Math.Clamp(particles, 0, Emitter.MaxParticles) : new Emitter().Count;
    }

    List<(PropertyInfo Property, object? Value)> ReadProperties(JsonElement json, Type type)
    {
        var values = new List<(PropertyInfo, object?)>();
        foreach (var field in json.EnumerateObject())
        {
            if (field.Name is "type") continue;
            var property = type.GetProperty(field.Name, BindingFlags.Public | BindingFlags.Instance | BindingFlags.IgnoreCase);
            // Of the properties that all components share, content may only set Enabled.
            var isReserved = property?.DeclaringType == typeof(Component) && property.Name != nameof(Component.Enabled);
            if (property is not { SetMethod.IsPublic: true } || isReserved)
            {
                LogSkipped($"property \"{field.Name}\" of {type.Name}");
                continue;
            }
            if (Convert(field.Value, property.PropertyType) is { } value) values.Add((property, value));
            else LogSkipped($"value of \"{field.Name}\" of {type.Name}: {Short(field.Value)}");
        }
        return values;
    }

    static string Short(JsonElement value)
    {
        var text = value.GetRawText();
        return text.Length > 60 ? text[..60] + "..." : text;
    }

    static void LogSkipped(string what)
    {
        lock (s_skipped)
            if (s_skipped.Count < MaxSkipped && s_skipped.Add(what)) Log.Write($"Content asks for something unknown, skipped: {what}");
    }

    /// <summary>Converts a JSON value to the type of a property. Returns null if it doesn't fit.</summary>
    object? Convert(JsonElement value, Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (value.ValueKind == JsonValueKind.String) return ConvertText(value.GetString()!, type);
        if (value.ValueKind is JsonValueKind.True or JsonValueKind.False) return type == typeof(bool) ? value.GetBoolean() : null;
        if (value.ValueKind == JsonValueKind.Number) return ConvertNumber(value.GetDouble(), type);
        if (value.ValueKind == JsonValueKind.Object) return ConvertRecord(value, type);
        if (value.ValueKind != JsonValueKind.Array) return null;
        var size = VectorSize(type);
        if (size > 0) return ConvertVector(value, size);
        if (ItemType(type) is not { } itemType) return null;
        var items = value.EnumerateArray().Select(item => Convert(item, itemType)).ToArray();
        if (Array.Exists(items, static item => item is null or Link)) return null;
        var array = Array.CreateInstance(itemType, items.Length);
        for (var i = 0; i < items.Length; i++) array.SetValue(items[i], i);
        return type.IsArray ? array : Activator.CreateInstance(type, array);
    }

    /// <summary>The type of the items in an array or a list; null for all other types.</summary>
    static Type? ItemType(Type type)
    {
        if (type.IsArray) return type.GetElementType();
        var isList = type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>);
        return isList ? type.GetGenericArguments()[0] : null;
    }

    object? ConvertText(string text, Type type)
    {
        if (type == typeof(string)) return text;
        if (type == typeof(Color)) return Color.TryParse(text, out var color) ? color : null;
        if (type.IsEnum) return Enum.TryParse(type, text, ignoreCase: true, out var value) && Enum.IsDefined(type, value) ? value : null;
        if (type == typeof(Node) || type.IsAssignableTo(typeof(Component))) return new Link(text);
        if (!Assets.IsAsset(type)) return null;
        var asset = Assets.Get(type, _home, text);
        // Everything in a referenced template counts towards the limits of this one.
        if (asset is Func<Node> { Target: Template other }) AddToTotals(other._nodes, other._components, other._particles);
        return asset;
    }

    static object? ConvertNumber(double number, Type type)
    {
        if (type.IsEnum)
        {
            // A larger number could overflow to the value of a member.
            if (Math.Abs(number) > sbyte.MaxValue) return null;
            var member = Enum.ToObject(type, (int)number);
            return Enum.IsDefined(type, member) ? member : null;
        }
        if (type == typeof(float)) return float.IsFinite((float)number) ? (float)number : null;
        if (type == typeof(double)) return number;
        if (!type.IsPrimitive || type == typeof(bool) || type == typeof(char)) return null;
        try { return System.Convert.ChangeType(number, type, CultureInfo.InvariantCulture); }
        catch (OverflowException) { return null; }
    }

    object? ConvertRecord(JsonElement value, Type type)
    {
        if (type.IsAbstract || type.IsPrimitive) return null;
        if (type.IsAssignableTo(typeof(Component)) || Assets.IsAsset(type)) return null;
        var isOurs = type.Namespace?.StartsWith("Talveria", StringComparison.Ordinal) == true;
        if (!isOurs) return null;
        if (!type.IsValueType && type.GetConstructor([]) is null) return null;
        var record = Activator.CreateInstance(type)!;
        foreach (var (property, part) in ReadProperties(value, type))
            if (part is not Link) property.SetValue(record, part);
        return record;
    }

    /// <summary>How many numbers a type of vector has; 0 for all other types.</summary>
    static int VectorSize(Type type)
    {
        if (type == typeof(Vector2)) return 2;
        if (type == typeof(Vector3)) return 3;
        return type == typeof(Vector4) ? 4 : 0;
    }

    static object? ConvertVector(JsonElement value, int size)
    {
        if (value.GetArrayLength() != size) return null;
        Span<float> numbers = stackalloc float[4];
        for (var i = 0; i < size; i++)
        {
            if (value[i].ValueKind != JsonValueKind.Number) return null;
            numbers[i] = (float)value[i].GetDouble();
            if (!float.IsFinite(numbers[i])) return null;
        }
        return size switch
        {
            2 => new Vector2(numbers[0], numbers[1]),
            3 => new Vector3(numbers[0], numbers[1], numbers[2]),
            _ => new Vector4(numbers[0], numbers[1], numbers[2], numbers[3]),
        };
    }

    // Creating

    Node Make()
    {
        var links = new List<(Component, PropertyInfo, Link)>();
        var node = Make(_top, links);
        foreach (var (component, property, link) in links)
        {
            var target = Find(node, link.Path);
            object? value = property.PropertyType == typeof(Node) ? target : target?.Components.FirstOrDefault(property.PropertyType.IsInstanceOfType);
            if (value is null) LogSkipped($"node \"{link.Path}\"");
            else property.SetValue(component, value);
        }
        return node;
    }

    /// <summary>Finds a node by its path below the top node. An empty path is the top node itself.</summary>
    static Node? Find(Node top, string path)
    {
        if (path == "") return top;
        Node? node = top;
        foreach (var name in path.Split('/')) node = node?.Children.FirstOrDefault(child => child.Name == name);
        return node;
    }

    static Node Make(Branch branch, List<(Component, PropertyInfo, Link)> links)
    {
        const float Degree = MathF.PI / 180;
        var turn = branch.Rotation * Degree;
        var node = new Node(branch.Name)
        {
            LocalPosition = branch.Position,
            LocalRotation = Quaternion.CreateFromYawPitchRoll(turn.Y, turn.X, turn.Z),
            LocalScale = branch.Scale,
            Active = branch.Active,
            Layer = branch.Layer,
        };
        foreach (var part in branch.Parts)
        {
            var component = (Component)Activator.CreateInstance(part.Type)!;
            foreach (var (property, value) in part.Values)
            {
                if (value is Link link) links.Add((component, property, link));
                // Lists are copied, so that no two copies of the tree share one.
                else if (value is IList and not Array) property.SetValue(component, Activator.CreateInstance(value.GetType(), value));
                else if (value is not null) property.SetValue(component, value);
            }
            node.Add(component);
        }
        foreach (var child in branch.Children) node.Add(Make(child, links));
        return node;
    }
}
