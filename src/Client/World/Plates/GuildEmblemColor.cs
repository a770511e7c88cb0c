using System.Runtime.InteropServices;

namespace Talveria.Client.World;

/// <summary>The colours and sprites of emblems. An emblem has 8 x 8 fields with the index of a colour each, beginning with the bottom row.</summary>
public static class GuildEmblemColor
{
    public const int SIDE = 8, PIXEL_COUNT = SIDE * SIDE, COLORS = 16;

    static readonly Dictionary<string, Sprite> s_emblems = [];

    static readonly Color[] s_colors =
    [
        new(255, 255, 255, 0), new(0, 0, 0), new(129, 130, 129), new(255, 255, 255),
        new(255, 0, 0), new(255, 130, 0), new(255, 255, 0), new(129, 255, 0),
        new(0, 255, 0), new(0, 255, 129), new(0, 255, 255), new(0, 130, 255),
        new(0, 0, 255), new(129, 0, 255), new(255, 0, 255), new(255, 0, 129),
    ];

    /// <summary>Transparent for 0 and for unknown indices.</summary>
    public static Color GetColor(int id) => id >= 0 && id < s_colors.Length ? s_colors[id] : s_colors[0];

    /// <summary>Returns the sprite of an emblem, which is cached. Missing fields at the end are transparent.</summary>
    public static Sprite CreateEmblemSprite(ReadOnlySpan<byte> emblem)
    {
        var key = Convert.ToBase64String(emblem);
        if (s_emblems.TryGetValue(key, out var known)) return known;
        var pixels = new Color[PIXEL_COUNT];
        for (var i = 0; i < Math.Min(emblem.Length, pixels.Length); i++) pixels[(SIDE - 1 - i / SIDE) * SIDE + i % SIDE] = GetColor(emblem[i]);
        return s_emblems[key] = Sprite.FromPixels(SIDE, SIDE, MemoryMarshal.AsBytes<Color>(pixels));
    }

    public static Sprite GetEmblem(this InPacket packet) => CreateEmblemSprite(packet.GetArray(PIXEL_COUNT));
}
