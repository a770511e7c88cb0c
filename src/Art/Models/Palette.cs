using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Talveria.Art.Models;

/// <summary>Finds colours by name, in a recipe or else in Colors.txt. Texts hold sRGB, vectors hold linear colours.</summary>
public static class Palette
{
    static readonly Dictionary<string, string> s_common = RecipeReader.Load("Colors.txt")["common"].Colors;

    /// <summary>The colour of a role. One for the given tier, such as "main3", takes precedence.</summary>
    public static Vector3 Find(Recipe recipe, string role, int tier = 0)
    {
        if (role[0] == '#')
            return Linear(role);
        if (recipe.Colors.TryGetValue(role + tier, out var color) || recipe.Colors.TryGetValue(role, out color) || s_common.TryGetValue(role, out color))
            return Linear(color);
        // A template sets these colours later. Off-white can still be shaded lighter.
        return role is "A" or "B" ? new Vector3(.9f) : throw new FormatException($"{recipe.Name} has no colour {role}");
    }

    /// <summary>Colours by role, from a text such as "main #6d4a74  tip #e8825c".</summary>
    public static Dictionary<string, string> Pairs(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries)
        .Chunk(2).ToDictionary(pair => pair[0], pair => pair[1]);

    public static Vector3 Linear(string hex)
    {
        var value = int.Parse(hex.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture);
        return new Vector3(Linear((value >> 16) / 255f), Linear((value >> 8 & 255) / 255f), Linear((value & 255) / 255f));
    }

    public static string Hex(Vector3 color) =>
        $"#{(int)MathF.Round(Srgb(color.X) * 255):x2}{(int)MathF.Round(Srgb(color.Y) * 255):x2}{(int)MathF.Round(Srgb(color.Z) * 255):x2}";

    /// <summary>Converts a linear colour to an sRGB pixel.</summary>
    public static SKColor ToPixel(Vector3 color) => new(Channel(color.X), Channel(color.Y), Channel(color.Z));

    static byte Channel(float value) => (byte)Math.Clamp(255 * Srgb(value), 0, 255);

    static float Linear(float c) => c <= .04045f ? c / 12.92f : MathF.Pow((c + .055f) / 1.055f, 2.4f);

    public static float Srgb(float c) => c <= .0031308f ? c * 12.92f : 1.055f * MathF.Pow(c, 1 / 2.4f) - .055f;
}
