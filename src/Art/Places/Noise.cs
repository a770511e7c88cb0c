namespace Talveria.Art.Places;

/// <summary>Pseudo-random values that are the same on every machine and in every run.</summary>
static class Noise
{
    /// <summary>A value from 0 to 1 for a grid point and a seed.</summary>
    public static float Hash(int x, int z, int seed)
    {
        var h = unchecked((uint)x * 0x9E3779B1u ^ (uint)z * 0x85EBCA77u ^ (uint)seed * 0xC2B2AE3Du);
        h = unchecked((h ^ h >> 15) * 0x2C1B3C6Du);
        h = unchecked((h ^ h >> 12) * 0x297A2D39u);
        return (h ^ h >> 15) / 4294967296f;
    }

    /// <summary>Smooth noise from -0.5 to 0.5. Its bumps are "cell" wide. With a "wrap" above 0, it repeats after that many bumps.</summary>
    public static float At(float x, float z, float cell, int seed, int wrap = 0)
    {
        x = x / cell;
        z = z / cell;
        var cx = (int)MathF.Floor(x);
        var cz = (int)MathF.Floor(z);
        var fx = SmoothStep(x - cx);
        var fz = SmoothStep(z - cz);
        var near = Corner(cx, cz) + (Corner(cx + 1, cz) - Corner(cx, cz)) * fx;
        var far = Corner(cx, cz + 1) + (Corner(cx + 1, cz + 1) - Corner(cx, cz + 1)) * fx;
        return near + (far - near) * fz - .5f;

        float Corner(int i, int j) => wrap == 0 ? Hash(i, j, seed) : Hash((i % wrap + wrap) % wrap, (j % wrap + wrap) % wrap, seed);
    }

    /// <summary>The smoothstep function: 0 below 0, 1 above 1, and a smooth transition between them.</summary>
    public static float SmoothStep(float x)
    {
        x = Math.Clamp(x, 0, 1);
        return x * x * (3 - 2 * x);
    }

    public static float Lerp(float a, float b, float t) => a + (b - a) * t;
}
