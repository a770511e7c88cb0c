using System.Numerics;
using System.Runtime.CompilerServices;

namespace Talveria.Art.Models;

/// <summary>The keys of one joint in an exported clip, by time.</summary>
sealed record Track(int Joint, Dictionary<float, Quaternion>? Turns, Dictionary<float, Vector3>? Moves)
{
    // Units play clips at this speed, so the times of keys are multiplied by it.
    internal const float Pace = .25f;

    const float KeysPerSecond = 30;

    // Cached, because creatures of a family share clips. A clip always has the same rig and soles.
    static readonly ConditionalWeakTable<Clip, Lazy<List<Track>>> s_tracks = [];

    public static List<Track> Of(Clip clip, Model model) => s_tracks.GetValue(clip, _ => new(() => Export(clip, model))).Value;

    static List<Track> Export(Clip clip, Model model)
    {
        var rig = model.Rig;
        var steps = Math.Max(1, (int)MathF.Round(clip.Length * KeysPerSecond));
        var step = clip.Length / steps * Pace;
        var poses = Enumerable.Range(0, steps + 1).Select(i => clip.PoseAt(i * clip.Length / steps, rig, model.Soles)).ToArray();
        var tracks = new List<Track>();
        foreach (var name in poses[0].Keys.OrderBy(name => rig[name]))
        {
            var joint = rig[name];
            var bends = poses.Select(pose => pose[name]).ToArray();
            Dictionary<float, Quaternion>? turns = null;
            if (bends.Any(bend => bend.Angles != default))
                turns = Thin(bends, step, bend => ModelFile.Rotation(rig.Local(joint, bend)), Quaternion.Slerp,
                    (a, b) => 1 - MathF.Abs(Quaternion.Dot(a, b)) < 2e-6f);
            Dictionary<float, Vector3>? moves = null;
            if (bends.Any(bend => bend.Move != default))
                moves = Thin(bends, step, bend => rig.Joints[joint].Offset + bend.Move, Vector3.Lerp,
                    (a, b) => Vector3.Distance(a, b) < 1e-3f);
            tracks.Add(new(joint, turns, moves));
        }
        return tracks;
    }

    // Drops keys that interpolation between their neighbours would give anyway.
    static Dictionary<float, T> Thin<T>(Bend[] bends, float step, Func<Bend, T> value, Func<T, T, float, T> mix, Func<T, T, bool> same)
    {
        var values = Array.ConvertAll(bends, bend => value(bend));
        var last = bends.Length - 1;
        var keys = new Dictionary<float, T> { [0] = values[0] };
        for (var from = 0; from < last;)
        {
            var to = from + 1;
            while (to < last && OnLine(from, to + 1))
                to++;
            keys[to * step] = values[to];
            from = to;
        }
        return keys;

        bool OnLine(int from, int to)
        {
            for (var i = from + 1; i < to; i++)
            {
                if (!same(values[i], mix(values[from], values[to], (float)(i - from) / (to - from))))
                    return false;
            }
            return true;
        }
    }
}
