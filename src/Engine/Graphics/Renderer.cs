using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws the images of all cameras: shadows, opaque objects, the sky, transparent objects, and post-processing.</summary>
static unsafe class Renderer
{
    /// <summary>The uniform block "Frame" of frame.glsl.</summary>
    [StructLayout(LayoutKind.Sequential)]
    struct FrameBlock
    {
        public Matrix4x4 ToScreen, ToShadow;
        public Vector4 Eye, Sun, SunColor, SkyColor, GroundColor, FogColor, FogRange, Reveal, Glimpse;
    }

    /// <summary>The radius around <see cref="Camera.Reveal"/> in which scenery turns half transparent while that point is visible.</summary>
    const float VisibleRadius = 0.75f;

    /// <summary>The radius while scenery hides the point. It is large enough to show the units around it, too.</summary>
    const float HiddenRadius = 2.8f;

    /// <summary>How fast the radius grows and shrinks, per second. It shrinks slowly, because in a forest the next tree soon follows.</summary>
    const float OpeningPace = 4, ClosingPace = 1.5f;

    static readonly LitShader s_figures = new("solid.vert", "solid.frag");
    static readonly LitShader s_yielding = new("solid.vert", "solid.frag", "YIELDS");
    static readonly LitShader s_still = new("solid.vert", "solid.frag", "STILL", "YIELDS");
    static readonly LitShader s_transparent = new("solid.vert", "solid.frag", "TRANSPARENT");
    static uint s_frameBuffer;
    static Shader? s_sky, s_depth;

    /// <summary>The current radius: from 0 for <see cref="VisibleRadius"/> to 1 for <see cref="HiddenRadius"/>.</summary>
    static float s_opening;

    /// <summary>When the radius was last updated.</summary>
    static double s_openedAt;

    static Target? s_shadowMap, s_picture, s_figurePicture, s_samples;

    static Renderer() => Game.OnRestart(static () =>
    {
        s_opening = 0;
        s_openedAt = 0;
    });

    public static void Open()
    {
        Gl.Load();
        Window.OnDrawWorld.AddPermanentListener(Draw);
        Sprites.Open();
        uint id;
        Gl.GenBuffers(1, &id);
        s_frameBuffer = id;
        if (Gl.IsSoftware) Gl.KeepMemory();
        Quality.Begin();
    }

    /// <summary>The number of drawn frames. A minimised window draws none.</summary>
    public static long Frame { get; private set; }

    /// <summary>Draws the images of all cameras, the main one last.</summary>
    public static void Draw()
    {
        Frame++;
        Texture.DeleteCollected();
        BeginState();
        var main = Camera.Main;
        foreach (var camera in Camera.All)
            if (camera.Picture is not null) Draw(camera);
        if (main is { Layers: not 0 }) Draw(main);
        EndState();
    }

    static void Draw(Camera camera)
    {
        var light = camera.Light.NullIfDestroyed() ?? Light.Current;
        var view = new ViewFrustum(camera.ViewProjection);
        var sun = Quality.Current.Shadows > 0 && light.SunStrength > 0 ? FitShadow(camera, light) : (ViewFrustum?)null;
        Figures.Prepare(camera, view, sun);
        if (camera is { Picture: null, Reveal: { } point }) UpdateOpening(camera, point);

        var frame = Describe(camera, light, view, sun);
        if (sun is { } shadow) DrawShadows(frame, shadow);
        // Figures in windows of the interface are small. They are drawn at twice the size instead of with anti-aliasing.
        var isMain = camera.Picture is null;
        var size = camera.PictureSize * (isMain ? Resolution : 2);
        var picture = Fit(ref isMain ? ref s_picture : ref s_figurePicture, (int)size.X, (int)size.Y, 0);
        var target = isMain && Quality.Current.Samples > 0 ? Fit(ref s_samples, picture.Width, picture.Height, Quality.Current.Samples) : picture;
        target.Use();
        DrawWorld(camera, frame, view, light);
        if (target != picture) target.CopyTo(picture);
        PostProcessing.Draw(picture, camera, light);
    }

    static float Resolution => Math.Clamp(Quality.Current.Resolution * Quality.ResolutionFactor, 0.25f, 1);

    static Target Fit(ref Target? target, int width, int height, int samples)
    {
        if (target is not null && target.Width == width && target.Height == height && target.Samples == samples) return target;
        target?.Dispose();
        return target = new Target(Math.Max(1, width), Math.Max(1, height), Gl.Rgba16F, depth: true, samples);
    }

