using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace Talveria.Realm;

/// <summary>The JSON format of saved data. Reading skips what is damaged.</summary>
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
        Converters = { new LenientList<Account>(), new LenientList<Character>(), new LenientList<Belonging>(), new LenientList<Worn>() },
    };

    /// <summary>Counts the damaged parts that were read on this thread.</summary>
    public static int Losses => s_losses;

    /// <summary>Reads an object. One damaged member is skipped; with more of them, the result is null.</summary>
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

    // Saves members with a value of their own, even without a setter. Skips those that are computed.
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
        // A Thing has many members, so only those that are set are saved.
        foreach (var member in type.Properties.Where(static member => member.Name != nameof(Thing.Id)))
        {
            var unset = member.Get!(new Thing(0));
            member.ShouldSerialize = (_, value) => !Equals(value, unset) && value is not System.Collections.ICollection { Count: 0 };
        }
    }

    /// <summary>Reads a list without its damaged entries.</summary>
    sealed class LenientList<T> : JsonConverter<List<T>>
    {
        public override List<T> Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            JsonElement.ParseValue(ref reader) is { ValueKind: JsonValueKind.Array } list
                ? [.. list.EnumerateArray().Select(static entry => Saved.Read(entry, typeof(T))).OfType<T>()]
                : throw new JsonException();

        public override void Write(Utf8JsonWriter writer, List<T> list, JsonSerializerOptions options) =>
            JsonSerializer.Serialize<IEnumerable<T>>(writer, list, options);
    }
}
