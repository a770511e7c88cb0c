/*
 * Maps the numeric ids of elements and errtel sockets to display names and, for elements, to
 * colours. Each class has its own numbering, so an id only has meaning together with its class: 3
 * is ice for a seed sphere, but earth for a pentagram. Lookups accept any int and answer an
 * unknown id with a fallback colour or an empty text instead of failing.
 */
namespace Talveria.Client.Items;

/// <summary>Elements of the seed spheres that go into sockets.</summary>
public static class ItemSocketType
{
    public const byte FIRE = 1;
    public const byte WATER = 2;
    public const byte ICE = 3;
    public const byte WIND = 4;
    public const byte LIGHTNING = 5;
    public const byte EARTH = 6;

    /// <summary>
    /// The order must follow the ids above, as GetName takes id - FIRE as the index: EARTH, 6,
    /// reads entry 5.
    /// </summary>
    static readonly IndexedTexts s_names = new(789, "Fire", "Water", "Ice", "Wind", "Lightning", "Earth");

    public static Color GetColor(int id) => id switch
    {
        FIRE => new(255, 0, 0),
        WATER => new(0, 0, 255),
        ICE => new(0, 255, 255),
        WIND => new(0, 255, 0),
        LIGHTNING => new(255, 255, 0),
        EARTH => new(255, 0, 255),
        _ => Color.White,
    };

    public static string GetName(int id) => id is >= FIRE and <= EARTH ? s_names[id - FIRE] : "";
}

/// <summary>Elements of pentagrams, wings and characters.</summary>
public static class ElementAttributeType
{
    public const byte NONE = 0;
    public const byte FIRE = 1;
    public const byte WATER = 2;
    public const byte EARTH = 3;
    public const byte WIND = 4;
    public const byte DARKNESS = 5;
    /// <summary>
    /// One past the last element and excluded by Is. A new element must go below it, and into All,
    /// the names and the colours.
    /// </summary>
    public const byte MAX = 6;

    public static readonly byte[] All = [FIRE, WATER, EARTH, WIND, DARKNESS];

    static readonly IndexedTexts s_names = new(112, "Fire", "Water", "Earth", "Wind", "Darkness");

    public static bool Is(int id) => id is > NONE and < MAX;

    public static Color GetColor(int id) => id switch
    {
        FIRE => new(255, 71, 26),
        WATER => new(102, 179, 255),
        EARTH => new(255, 191, 0),
        WIND => new(57, 230, 0),
        DARKNESS => new(163, 26, 255),
        _ => Color.White,
    };

    public static Caption GetCaption(int id) => Is(id) ? s_names[id - FIRE] : "";

    /// <summary>The theme's closest colour, for windows.</summary>
    public static Color GetThemeColor(int id) => Theme.NearestColor(GetColor(id));

    public static string GetName(int id) => GetCaption(id);
}

/// <summary>The errtel sockets of a pentagram.</summary>
public static class PentagramSocketType
{
    public const byte ANGER = 0;
    public const byte BLESSING = 1;
    public const byte INTEGRITY = 2;
    public const byte DIVINITY = 3;
    public const byte RADIANCE = 4;
    public const byte MAX = 5;

    /// <summary>
    /// The ids start at 0, so GetName uses them as the index without a shift.
    /// </summary>
    static readonly IndexedTexts s_names = new(795, "Anger", "Blessing", "Integrity", "Divinity", "Radiance");

    public static string GetName(int id) => id is >= ANGER and < MAX ? s_names[id] : "";
}
