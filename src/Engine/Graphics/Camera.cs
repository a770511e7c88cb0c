using System.Numerics;

namespace Talveria.Engine;

/// <summary>A half line through the world.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}

/// <summary>An eye in the world, looking along its node's forward axis. The youngest one that is on and has no picture of its own fills the window.</summary>
public sealed class Camera : Component
{
    static readonly List<Camera> s_all = [];

    static Camera() => Game.OnRestart(s_all.Clear);

    public static Camera? Main => s_all.FindLast(static camera => camera.Picture is null);

    internal static IReadOnlyList<Camera> All => s_all;

    internal static Camera? Of(CameraPicture picture) => s_all.Find(camera => camera.Picture == picture);

    /// <summary>Degrees from the lower to the upper edge.</summary>
    public float Field { get; set; } = 42;
    public float Near { get; set; } = 0.5f;
    public float Far { get; set; } = 120;

    /// <summary>Moves the picture up by this part of its height.</summary>
    public float Shift { get; set; }

    /// <summary>A bit for each layer of nodes that it sees.</summary>
    public int Layers { get; set; } = ~0;

    /// <summary>Draws into this instead of the window.</summary>
    public CameraPicture? Picture { get; set; }

    /// <summary>The light to see by, if not that of the scene.</summary>
    public Light? Light { get; set; }

    /// <summary>What fills the window where nothing stands; without it the colour of the fog.</summary>
    public Color? Background { get; set; }

    /// <summary>A place that must stay in sight, such as the player's chest: still things in front of it turn half clear.</summary>
    public Vector3? Reveal { get; set; }

    /// <summary>A second such place, such as the player's target.</summary>
    public Vector3? Glimpse { get; set; }

    /// <summary>Where it stands and what it looks at, for scenes that place it once.</summary>
    public Vector3? Position { get; set; }
    public Vector3? Target { get; set; }

    /// <summary>How far away the things lie that matter; shadows are sharpest there.</summary>
    public float Focus { get; set; } = 18;

    protected internal override void OnCreate()
    {
        if (Position is { } position) Node.Position = position;
        if (Target is { } target) LookAt(target);
    }

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    public void LookAt(Vector3 target)
    {
        var way = target - Node.Position;
        if (way.LengthSquared() < 1e-8f) return;
        Focus = way.Length();
        Node.LookAt(target);
    }

    /// <summary>The size of what it draws into, in pixels.</summary>
    public Vector2 PictureSize => Picture is { } picture ? new(picture.Width, picture.Height) : Window.Size;

    public Matrix4x4 ViewMatrix => Matrix4x4.CreateLookToLeftHanded(Node.Position, Node.Forward, Node.Up);

    public Matrix4x4 Projection
    {
        get
        {
            var size = PictureSize;
            var zoom = 1 / MathF.Tan(Field * (MathF.PI / 360));
            // Nothing stands so near; a close plane would only cost the depth its precision.
            var near = Math.Max(Near, Focus / 50);
            return new Matrix4x4(
                zoom * size.Y / size.X, 0, 0, 0,
                0, zoom, 0, 0,
                0, 2 * Shift, (Far + near) / (Far - near), 1,
                0, 0, -2 * Far * near / (Far - near), 0);
        }
    }

    public Matrix4x4 ToClip => ViewMatrix * Projection;

    /// <summary>From a point of the picture, in pixels from its top left corner, into the world.</summary>
    public Ray RayThrough(Vector2 pixel)
    {
        var at = pixel / PictureSize * new Vector2(2, -2) + new Vector2(-1, 1);
        var projection = Projection;
        var way = new Vector3(at.X / projection.M11, (at.Y - projection.M32) / projection.M22, 1);
        return new Ray(Node.Position, Vector3.Normalize(Vector3.Transform(way, Node.Rotation)));
    }

    /// <summary>Where a point of the world lies in the picture, in pixels; z is its distance along the view, below 0 behind the camera.</summary>
    public Vector3 ToPicture(Vector3 place) => ToPicture(place, ToClip);

    /// <summary>The same for many places, with <see cref="ToClip"/> worked out once.</summary>
    internal Vector3 ToPicture(Vector3 place, in Matrix4x4 toClip)
    {
        var clip = Vector4.Transform(place, toClip);
        var size = PictureSize;
        var scale = 0.5f / Math.Max(1e-4f, MathF.Abs(clip.W));
        return new((clip.X * scale + 0.5f) * size.X, (0.5f - clip.Y * scale) * size.Y, clip.W);
    }

    /// <summary>Pixels that one unit takes at a place.</summary>
    public float PixelsPerUnit(Vector3 place) => Projection.M22 * PictureSize.Y / 2 / Math.Max(Near, Vector3.Dot(place - Node.Position, Node.Forward));
}
