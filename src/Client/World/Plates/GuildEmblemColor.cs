using System.Runtime.InteropServices;

namespace Talveria.Client.World;

/// <summary>Emblems are 8 x 8 fields, each the number of one of these colours; the first row is the lowest.</summary>
public static class GuildEmblemColor
{
    public const int SIDE = 8, FIELDS = SIDE * SIDE, COLORS = 16;

    static readonly Dictionary<string, Sprite> s_emblems = [];

    static readonly Color[] s_colors =
    [
        new(255, 255, 255, 0), new(0, 0, 0), new(129, 130, 129), new(255, 255, 255),
        new(255, 0, 0), new(255, 130, 0), new(255, 255, 0), new(129, 255, 0),
        new(0, 255, 0), new(0, 255, 129), new(0, 255, 255), new(0, 130, 255),
        new(0, 0, 255), new(129, 0, 255), new(255, 0, 255), new(255, 0, 129),
    ];

    /// <summary>See-through for 0 and for what is no colour.</summary>
    public static Color GetColor(int id) => id >= 0 && id < s_colors.Length ? s_colors[id] : s_colors[0];

    /// <summary>The picture of an emblem, made once. An emblem with too few fields has empty ones at its end.</summary>
    public static Sprite CreateEmblemSprite(ReadOnlySpan<byte> emblem)
    {
        var key = Convert.ToBase64String(emblem);
        if (s_emblems.TryGetValue(key, out var known)) return known;
        var pixels = new Color[FIELDS];
        for (var i = 0; i < Math.Min(emblem.Length, pixels.Length); i++) pixels[(SIDE - 1 - i / SIDE) * SIDE + i % SIDE] = GetColor(emblem[i]);
        return s_emblems[key] = Sprite.FromPixels(SIDE, SIDE, MemoryMarshal.AsBytes<Color>(pixels));
    }

    public static Sprite GetEmblem(this InPacket packet) => CreateEmblemSprite(packet.GetArray(FIELDS));
}
