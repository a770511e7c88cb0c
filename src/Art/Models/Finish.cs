namespace Talveria.Art.Models;

/// <summary>How a model is shaded: brightness at its feet and its top, the reach of occlusion, and the pose for it.</summary>
public sealed record Finish(float Foot, float Top, float Reach, IReadOnlyDictionary<string, Bend>? Pose = null)
{
    public static Finish Thing(float height) => new(.84f, 1.05f, .28f * height);

    public static Finish Beast(float height) => new(.78f, 1.08f, .32f * height);

    // Arms are held away from the body, or their occlusion would darken the ribs.
    public static readonly Finish Person = new(.90f, 1.26f, .55f, new Dictionary<string, Bend>
    {
        ["armL"] = new(new(0, 0, 22), default),
        ["armR"] = new(new(0, 0, -22), default),
        ["foreL"] = new(new(-12, 0, 0), default),
        ["foreR"] = new(new(-12, 0, 0), default),
        ["legL"] = new(new(0, 0, 4), default),
        ["legR"] = new(new(0, 0, -4), default),
    });
}
