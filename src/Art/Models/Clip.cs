using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>Loop repeats a clip. Once and Hold both stay in its last pose.</summary>
public enum Ending { Loop, Once, Hold }

/// <summary>An animation: one row per joint, with a key for each of the times.</summary>
public sealed record Clip(string Name, float Length, Ending Ending, bool Grounded, float[] Times, IReadOnlyDictionary<string, Bend[]> Rows)
{
    // Not a joint: how far a grounded figure is moved onto the ground, from 0 (not at all) to 1.
    const string Fall = "fall";

    // Not a joint: raises a grounded figure, or sinks it if negative.
    const string Sink = "sink";

    /// <summary>The pose at a time in seconds. Grounded clips put the lowest of the soles on the ground.</summary>
    public Dictionary<string, Bend> PoseAt(float time, Rig rig, IReadOnlyList<(int Bone, Vector3 At)> soles)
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

    /// <summary>Adapts a shared clip to a figure: "body" becomes its main joint, and moves scale with its height.</summary>
    public Clip AdaptTo(string name, string mainJoint, float height) => this with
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
            // A loop blends from its last key to its first.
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
                // The row "up" is added to the row "hips".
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

    /// <summary>Parses a cell of a clip table: a height, three angles, or three angles and a move along each axis.</summary>
    public static Bend Key(string cell)
    {
        var n = cell.Split(',').Select(RecipeReader.Number).ToArray();
        return n.Length switch
        {
            1 => new Bend(default, new Vector3(0, n[0], 0)),
            3 => new Bend(new Vector3(n[0], n[1], n[2]), default),
            6 => new Bend(new Vector3(n[0], n[1], n[2]), new Vector3(n[3], n[4], n[5])),
            _ => throw new FormatException($"{cell} needs 1, 3 or 6 numbers"),
        };
    }
}