    /// <summary>The sun's view of the area around the camera's subject. It moves in whole texels of the shadow map, so that shadows don't flicker.</summary>
    static ViewFrustum FitShadow(Camera camera, Light light)
    {
        // A camera that looks down at an angle sees more ground than the height of its view, most of it behind the subject.
        var halfHeight = camera.Focus * MathF.Tan(camera.Field * (MathF.PI / 360));
        var size = Math.Clamp(halfHeight * 5.5f, 3, 160);
        var sun = Vector3.Normalize(light.Sun);
        var forward = camera.Node.Forward;
        var ahead = new Vector3(forward.X, 0, forward.Z);
        var center = camera.Node.Position + forward * camera.Focus;
        if (ahead.LengthSquared() > 1e-6f) center += Vector3.Normalize(ahead) * (size / 19);
        var right = Vector3.Normalize(Vector3.Cross(MathF.Abs(sun.Y) > 0.99f ? Vector3.UnitZ : Vector3.UnitY, sun));
        var up = Vector3.Cross(sun, right);
        var texel = size / Quality.Current.ShadowMapSize;
        var x = MathF.Round(Vector3.Dot(center, right) / texel) * texel;
        var y = MathF.Round(Vector3.Dot(center, up) / texel) * texel;
        var z = Vector3.Dot(center, sun);
        var across = 2 / size;
        var deep = 1 / size;
        return new ViewFrustum(new Matrix4x4(
            right.X * across, up.X * across, -sun.X * deep, 0,
            right.Y * across, up.Y * across, -sun.Y * deep, 0,
            right.Z * across, up.Z * across, -sun.Z * deep, 0,
            -x * across, -y * across, z * deep, 1));
    }

