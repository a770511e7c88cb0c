using System.Numerics;

namespace Talveria.Engine;

public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}

/// <summary>Looks along its node's forward axis. The camera that was enabled last and has no <see cref="Picture"/> fills the window.</summary>
public sealed class Camera : Component
{
    static readonly List<Camera> s_all = [];

    static Camera() => Game.OnRestart(s_all.Clear);

    public static Camera? Main => s_all.FindLast(static camera => camera.Picture is null);

    internal static IReadOnlyList<Camera> All => s_all;

    internal static Camera? Of(CameraPicture picture) => s_all.Find(camera => camera.Picture == picture);

    /// <summary>The vertical field of view in degrees.</summary>
    public float Field { get; set; } = 42;
    public float Near { get; set; } = 0.5f;
    public float Far { get; set; } = 120;

    /// <summary>Moves the image up by this fraction of its height.</summary>
    public float Shift { get; set; }

    /// <summary>A bit for each node layer that is drawn.</summary>
    public int Layers { get; set; } = ~0;

    /// <summary>The texture to draw into; null for the window.</summary>
    public CameraPicture? Picture { get; set; }

    /// <summary>Replaces the scene's light.</summary>
    public Light? Light { get; set; }

    /// <summary>The colour where nothing is drawn; null for the colour of the fog.</summary>
    public Color? Background { get; set; }

    /// <summary>A point that must stay visible, such as the player's chest. Scenery in front of it turns half transparent.</summary>
    public Vector3? Reveal { get; set; }

    /// <summary>A second such point, for the player's target.</summary>
    public Vector3? Glimpse { get; set; }

    /// <summary>The initial position and look-at point, for scenes whose camera never moves.</summary>
    public Vector3? Position { get; set; }
    public Vector3? Target { get; set; }

    /// <summary>The distance to the subject. Shadows are drawn in the area around it.</summary>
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
        var toTarget = target - Node.Position;
        if (toTarget.LengthSquared() < 1e-8f) return;
        Focus = toTarget.Length();
        Node.LookAt(target);
    }

    /// <summary>The size of the drawn image in pixels.</summary>
    public Vector2 PictureSize => Picture is { } picture ? new(picture.Width, picture.Height) : Window.Size;

    public Matrix4x4 ViewMatrix => Matrix4x4.CreateLookToLeftHanded(Node.Position, Node.Forward, Node.Up);

    public Matrix4x4 Projection
    {
        get
        {
            var size = PictureSize;
            var zoom = 1 / MathF.Tan(Field * (MathF.PI / 360));
            // A near plane that is too close costs depth precision, and nothing comes this close to the camera.
            var near = Math.Max(Near, Focus / 50);
            return new Matrix4x4(
                zoom * size.Y / size.X, 0, 0, 0,
                0, zoom, 0, 0,
                0, 2 * Shift, (Far + near) / (Far - near), 1,
                0, 0, -2 * Far * near / (Far - near), 0);
        }
    }

    public Matrix4x4 ViewProjection => ViewMatrix * Projection;

    /// <summary>The ray from the camera through a pixel, counted from the top left corner.</summary>
    public Ray RayThrough(Vector2 pixel)
    {
        var at = pixel / PictureSize * new Vector2(2, -2) + new Vector2(-1, 1);
        var projection = Projection;
        var direction = new Vector3(at.X / projection.M11, (at.Y - projection.M32) / projection.M22, 1);
        return new Ray(Node.Position, Vector3.Normalize(Vector3.Transform(direction, Node.Rotation)));
    }

    /// <summary>Projects a point of the world to pixels. Z is its distance along the view, negative behind the camera.</summary>
    public Vector3 WorldToPixels(Vector3 place) => WorldToPixels(place, ViewProjection);

    /// <summary>The same for many points, with <see cref="ViewProjection"/> computed once.</summary>
    internal Vector3 WorldToPixels(Vector3 place, in Matrix4x4 toClip)
    {
        var clip = Vector4.Transform(place, toClip);
        var size = PictureSize;
        var scale = 0.5f / Math.Max(1e-4f, MathF.Abs(clip.W));
        return new((clip.X * scale + 0.5f) * size.X, (0.5f - clip.Y * scale) * size.Y, clip.W);
    }

    /// <summary>The size of one world unit in pixels, at a given point.</summary>
    public float PixelsPerUnit(Vector3 place) => Projection.M22 * PictureSize.Y / 2 / Math.Max(Near, Vector3.Dot(place - Node.Position, Node.Forward));
}
