namespace Talveria.Engine;

/// <summary>A program for things in the sun, in one variant for each way of reading the shadow map.</summary>
sealed class LitShader(string vertex, string fragment, params string[] defines)
{
    readonly Shader?[] _variants = new Shader?[3];

    /// <summary>Makes the variant for the present quality the current program.</summary>
    public Shader Use()
    {
        // No shadows, hard ones, or soft ones, which take more samples than one.
        var kind = Math.Clamp(Quality.Now.Shadows, 0, 2);
        var shader = _variants[kind] ??= new(vertex, fragment, [.. defines, $"SHADOW {kind}"]);
        shader.Use();
        return shader;
    }
}
