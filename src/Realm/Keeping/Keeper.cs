using System.Text.Json;
using System.Text.Json.Serialization;

namespace Talveria.Realm;

/// <summary>Keeps what must outlive a run. Each character and account is a keeper, and the realm has one.</summary>
public class Keeper
{
    /// <summary>What subjects have asked for in this run, by the name of its class.</summary>
    readonly Dictionary<string, object> _taken = [];

    /// <summary>What an earlier run has saved, under the same names.</summary>
    Dictionary<string, JsonElement> _written = [];

    /// <summary>All that is kept, as it is saved. Whatever no subject has asked for in this run is written back as it was read.</summary>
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
        var name = Subject<T>.Name;
        var losses = Saved.Losses;
        if (_taken.TryGetValue(name, out var known)) return (T)known;
        var state = _written.TryGetValue(name, out var saved) ? Saved.Read<T>(saved) : null;
        if (Saved.Losses != losses) Lament($"Some of what was saved could not be read: {name}.");
        state ??= new();
        _taken[name] = state;
        return state;
    }

    private protected virtual void Lament(string loss) => Log.Write(loss);

    /// <summary>Remembers the name of a class: subjects ask for what is kept at every step, which must cost no memory.</summary>
    static class Subject<T>
    {
        public static readonly string Name = NameOf(typeof(T));
    }

    static string NameOf(Type type) => type.DeclaringType is { } outer ? $"{NameOf(outer)}.{type.Name}" : type.Name;
}
