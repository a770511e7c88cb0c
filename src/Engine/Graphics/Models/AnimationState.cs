namespace Talveria.Engine;

/// <summary>A state of an animator: which clip plays, whether it loops, and what follows.</summary>
public sealed class AnimationState
{
    internal AnimationState(string name, Clip? clip, bool loops, string next)
    {
        Clip = clip;
        Loops = loops;
        Hash = HashOf(name);
        Next = next == "" ? 0 : HashOf(next);
    }

    public int Hash { get; }

    /// <summary>Without looping, the model stays in the clip's last pose.</summary>
    public bool Loops { get; }

    /// <summary>Hash of the state that follows when the clip has ended; 0 for none.</summary>
    public int Next { get; }

    /// <summary>Seconds at speed 1.</summary>
    public float Length => Clip?.Length ?? 0;

    internal Clip? Clip { get; }

    /// <summary>The hash of a state's name. It is above a billion, so that it cannot be mistaken for the number of an action.</summary>
    public static int HashOf(string name)
    {
        var hash = 0xFFFFFFFF;
        foreach (var letter in name)
        {
            hash ^= letter;
            for (var bit = 0; bit < 16; bit++) hash = (hash & 1) != 0 ? hash >> 1 ^ 0xEDB88320 : hash >> 1;
        }
        return (int)(hash & 0x3FFFFFFF | 0x40000000);
    }

    internal static AnimationState[] ReadTable(string text, Clip[] clips)
    {
        var clipsByName = clips.ToLookup(static clip => clip.Name);
        var states = new List<AnimationState>();
        foreach (var fields in Table.Lines(text))
        {
            if (fields.Length < 2) continue;
            // "once" and "hold" mean the same.
            var loops = fields.ElementAtOrDefault(2) is not ("once" or "hold");
            states.Add(new(fields[0], clipsByName[fields[1]].FirstOrDefault(), loops, fields.ElementAtOrDefault(3) ?? ""));
        }
        return [.. states];
    }
}
