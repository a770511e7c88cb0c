/*
 * Draws the finished picture to the window, or to the camera's own picture if it has one. Draw
 * first lets Bloom fill two smaller, blurred copies, then selects the output and combines them in
 * one last pass; cameras with their own picture get neither bloom nor vignette. Shaders and
 * targets are created at first use and kept in static fields. Depth testing is off during the
 * passes and on again afterwards.
 */
using System.Numerics;

namespace Talveria.Engine;

/// <summary>Turns the world's linear picture into what the screen shows: bloom, the bent curve, vignette, sRGB.</summary>
static unsafe class LastPass
{
    static Shader? s_mask, s_blur, s_last, s_lastWithBloom;
    static Target? s_near, s_nearOther, s_far, s_farOther;
    static uint s_nothing;

    public static void Draw(Target picture, Camera camera, Light light)
    {
        Gl.Disable(Gl.DepthTest);
        var blooms = Quality.Bloom && light.Bloom > 0 && camera.Picture is null;
        if (blooms) Bloom(picture);
        // Has to follow Bloom, whose passes select their own targets.
        UseOutput(camera);
        Gl.ActiveTexture(Gl.Texture0);
        Gl.BindTexture(Gl.Texture2D, picture.Color);
        var last = blooms ? s_lastWithBloom ??= new("whole.vert", "last.frag", "DEPTH 0.0", "BLOOM") : s_last ??= new("whole.vert", "last.frag", "DEPTH 0.0");
        last.Use();
        last.Set("look", new Vector4(light.Bloom, camera.Picture is null ? light.Vignette : 0, 0, 0));
        if (blooms)
        {
            Bind(1, s_near!);
            Bind(2, s_far!);
            last.Set("nearGlow", 1);
            last.Set("farGlow", 2);
        }
        DrawWhole();
        Gl.Enable(Gl.DepthTest);
    }

    /// <summary>Draws one triangle over the whole picture.</summary>
    public static void DrawWhole()
    {
        // OpenGL's core profile needs a vertex array to draw, even an empty one like this. No
        // buffers are attached, so the shader itself has to place the three corners.
        if (s_nothing == 0)
        {
            uint id;
            Gl.GenVertexArrays(1, &id);
            s_nothing = id;
        }
        Gl.BindVertexArray(s_nothing);
        Gl.Disable(Gl.CullFaces);
        Gl.DrawArrays(Gl.Triangles, 0, 3);
        Gl.Enable(Gl.CullFaces);
    }

    static void UseOutput(Camera camera)
    {
        if (camera.Picture is { } own)
        {
            (own.Target ??= new Target(own.Width, own.Height, Gl.Rgba8)).Use();
            return;
        }
        Gl.BindFramebuffer(Gl.Framebuffer, 0);
        Gl.Viewport(0, 0, Window.Width, Window.Height);
    }

    /// <summary>
    /// For a picture of 1920 by 1080, the near glow is 480 by 270 and the far one 240 by 135. The
    /// far one starts from the blurred near one and is blurred with growing steps, so it spreads
    /// wider.
    /// </summary>
    static void Bloom(Target picture)
    {
        Fit(ref s_near, picture, 4);
        Fit(ref s_nearOther, picture, 4);
        Fit(ref s_far, picture, 8);
        Fit(ref s_farOther, picture, 8);
        s_mask ??= new("whole.vert", "shrink.frag", "DEPTH 0.0", "MASK");
        s_blur ??= new("whole.vert", "shrink.frag", "DEPTH 0.0");

        Pass(s_mask, picture, s_near!, new(1f / picture.Width, 1f / picture.Height));
        for (var i = 0; i < 2; i++) Blur(s_near!, s_nearOther!, 1);
        // Half a pixel of the far target, 0.5 / 240, is one pixel of the near one, 1 / 480.
        Pass(s_blur, s_near!, s_far!, new(0.5f / s_far!.Width, 0));
        for (var i = 1; i <= 3; i++) Blur(s_far!, s_farOther!, i);
    }

    /// <summary>
    /// Blurs across into the other target, then down and back, so the result ends where it began.
    /// It takes two targets because a pass must not read the texture it draws into.
    /// </summary>
    static void Blur(Target target, Target other, float step)
    {
        Pass(s_blur!, target, other, new(step / target.Width, 0));
        Pass(s_blur!, other, target, new(0, step / target.Height));
    }

    static void Pass(Shader shader, Target from, Target to, Vector2 step)
    {
        to.Use();
        Bind(0, from);
        shader.Use();
        shader.Set("pixel", new Vector4(step, 0, 0));
        DrawWhole();
    }

    static void Bind(uint place, Target target)
    {
        Gl.ActiveTexture(Gl.Texture0 + place);
        Gl.BindTexture(Gl.Texture2D, target.Color);
    }

    static void Fit(ref Target? target, Target picture, int part)
    {
        // At least 1, since a picture 3 pixels wide would give 3 / 4 = 0.
        var (width, height) = (Math.Max(1, picture.Width / part), Math.Max(1, picture.Height / part));
        if (target?.Width == width && target.Height == height) return;
        target?.Dispose();
        target = new Target(width, height, Gl.Rgba16F);
    }
}
