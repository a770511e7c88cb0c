using System.Numerics;

namespace Talveria.Engine;

/// <summary>Post-processing. Turns the linear image of the world into screen colours, with bloom, tone mapping and vignette.</summary>
static unsafe class PostProcessing
{
    static Shader? s_mask, s_blur, s_join, s_cut;
    static readonly Shader?[] s_last = new Shader?[8];

    /// <summary>The narrow bloom at a quarter of the image's size, and the wide one at an eighth. Each has a second buffer for blurring.</summary>
    static Target? s_near, s_nearOther, s_far, s_farOther;

    /// <summary>An empty vertex array, for shaders that compute their own vertices.</summary>
    static uint s_emptyArray;

    public static void Draw(Target picture, Camera camera, Light light)
    {
        Gl.Disable(Gl.DepthTest);
        if (camera.Picture is { } own)
        {
            (own.Target ??= new Target(own.Width, own.Height, Gl.Rgba8)).Use();
            Finish(s_cut ??= Whole("last.frag", "CUT"), picture, light);
        }
        else
        {
            var blooms = Quality.Current.Bloom && PostEffects.Bloom && light.Bloom > 0;
            if (blooms) Bloom(picture);
            Gl.BindFramebuffer(Gl.Framebuffer, 0);
            Gl.Viewport(0, 0, Window.Width, Window.Height);
            // Anti-aliasing compares single pixels, so the image must be as large as the window.
            var smooths = Quality.Current.SmoothsEdges && picture.Width == Window.Width && picture.Height == Window.Height;
            Finish(Program(blooms, PostEffects.AreOn, smooths), picture, light);
        }
        Gl.Enable(Gl.DepthTest);
    }

    static Shader Program(bool blooms, bool hasEffects, bool smooths)
    {
        ref var program = ref s_last[(blooms ? 1 : 0) + (hasEffects ? 2 : 0) + (smooths ? 4 : 0)];
        if (program is not null) return program;
        var defines = new List<string>();
        if (blooms) defines.Add("BLOOM");
        if (hasEffects) defines.Add("EFFECTS");
        if (smooths) defines.Add("SMOOTH");
        return program = Whole("last.frag", [.. defines]);
    }

    /// <summary>A shader for <see cref="DrawFullScreen"/>. The depth does not matter, because the depth test is off.</summary>
    static Shader Whole(string fragment, params string[] defines) => new("whole.vert", fragment, ["DEPTH 0.0", .. defines]);

    static void Finish(Shader last, Target picture, Light light)
    {
        Bind(0, picture.Color);
        Bind(1, s_nearOther?.Color ?? 0);
        Bind(2, picture.Depth);
        last.Use();
        last.Set("glow", 1);
        last.Set("depth", 2);
        last.Set("look", new Vector4(light.Bloom, light.Vignette, 1f / picture.Width, 1f / picture.Height));
        if (PostEffects.AreOn) PostEffects.Apply(last);
        DrawFullScreen();
    }

    /// <summary>Draws one triangle that covers the whole image.</summary>
    public static void DrawFullScreen()
    {
        if (s_emptyArray == 0)
        {
            uint id;
            Gl.GenVertexArrays(1, &id);
            s_emptyArray = id;
        }
        Gl.BindVertexArray(s_emptyArray);
        Gl.Disable(Gl.CullFaces);
        Gl.DrawArrays(Gl.Triangles, 0, 3);
        Gl.Enable(Gl.CullFaces);
    }

    /// <summary>Computes the narrow and the wide bloom and adds them up in <see cref="s_nearOther"/>.</summary>
    static void Bloom(Target picture)
    {
        Fit(ref s_near, picture, 4);
        Fit(ref s_nearOther, picture, 4);
        Fit(ref s_far, picture, 8);
        Fit(ref s_farOther, picture, 8);
        s_mask ??= Whole("shrink.frag", "STEP 0");
        s_blur ??= Whole("shrink.frag", "STEP 1");
        s_join ??= Whole("shrink.frag", "STEP 2");

        Pass(s_mask, picture, s_near!, new(1f / picture.Width, 1f / picture.Height));
        for (var i = 0; i < 2; i++) Blur(s_near!, s_nearOther!, 1);
        Pass(s_blur, s_near!, s_far!, new(0.5f / s_far!.Width, 0));
        for (var i = 1; i <= 3; i++) Blur(s_far!, s_farOther!, i);
        Bind(1, s_far!.Color);
        s_join.Use();
        s_join.Set("other", 1);
        Pass(s_join, s_near!, s_nearOther!, default);
    }

    static void Blur(Target target, Target other, float step)
    {
        Pass(s_blur!, target, other, new(step / target.Width, 0));
        Pass(s_blur!, other, target, new(0, step / target.Height));
    }

    static void Pass(Shader shader, Target from, Target to, Vector2 step)
    {
        to.Use();
        Bind(0, from.Color);
        shader.Use();
        shader.Set("pixel", new Vector4(step, 0, 0));
        DrawFullScreen();
    }

    static void Bind(uint unit, uint texture)
    {
        Gl.ActiveTexture(Gl.Texture0 + unit);
        Gl.BindTexture(Gl.Texture2D, texture);
    }

    static void Fit(ref Target? target, Target picture, int part)
    {
        var width = Math.Max(1, picture.Width / part);
        var height = Math.Max(1, picture.Height / part);
        if (target?.Width == width && target.Height == height) return;
        target?.Dispose();
        target = new Target(width, height, Gl.Rgba8);
    }
}
