using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>An effect that can be bought and worn.</summary>
/// <param name="Type">The part that shows the effect: a constant of <see cref="World.PlayerVisualEffect"/>.</param>
public sealed record VisualEffectData(byte Type, ushort Id, Item CurrencyItem, int Price, byte State)
{
    public const byte LOCKED = 0, OWNED = 1, ACTIVE = 2;

    /// <summary>The number of text ids reserved for the names of each type.</summary>
    public const int NAMES_PER_TYPE = 512;

    /// <summary>
    /// Effects have no own icons, so they use those of skills: sun, feather, wave, frost, moon, fire, lightning, bats, heart, stars.
    /// </summary>
    static readonly int[] s_skillIcons = [1230, 1214, 268, 1218, 1219, 1318, 1210, 3, 293, 1232];

    public string Name => LanguageManager.GetText(LanguageFile.VisualEffectName, Id + Type * NAMES_PER_TYPE);

    public static VisualEffectData Read(InPacket packet) =>
        new(Type: packet.GetUInt8(), Id: packet.GetUInt16(), CurrencyItem: packet.GetItem(), Price: packet.GetInt32(), State: packet.GetUInt8());

    /// <summary>The id of the skill whose icon an effect uses.</summary>
    /// <param name="id">The id within the type, or the collection's id, which is higher by a multiple of <see cref="NAMES_PER_TYPE"/>.</param>
    public static int SkillIconOf(uint id) => s_skillIcons[id % NAMES_PER_TYPE % s_skillIcons.Length];
}
