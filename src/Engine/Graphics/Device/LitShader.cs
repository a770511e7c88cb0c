namespace Talveria.Engine;

/// <summary>A shader program for sunlit surfaces, with a variant for each kind of shadow.</summary>
sealed class LitShader(string vertex, string fragment, params string[] defines)
{
    readonly Shader?[] _variants = new Shader?[3];

    /// <summary>Activates the variant for the current quality.</summary>
    public Shader Use()
    {
        // 0: no shadows, 1: hard ones, 2: soft ones, which take several samples.
        var kind = Math.Clamp(Quality.Current.Shadows, 0, 2);
        var shader = _variants[kind] ??= new(vertex, fragment, [.. defines, $"SHADOW {kind}"]);
        shader.Use();
        return shader;
    }
}
