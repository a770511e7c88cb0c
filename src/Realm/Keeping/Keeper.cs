using System.Text.Json;
using System.Text.Json.Serialization;

namespace Talveria.Realm;

/// <summary>A character, an account or the realm: subjects leave with it whatever must outlive a run.</summary>
public class Keeper
{
    readonly Dictionary<string, object> _taken = [];
    Dictionary<string, JsonElement> _written = [];

    /// <summary>What nobody has asked for in this run is written back as it was read.</summary>
    [JsonInclude]
    Dictionary<string, JsonElement> Subjects
    {
        get
        {
            foreach (var (name, state) in _taken) _written[name] = JsonSerializer.SerializeToElement(state, Saved.Options);
            return _written;
        }
        set => _written = value;
    }

    /// <summary>The one object of a class, new at first. Its public properties and fields are saved, under the name of the class.</summary>
    public T Kept<T>() where T : class, new()
    {
        if (_taken.TryGetValue(NameOf(typeof(T)), out var known)) return (T)known;
        var state = _written.TryGetValue(NameOf(typeof(T)), out var saved) ? Saved.Read<T>(saved) : null;
        return (T)(_taken[NameOf(typeof(T))] = state ?? new());
    }

    static string NameOf(Type type) => type.DeclaringType is { } outer ? $"{NameOf(outer)}.{type.Name}" : type.Name;
}
