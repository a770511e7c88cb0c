using System.Text.Json;
using System.Text.Json.Serialization;

namespace Talveria.Realm;

/// <summary>Holds state that is saved. Characters and accounts derive from it, and the realm has one of its own.</summary>
public class Keeper
{
    /// <summary>The state that subjects have used in this run, by class name.</summary>
    readonly Dictionary<string, object> _used = [];

    /// <summary>All state as JSON, as it was loaded or last saved.</summary>
    Dictionary<string, JsonElement> _json = [];

    /// <summary>The saved form. State that was not used in this run is written back as it was loaded.</summary>
    [JsonInclude]
    Dictionary<string, JsonElement> Subjects
    {
        get
        {
            foreach (var (name, state) in _used) _json[name] = JsonSerializer.SerializeToElement(state, Saved.Options);
            return _json;
        }
        set => _json = value;
    }

    /// <summary>Returns this keeper's only instance of a class; a new one at first. Its public members are saved under the class name.</summary>
    public T GetSaved<T>() where T : class, new()
    {
        var name = Subject<T>.Name;
        var losses = Saved.Losses;
        if (_used.TryGetValue(name, out var known)) return (T)known;
        var state = _json.TryGetValue(name, out var saved) ? Saved.Read<T>(saved) : null;
        if (Saved.Losses != losses) ReportLoss(name);
        state ??= new();
        _used[name] = state;
        return state;
    }

    private protected virtual void ReportLoss(string subject) => Log.Write($"Some of what was saved could not be read: {subject}.");

    /// <summary>Caches the name of a class, because <see cref="GetSaved"/> is called in every step and must not allocate.</summary>
    static class Subject<T>
    {
        public static readonly string Name = NameOf(typeof(T));
    }

    static string NameOf(Type type) => type.DeclaringType is { } outer ? $"{NameOf(outer)}.{type.Name}" : type.Name;
}
