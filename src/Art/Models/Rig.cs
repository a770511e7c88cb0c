using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>How a pose moves a joint from its rest position: angles in degrees, and an offset.</summary>
public readonly record struct Bend(Vector3 Angles, Vector3 Move)
{
    public static Bend Lerp(Bend a, Bend b, float t) => new(Vector3.Lerp(a.Angles, b.Angles, t), Vector3.Lerp(a.Move, b.Move, t));
}

/// <summary>The joints of a figure, parents first. Joints of the left side are mirrored if the right side isn't listed.</summary>
public sealed class Rig
{
    readonly Dictionary<string, int> _index = [];

    public Rig(IEnumerable<Joint> joints)
    {
        Add(new Joint("root", "", default, default));
        var listed = joints.ToList();
        var names = listed.Select(joint => joint.Name).ToHashSet();
        foreach (var joint in listed)
        {
            Add(joint);
            var twin = Twin(joint.Name);
            if (twin != joint.Name && !names.Contains(twin))
            {
                Add(new Joint(twin, Twin(joint.Parent), joint.Offset with { X = -joint.Offset.X }, joint.Turn * new Vector3(1, -1, -1), joint.Size));
            }
        }
    }

    public List<Joint> Joints { get; } = [];

    /// <summary>The first joint below the root, the parent of the whole body.</summary>
    public string MainJoint => Joints[1].Name;

    public int this[string joint] => _index.TryGetValue(joint, out var i) ? i : throw new FormatException($"no bone {joint}");

    public bool Has(string joint) => _index.ContainsKey(joint);

    public int ParentOf(int joint) => joint == 0 ? -1 : _index[Joints[joint].Parent];

    /// <summary>The name of the mirrored bone: armL becomes armR. Names without a final L don't change.</summary>
    public static string Twin(string joint) => joint.EndsWith('L') ? joint[..^1] + 'R' : joint;

    /// <summary>A joint's transform relative to its parent.</summary>
    public Matrix4x4 Local(int joint, Bend bend) =>
        Shapes.Turn(bend.Angles) * Shapes.Turn(Joints[joint].Turn) * Matrix4x4.CreateTranslation(Joints[joint].Offset + bend.Move);

    /// <summary>The transforms of all joints in model space.</summary>
    public Matrix4x4[] Pose(IReadOnlyDictionary<string, Bend>? bends = null)
    {
        var places = new Matrix4x4[Joints.Count];
        for (var i = 0; i < places.Length; i++)
        {
            var local = Local(i, bends is not null && bends.TryGetValue(Joints[i].Name, out var bend) ? bend : default);
            places[i] = i == 0 ? local : local * places[ParentOf(i)];
        }
        return places;
    }

    void Add(Joint joint)
    {
        if (joint.Name != "root" && !_index.ContainsKey(joint.Parent))
            throw new FormatException($"{joint.Name} must come after its parent {joint.Parent}");
        _index.Add(joint.Name, Joints.Count);
        Joints.Add(joint);
    }
}