    static FrameBlock Describe(Camera camera, Light light, in ViewFrustum view, in ViewFrustum? shadow)
    {
        // Depths are reduced by a small bias, so that surfaces don't shadow themselves.
        var toTexture = Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.4994f);
        var fog = light.Fog;
        return new FrameBlock
        {
            ToScreen = view.ViewProjection,
            ToShadow = shadow is { } sun ? sun.ViewProjection * toTexture : default,
            Eye = new(camera.Node.Position, (float)(Game.Clock.Now % 3600)),
            Sun = new(Vector3.Normalize(light.Sun), light.Glow),
            SunColor = new(light.SunColor.ToLinear() * light.SunStrength, light.Snow ? 1 : 0),
            SkyColor = new(light.SkyColor.ToLinear() * light.Ambient, float.Lerp(VisibleRadius, HiddenRadius, s_opening)),
            GroundColor = new(light.GroundColor.ToLinear() * light.Ambient, 0),
            FogColor = new(light.FogColor.ToLinear(), fog.Z),
            FogRange = new(fog.X, 1 / Math.Max(0.01f, fog.Y - fog.X), light.Wind, 1f / Quality.Current.ShadowMapSize),
            Reveal = SpotOf(camera, view, camera.Reveal),
            Glimpse = SpotOf(camera, view, camera.Glimpse),
        };
    }

    /// <summary>Grows the radius while scenery hides a point that must stay visible, and shrinks it again afterwards.</summary>
    static void UpdateOpening(Camera camera, Vector3 point)
    {
        var toEye = new Ray(point, Vector3.Normalize(camera.Node.Position - point));
        var isHidden = Props.Current?.AreHitBy(toEye) == true || Figures.AreHitBy(toEye);
        var passed = (float)(Game.Clock.Now - s_openedAt);
        s_opening = Math.Clamp(s_opening + (isHidden ? OpeningPace : -ClosingPace) * passed, 0, 1);
        s_openedAt = Game.Clock.Now;
    }

    /// <summary>The pixel of a point that must stay visible, the pixels per unit there, and its distance; all 0 for none.</summary>
    static Vector4 SpotOf(Camera camera, in ViewFrustum view, Vector3? at)
    {
        if (at is not { } place || camera.Picture is not null) return default;
        var clip = Vector4.Transform(place, view.ViewProjection);
        var size = camera.PictureSize * Resolution;
        return new((clip.X / clip.W * 0.5f + 0.5f) * size.X, (clip.Y / clip.W * 0.5f + 0.5f) * size.Y, camera.PixelsPerUnit(place) * Resolution, clip.W);
    }

    static void Use(in FrameBlock frame)
    {
        Gl.BindBuffer(Gl.UniformBuffer, s_frameBuffer);
        fixed (FrameBlock* block = &frame) Gl.BufferData(Gl.UniformBuffer, sizeof(FrameBlock), block, Gl.StreamDraw);
        Gl.BindBufferBase(Gl.UniformBuffer, 0, s_frameBuffer);
    }

    static void DrawShadows(FrameBlock frame, in ViewFrustum sun)
    {
        if (s_shadowMap?.Width != Quality.Current.ShadowMapSize)
        {
            s_shadowMap?.Dispose();
            s_shadowMap = new Target(Quality.Current.ShadowMapSize, Quality.Current.ShadowMapSize, 0, depth: true);
        }
        s_shadowMap.Use();
        frame.ToScreen = sun.ViewProjection;
        Use(frame);
        // Leaves and cloth cast a full shadow only with both sides. Hard shadows skip the back sides, which halves the triangles.
        if (Quality.Current.Shadows > 1) Gl.Disable(Gl.CullFaces);
        Gl.Enable(Gl.PolygonOffsetFill);
        Gl.PolygonOffset(1.5f, 2);
        Gl.Clear(Gl.DepthBit);
        (s_depth ??= new("depth.vert", "depth.frag")).Use();
        Figures.DrawShadows();
        Props.Current?.DrawShadows(sun);
        Gl.Disable(Gl.PolygonOffsetFill);
        Gl.Enable(Gl.CullFaces);
    }

    static void DrawWorld(Camera camera, in FrameBlock frame, in ViewFrustum view, Light light)
    {
        Use(frame);
        var background = camera.Picture is null ? (camera.Background ?? light.FogColor).ToLinear() : default;
        Gl.ClearColor(background.X, background.Y, background.Z, 0);
        Gl.Clear(Gl.ColorBit | Gl.DepthBit);
        Gl.ActiveTexture(Gl.Texture0);
        Gl.BindTexture(Gl.Texture2D, s_shadowMap?.Depth ?? 0);
        s_figures.Use();
        Figures.DrawSolid();
        s_yielding.Use();
        Figures.DrawYielding();
        s_still.Use();
        Props.Current?.DrawSolid(view);
        Ground.Current?.Draw(view);
        if (camera.Picture is null) DrawSky(camera, view, light);

        BeginTransparent();
        Sprites.DrawDecals(camera, view);
        Water.Current?.Draw(view);
        s_transparent.Use();
        Props.Current?.DrawTransparent(view);
        Figures.DrawTransparent();
        Sprites.DrawPictures(camera, view);
        Sprites.DrawParticles(camera, view);
        EndTransparent();
    }

    /// <summary>Draws the sky behind everything, if the camera sees above the horizon.</summary>
    static void DrawSky(Camera camera, in ViewFrustum view, Light light)
    {
        if (camera.RayThrough(default).Direction.Y < 0 && camera.RayThrough(camera.PictureSize with { Y = 0 }).Direction.Y < 0) return;
        s_sky ??= new("whole.vert", "sky.frag", "DEPTH 1.0");
        s_sky.Use();
        Matrix4x4.Invert(view.ViewProjection, out var toWorld);
        s_sky.Set("toWorld", toWorld);
        s_sky.Set("top", new Vector4(light.SkyTop.ToLinear(), 0));
        s_sky.Set("horizon", new Vector4(light.SkyHorizon.ToLinear(), 0));
        PostProcessing.DrawFullScreen();
    }

    /// <summary>Starts transparent drawing: the shaders' second output is how much of the background each pixel covers.</summary>
    static void BeginTransparent()
    {
        Gl.Enable(Gl.Blend);
        Gl.BlendFuncSeparate(Gl.One, Gl.OneMinusSource1Color, Gl.One, Gl.OneMinusSource1Alpha);
        Gl.DepthMask(0);
    }

    static void EndTransparent()
    {
        Gl.DepthMask(1);
        Gl.Disable(Gl.Blend);
    }

    static void BeginState()
    {
        Gl.Enable(Gl.DepthTest);
        Gl.DepthMask(1);
        Gl.DepthFunc(Gl.LessOrEqual);
        Gl.Disable(Gl.Blend);
        Gl.Enable(Gl.CullFaces);
        // In the game's left-handed space, front faces are clockwise.
        Gl.FrontFace(Gl.Clockwise);
    }

    /// <summary>Restores the OpenGL state that Raylib expects.</summary>
    static void EndState()
    {
        Gl.Disable(Gl.DepthTest);
        Gl.FrontFace(Gl.CounterClockwise);
        Gl.Enable(Gl.Blend);
        Gl.BlendFunc(Gl.SourceAlpha, Gl.OneMinusSourceAlpha);
        Gl.BindVertexArray(0);
        Gl.BindBuffer(Gl.ArrayBuffer, 0);
        Gl.BindBuffer(Gl.IndexBuffer, 0);
        Gl.UseProgram(0);
        Gl.ActiveTexture(Gl.Texture0);
        Gl.BindTexture(Gl.Texture2D, 0);
        Gl.BindFramebuffer(Gl.Framebuffer, 0);
        Gl.Viewport(0, 0, Window.Width, Window.Height);
    }
}
