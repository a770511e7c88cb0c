namespace Talveria.Client.Items;

/// <summary>
/// Colour ids of items, messages and notices, with their colours in the theme. <see cref="DatabaseManager.GetColor"/> accepts the same ids, but
/// uses the downloaded palette, whose colours servers can change.
/// </summary>
public static class ItemColorType
{
    public const byte COMMON = 0;
    public const byte OPTION = 1;
    public const byte LOW_LEVEL = 2;
    public const byte LEVEL = 3;
    public const byte EXCELLENT = 4;
    public const byte ARCHANGEL = 6;
    public const byte LEGENDARY = 7;
    public const byte DISABLED = 10;
    public const byte PVP = 11;
    public const byte SOCKET = 12;
    public const byte TOOLTIP = 13;
    public const byte ANCIENT = 20;

    public static Color GetColor(int value) => value switch
    {
        OPTION => Theme.Option,
        LOW_LEVEL => Theme.Bad,
        LEVEL => Theme.Upgraded,
        EXCELLENT => Theme.Excellent,
        ARCHANGEL => Theme.Amber,
        LEGENDARY => Theme.Legendary,
        DISABLED => Theme.Disabled,
        PVP => Theme.PvP,
        SOCKET => Theme.Socket,
        TOOLTIP => Theme.Remark,
        ANCIENT => Theme.Ancient,
        _ => Color.White,
    };

    /// <summary>The colour as RRGGBB, for markup.</summary>
    public static string GetColorString(int value) => GetColor(value).RgbHex;
}

/// <summary>The colour for an item's remaining durability.</summary>
public static class ItemDurabilityState
{
    /// <param name="fraction">From 0 for a broken item to 1 for an intact one.</param>
    public static Color GetColor(float fraction) => MathF.Truncate(fraction * 10) switch
    {
        0 => new(255, 0, 0),
        1 => new(255, 50, 0),
        2 => new(255, 100, 0),
        3 => new(255, 150, 0),
        4 => new(255, 200, 0),
        5 => new(255, 255, 0),
        6 => new(200, 255, 0),
        7 => new(150, 255, 0),
        8 => new(100, 255, 0),
        9 => new(0, 255, 0),
        _ => Color.White,
    };
}
