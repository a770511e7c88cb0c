namespace Talveria.Engine;

/// <summary>Colours and measures of the user interface. Colours are sRGB and blended as such.</summary>
public static class Theme
{
    // Backgrounds and lines
    public static readonly Color Void = Hex(0x0B1217), Shade = Hex(0x0F1F2B), Dusk = Hex(0x18213A), Glass = Hex(0x101B23, .86f);
    public static readonly Color Well = Hex(0x0E171E), Tip = Hex(0x101A22), Ink = Hex(0x141F28), InkHigh = Hex(0x1C2A34);
    public static readonly Color SlateLow = Hex(0x243440), SlateHigh = Hex(0x2C3F4D), Line = Hex(0x394C5A), LineHigh = Hex(0x556C7D);

    // Text
    public static readonly Color Smoke = Hex(0x84949D), Ash = Hex(0xB1BBC0), Bone = Hex(0xECE6DA), Bright = Hex(0xFFFAF0), Unusable = Hex(0x63737F);

    // Amber for active elements, teal for power, threat for enemies
    public static readonly Color Amber = Hex(0xFFB347), AmberHigh = Hex(0xFFC25E), AmberLow = Hex(0xE88E2C), OnAmber = Hex(0x1F1206), AmberEdge = Hex(0xFFDD9E);
    public static readonly Color Teal = Hex(0x5FF0DC), Threat = Hex(0xFF5238), Good = Hex(0x86CB8B), Bad = Hex(0xF0796B);

    // Items
    public static readonly Color Common = Hex(0xD8D5CA), Option = Hex(0x83B5EE), Excellent = Hex(0xA6DB6E), Ancient = Hex(0xBBA3F7);
    public static readonly Color Legendary = Hex(0x5FF0DC), Socket = Hex(0xF08FC0), Disabled = Hex(0x81919A);
    public static readonly Color Upgraded = Hex(0xEFC878), PvP = Hex(0xD3A5D9), Remark = Hex(0xE5C9AE);

    // Names and chat
    public static readonly Color MonsterName = Hex(0xFFC9BB), PartyName = Hex(0xAFD2FC), GuildLine = Hex(0xD5DADA);
    public static readonly Color GuildChat = Hex(0x9FDCA6), TradeChat = Hex(0xE9C98F), WhisperChat = Hex(0xF0A9CB);

    // The first three places
    public static readonly Color Gold = Hex(0xEFC878), Silver = Hex(0xD5DDDE), Bronze = Hex(0xDE9468);

    // Slots
    public static readonly Color SlotLow = Hex(0x16222B), SlotLine = Hex(0x324554), SlotIcon = Hex(0x293B48),
        SkillLine = Hex(0x475B6A), LevelText = Hex(0xFFE6BE);
    public static readonly Color MenuLine = Hex(0x425869), MenuIcon = Hex(0xD5D3C9);

    /// <summary>Distances between elements.</summary>
    public const float Gap = 6, WideGap = 12, SectionGap = 18, Margin = 24;

    /// <summary>The corner radius of windows, tooltips and large panels.</summary>
    public const float WindowCorner = 6;

    /// <summary>The corner radius of everything else.</summary>
    public const float Corner = 3;

    /// <summary>Seconds that a control takes to light up under the pointer, to show a press, or to slide to its other state.</summary>
    public const double HoverSeconds = 0.09, PressSeconds = 0.06, SlideSeconds = 0.12;

    /// <summary>A colour of the palette for each range of hues, with the end of the range in degrees.</summary>
    static readonly (float Until, Color Color)[] s_hues =
    [
        (18, Bad), (42, Amber), (66, Upgraded), (105, Excellent), (160, Good), (195, Legendary), (245, Option), (290, Ancient), (345, Socket), (361, Bad),
    ];

    /// <summary>Replaces a bright colour from the game's data or a server by the palette's colour of that hue. Pale colours stay.</summary>
    public static Color NearestColor(Color color)
    {
        ((SkiaSharp.SKColor)color).ToHsv(out var hue, out var saturation, out _);
        return saturation < 40 ? color : Array.Find(s_hues, range => hue < range.Until).Color.Fade(color.A / 255f);
    }

    public static Color Hex(uint rgb, float alpha = 1) => new((byte)(rgb >> 16), (byte)(rgb >> 8), (byte)rgb, (byte)MathF.Round(alpha * 255));
}

public enum Face : byte { Regular, Bold, Serif }

/// <summary>A text style: face, size, line height, colour.</summary>
public sealed record Look(Face Face, float Size, float Line, Color Color)
{
    /// <summary>The width of a dark outline, which keeps the text readable on the 3D scene.</summary>
    public float Halo { get; init; }

    /// <summary>Whether each letter is cached as a <see cref="Stamp"/>, for short texts of one colour that are redrawn all the time.</summary>
    public bool IsStamped { get; init; }

    /// <summary>The least font size. Smaller text is unreadable on a screen 720 pixels high.</summary>
    public const float Smallest = 15;

    public static readonly Look
        GameTitle = new(Face.Serif, 126, 126, Theme.Hex(0xF1EADD)),
        StageName = new(Face.Serif, 48, 54, Theme.Bone),
        BossName = new(Face.Serif, 30, 36, Theme.Bone),
        Title = new(Face.Serif, 27, 33, Theme.Bone),
        Name = new(Face.Serif, 24, 30, Theme.Bone),
        Critical = new(Face.Bold, 36, 36, Theme.Teal) { Halo = 1.5f },
        Damage = new(Face.Bold, 24, 24, Theme.Hex(0xF6F0E4)) { Halo = 1.5f },
        Large = new(Face.Bold, 21, 24, Theme.Bone),
        Strong = new(Face.Bold, 18, 24, Theme.Bone),
        Value = new(Face.Bold, 15, 21, Theme.Bone),
        Field = new(Face.Regular, 18, 24, Theme.Bone),
        Text = new(Face.Regular, 15, 21, Theme.Bone),
        Quiet = new(Face.Regular, 15, 21, Theme.Ash),
        Hint = new(Face.Regular, 15, 21, Theme.Smoke);

    /// <summary>This style with a halo, for text on the 3D scene.</summary>
    public Look OnScene => this with { Halo = 1 };

    public Look In(Color color) => this with { Color = color };
}
