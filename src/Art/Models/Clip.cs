using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>What follows when a movement is over.</summary>
public enum Ending { Loop, Once, Hold }

/// <summary>A movement as a table of keys: for each joint its angles, and where given its moves, at each time.</summary>
public sealed record Clip(string Name, float Length, Ending Ending, bool Grounded, float[] Times, IReadOnlyDictionary<string, Bend[]> Rows)
{
    // The row that says how firmly the ground holds the figure, from 0 to 1. It is no joint.
    const string Fall = "fall";

    // The row that lifts the figure, or sinks it into the ground where negative. It is no joint either.
    const string Sink = "sink";

    /// <summary>Every joint that moves, at a time in real seconds. Grounded clips put the lowest of the given points on the ground.</summary>
    public Dictionary<string, Bend> At(float time, Rig rig, IReadOnlyList<(int Bone, Vector3 At)> soles)
    {
        var bends = Rows.Where(row => rig.Has(row.Key)).ToDictionary(row => row.Key, row => Sample(row.Value, time));
        if (!Grounded || soles.Count == 0)
            return bends;

        var places = rig.Pose(bends);
        var lift = -soles.Min(sole => Vector3.Transform(sole.At, places[sole.Bone]).Y);
        if (Rows.TryGetValue(Fall, out var fall))
            lift *= Sample(fall, time).Move.Y;
        if (Rows.TryGetValue(Sink, out var sink))
            lift += Sample(sink, time).Move.Y;
        var old = bends.GetValueOrDefault(rig.MainJoint);
        bends[rig.MainJoint] = old with { Move = old.Move + new Vector3(0, lift, 0) };
        return bends;
    }

    /// <summary>Fits a common clip to a figure: "body" becomes its main joint, and moves grow with its height.</summary>
    public Clip For(string name, string mainJoint, float height) => this with
    {
        Name = name,
        Rows = Rows.ToDictionary(row => row.Key == "body" ? mainJoint : row.Key, row => row.Key == Fall ? row.Value : Stretch(row.Value, height)),
    };

    static Bend[] Stretch(Bend[] keys, float height) => [.. keys.Select(key => key with { Move = key.Move * height })];

    Bend Sample(Bend[] keys, float time)
    {
        var last = Times.Length - 1;
        if (Ending == Ending.Loop)
            time -= MathF.Floor(time / Length) * Length;
        if (time >= Times[last])
        {
            if (Ending != Ending.Loop || Length <= Times[last])
                return keys[last];
            // The last key of a loop runs on into the first.
            return Ease(keys[last], keys[0], (time - Times[last]) / (Length - Times[last]));
        }
        var i = 0;
        while (time >= Times[i + 1])
            i++;
        return Ease(keys[i], keys[i + 1], (time - Times[i]) / (Times[i + 1] - Times[i]));
    }

    static Bend Ease(Bend a, Bend b, float t) => Bend.Lerp(a, b, t * t * (3 - 2 * t));

    /// <summary>Reads clip tables: "# walk: 0.90 s, loops, feet on the ground", a row of times, a row for each joint.</summary>
    public static Dictionary<string, Clip> Load(string file)
    {
        var clips = new Dictionary<string, Clip>();
        foreach (var (head, lines) in Source.Sections("Recipes/" + file))
        {
            try
            {
                var name = head[..head.IndexOf(':')];
                var rest = head[(head.IndexOf(':') + 1)..];
                var length = RecipeReader.Number(rest[..rest.IndexOf(" s", StringComparison.Ordinal)]);
                var ending = EndingOf(rest);
                var times = lines[0].Skip(1).Select(RecipeReader.Number).ToArray();
                var rows = new Dictionary<string, Bend[]>();
                foreach (var words in lines.Skip(1))
                {
                    if (words.Length != times.Length + 1)
                        throw new FormatException($"{words[0]} has {words.Length - 1} keys for {times.Length} times");
                    rows[words[0]] = [.. words.Skip(1).Select(Key)];
                }
                // The row "up" lifts the hips, beside what their own row does.
                if (rows.Remove("up", out var up))
                    rows["hips"] =
                    [
                        .. rows.GetValueOrDefault("hips", new Bend[times.Length]).Zip(up, (hips, move) => hips with { Move = hips.Move + move.Move }),
                    ];
                clips.Add(name, new Clip(name, length, ending, rest.Contains("ground"), times, rows));
            }
            catch (Exception e) when (e is FormatException or ArgumentException or IndexOutOfRangeException)
            {
                throw new FormatException($"{file}, \"{head}\": {e.Message}", e);
            }
        }
        return clips;
    }

    static Ending EndingOf(string head)
    {
        if (head.Contains("loops")) return Ending.Loop;
        return head.Contains("holds") ? Ending.Hold : Ending.Once;
    }

    /// <summary>A cell of a clip table: a lift, angles, or angles and moves.</summary>
    public static Bend Key(string cell)
    {
        var n = cell.Split(',').Select(RecipeReader.Number).ToArray();
        return n.Length switch
        {
            1 => new Bend(default, new Vector3(0, n[0], 0)),
            3 => new Bend(new Vector3(n[0], n[1], n[2]), default),
            6 => new Bend(new Vector3(n[0], n[1], n[2]), new Vector3(n[3], n[4], n[5])),
            _ => throw new FormatException($"{cell} is no key"),
        };
    }
}
