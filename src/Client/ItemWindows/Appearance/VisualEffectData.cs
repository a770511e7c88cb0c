using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>An effect that can be bought and worn.</summary>
/// <param name="Type">Where it shows; see <see cref="World.PlayerVisualEffect"/>.</param>
public sealed record VisualEffectData(byte Type, ushort Id, Item CurrencyItem, int Price, byte State)
{
    public const byte LOCKED = 0, OWNED = 1, ACTIVE = 2;

    /// <summary>How many names the file of texts has room for in each type.</summary>
    public const int NAMES_PER_TYPE = 512;

    /// <summary>
    /// Effects have no pictures, so they borrow those of skills: sun, feather, wave, frost, moon, fire, lightning, bats, heart, stars.
    /// </summary>
    static readonly int[] s_pictures = [1230, 1214, 268, 1218, 1219, 1318, 1210, 3, 293, 1232];

    public string Name => LanguageManager.GetText(LanguageFile.VisualEffectName, Id + Type * NAMES_PER_TYPE);

    public static VisualEffectData Read(InPacket packet) =>
        new(Type: packet.GetUInt8(), Id: packet.GetUInt16(), CurrencyItem: packet.GetItem(), Price: packet.GetInt32(), State: packet.GetUInt8());

    /// <summary>The skill whose picture stands for an effect, the same in every type.</summary>
    /// <param name="id">The number of the effect in its type, or that in the collection, which counts through all types.</param>
    public static int PictureOf(uint id) => s_pictures[id % NAMES_PER_TYPE % s_pictures.Length];
}
