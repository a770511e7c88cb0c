using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Talveria.Realm;

/// <summary>How the realm writes things down, and reads what can still be read of them.</summary>
static class Saved
{
    [ThreadStatic] static int s_losses;

    public static JsonSerializerOptions Options { get; } = new()
    {
        IncludeFields = true,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { ChooseMembers } },
        Converters = { new Sieve<Account>(), new Sieve<Character>(), new Sieve<Belonging>(), new Sieve<Worn>() },
    };

    /// <summary>Rises with every part that this thread could not read.</summary>
    public static int Losses => s_losses;

    /// <summary>Reads an object, if need be without the one member that can't be read. With more such members the result is null.</summary>
    public static T? Read<T>(JsonElement saved) where T : class => (T?)Read(saved, typeof(T));

    static object? Read(JsonElement saved, Type type)
    {
        if (Try(() => saved.Deserialize(type, Options)) is { } whole) return whole;
        s_losses++;
        if (saved.ValueKind != JsonValueKind.Object) return null;
        return saved.EnumerateObject().Select(member => Try(() => ReadWithout(member.Name))).FirstOrDefault(static rest => rest is not null);

        object? ReadWithout(string member)
        {
            var rest = JsonObject.Create(saved)!;
            rest.Remove(member);
            return rest.Deserialize(type, Options);
        }

        static object? Try(Func<object?> read)
        {
            try { return read(); }
            catch (Exception e) when (e is JsonException or ArgumentException or InvalidOperationException) { return null; }
        }
    }

    // Members that hold a value are saved and read back, with or without a setter. Members that are only worked out are left out.
    static void ChooseMembers(JsonTypeInfo type)
    {
        foreach (var member in type.Properties.Where(static member => member is { Get: not null, Set: null }).ToList())
        {
            var field = member.AttributeProvider as FieldInfo
                ?? member.DeclaringType.GetField($"<{member.Name}>k__BackingField", BindingFlags.Instance | BindingFlags.NonPublic);
            if (field is null) type.Properties.Remove(member);
            else member.Set = field.SetValue;
        }
        if (type.Type != typeof(Thing)) return;
        // Of its many members, a thing saves only those that are set.
        foreach (var member in type.Properties.Where(static member => member.Name != nameof(Thing.Id)))
        {
            var unset = member.Get!(new Thing(0));
            member.ShouldSerialize = (_, value) => !Equals(value, unset) && value is not System.Collections.ICollection { Count: 0 };
        }
    }

    /// <summary>A list in which an entry that can't be read costs no other.</summary>
    sealed class Sieve<T> : JsonConverter<List<T>>
    {
        public override List<T> Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            JsonElement.ParseValue(ref reader) is { ValueKind: JsonValueKind.Array } list
                ? [.. list.EnumerateArray().Select(static entry => Saved.Read(entry, typeof(T))).OfType<T>()]
                : throw new JsonException();

        public override void Write(Utf8JsonWriter writer, List<T> list, JsonSerializerOptions options) =>
            JsonSerializer.Serialize<IEnumerable<T>>(writer, list, options);
    }
}
