using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>The clips of people: those of Motion.txt, and versions of them for each weapon pose.</summary>
public static class Motions
{
    static readonly string[] s_arms = ["armL", "armR", "foreL", "foreR", "handL", "handR"];

    static readonly Dictionary<string, Clip> s_written = Clip.Load("Motion.txt");

    static readonly Dictionary<string, Dictionary<string, Bend>> s_poses = ReadPoses("Poses.txt"), s_stances = ReadPoses("Stances.txt");

    public static readonly IReadOnlyDictionary<string, Clip> All = Build().ToDictionary(clip => clip.Name);

    /// <summary>The clip for a weapon in character selection, by its kind in Items.txt and its number of hands.</summary>
    public static string StanceOf(ItemEntry weapon) => "show " + (weapon.Kind, weapon.Hands) switch
    {
        (1 or 2, 2) => "greatsword",
        (3, _) => "fists",
        (6, _) => "sceptre",
        (7, 1) => "lance",
        (7 or 12, 2) => "staff",
        (8, _) => "bow",
        (9, _) => "crossbow",
        (12, _) => "sun",
        (13, _) => "stick",
        (65, _) => "foil",
        (78, _) => "rune",
        (81, _) => "fangs",
        (84, _) => "gun",
        (90, _) => "orb",
        _ => "sword",
    };

    static Dictionary<string, Dictionary<string, Bend>> ReadPoses(string file) => Source.Words("Recipes/" + file)
        .ToDictionary(words => words[0], words => words.Skip(1).Chunk(2).ToDictionary(pair => pair[0], pair => Clip.Key(pair[1])));

    static IEnumerable<Clip> Build()
    {
        // The game puts bows into the right hand. Motion.txt has them in the left.
        s_written["shoot"] = Mirror(s_written["shoot"]);
        // The game plays fist attacks more than twice as fast as others.
        var punch = s_written["punch"];
        s_written["punch"] = punch with { Length = punch.Length * 2.6f, Times = [.. punch.Times.Select(time => time * 2.6f)] };
        foreach (var clip in s_written.Values)
            yield return clip;
        // The game moves the body by -2 and 2 along x during these attacks, and the clips move it back.
        // The signs are the same because models are mirrored on loading.
        yield return MoveSideways(s_written["punch"], -2) with { Name = "punch second" };
        yield return MoveSideways(s_written["punch"], 2) with { Name = "punch third" };

        foreach (var (name, pose) in s_poses.Where(pose => pose.Key != "ride"))
        {
            yield return ApplyPose(s_written["idle"], pose, _ => true, 1 / 3f) with { Name = $"stand {name}" };
            yield return ApplyPose(s_written["walk"], pose, s_arms.Contains, .25f) with { Name = $"walk {name}" };
            yield return ApplyPose(s_written["run"], pose, s_arms.Contains, .2f) with { Name = $"run {name}" };
        }
        foreach (var (name, pose) in s_stances)
            yield return ApplyPose(s_written["idle"], pose, _ => true, 1 / 3f) with { Name = $"show {name}" };
        foreach (var name in new[] { "archer", "gun" })
            yield return ApplyPose(s_written["hover"], s_poses[name], s_arms.Contains, .3f) with { Name = $"hover {name}" };

        // Mounted attacks move only the upper body.
        var seat = s_poses["ride"];
        yield return ApplyPose(s_written["idle"], seat, _ => true, 1 / 3f) with { Name = "ride", Grounded = false };
        foreach (var name in new[] { "slash", "thrust", "shoot", "fire", "cast", "raise", "hit" })
        {
            var clip = s_written[name];
            var seated = ApplyPose(clip with { Rows = clip.Rows.Where(row => row.Key is not ("hips" or "sink")).ToDictionary() }, seat,
                joint => joint is not ("chest" or "head") && !s_arms.Contains(joint), 0);
            yield return seated with { Name = $"ride {name}", Grounded = false };
        }
    }

    /// <summary>Puts the chosen joints of a clip into a pose. They keep only a share of their movement.</summary>
    static Clip ApplyPose(Clip clip, IReadOnlyDictionary<string, Bend> pose, Func<string, bool> chosen, float share)
    {
        var rows = clip.Rows.ToDictionary();
        foreach (var (joint, held) in pose.Where(joint => chosen(joint.Key)))
        {
            var keys = clip.Rows.GetValueOrDefault(joint, new Bend[clip.Times.Length]);
            rows[joint] = [.. keys.Select(key => new Bend(
                held.Angles + (key.Angles - keys[0].Angles) * share,
                held.Move + (key.Move - keys[0].Move) * share))];
        }
        return clip with { Rows = rows };
    }

    static Clip MoveSideways(Clip clip, float distance) => clip with
    {
        Rows = new Dictionary<string, Bend[]>(clip.Rows)
        {
            ["hips"] = [.. clip.Rows["hips"].Select(key => key with { Move = key.Move + new Vector3(distance, 0, 0) })],
        },
    };

    static Clip Mirror(Clip clip) => clip with { Rows = clip.Rows.ToDictionary(row => OppositeOf(row.Key), row => row.Value.Select(Mirror).ToArray()) };

    static Bend Mirror(Bend bend) => new(bend.Angles * new Vector3(1, -1, -1), bend.Move * new Vector3(-1, 1, 1));

    static string OppositeOf(string joint) => joint[^1] switch
    {
        'L' => joint[..^1] + 'R',
        'R' => joint[..^1] + 'L',
        _ => joint,
    };
}
