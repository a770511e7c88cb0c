using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;
using static Talveria.Client.ItemWindows.UpgradeField;
using static Talveria.Client.Network.PacketCode;
using Tab = Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

/// <summary>The tabs of the upgrade window.</summary>
public enum UIItemUpgradeTab
{
    LEVEL, OPTION, HARMONY, PVP, MYSTERIOUS_STONE, SEED, UPGRADE, ERRTEL, MASTERY, WINGS_ELEMENTAL,
    GUARDIAN_LEVEL, GUARDIAN_ELITE, EARRING_LEVEL, HARMONY_BONUS, SOCKET_EXPANSION, QUALITY_ATTRIBUTES,
}

/// <summary>The fields of an answer about an upgrade. <see cref="UpgradeOffer.Read"/> defines their types.</summary>
public enum UpgradeField { Available, Stars, Preview, MaxSockets, Price, Rate, Reward, Cap, Warning, Materials }

/// <summary>
/// One kind of upgrade and its packets. The answers of all kinds share a few fields, but in different orders.
/// </summary>
/// <param name="Flag">The flag of items that allow this upgrade.</param>
/// <param name="Requirements">The packet code that requests the requirements. Its answer has the fields of <paramref name="RequirementFields"/>.</param>
/// <param name="Upgrade">The packet code that requests the upgrade.</param>
public sealed record UpgradeKind(Tab Tab, uint Flag, Icon Icon, Caption Name, ushort Requirements, ushort Upgrade, UpgradeField[] RequirementFields)
{
    public const byte SUCCESS = 0, FAILURE = 1;

    /// <summary>The choice in a request for harmony requirements. The upgrade request sends 0 for low and 1 for high instead.</summary>
    public const byte HARMONY_REMOVE = 0, HARMONY_LOW = 1, HARMONY_HIGH = 2, HARMONY_ADD = 255;

    /// <summary>The mode of a socket request.</summary>
    public const byte SPHERE_IN = 1, SPHERE_OUT = 2;

    /// <summary>In the order of the tabs.</summary>
    public static IReadOnlyList<UpgradeKind> All { get; } =
    [
        new(Tab.LEVEL, UPGRADE_LEVEL, Icon.ArrowUp, T("Level"),
            ITEM_LEVEL_UPGRADE_REQUIREMENTS, ITEM_LEVEL_UPGRADE, [Stars, Preview, Price, Rate, Reward, Warning, Materials])
        {
            IsResultFirst = true, SuccessFields = [Cap, Stars], FailureFields = [Cap, Stars],
        },
        new(Tab.OPTION, UPGRADE_OPTION, Icon.Plus, T("Option"),
            ITEM_OPTION_UPGRADE_REQUIREMENTS, ITEM_OPTION_UPGRADE, [Stars, Preview, Price, Rate, Reward, Materials])
        {
            IsResultFirst = true, SuccessFields = [Cap, Stars], FailureFields = [Cap, Stars],
        },
        new(Tab.HARMONY, UPGRADE_HARMONY, Icon.Note, T("Harmony"),
            HARMONY_ENHANCED_REQUIREMENTS, HARMONY_ENHANCED_ADD, [Preview, Stars, Rate, Reward, Price, Materials]),
        new(Tab.HARMONY_BONUS, UPGRADE_HARMONY_BONUS, Icon.Horn, T(1958, "Harmony bonus"),
            HARMONY_ENHANCED_REQUIREMENTS, HARMONY_ENHANCED_BONUS, [Preview, Stars, Rate, Reward, Price, Materials])
        {
            SuccessFields = [Cap, Stars], FailureFields = [Stars],
        },
        new(Tab.PVP, UPGRADE_PVP, Icon.Daggers, T("Against players"),
            ITEM_PVP_UPGRADE_REQUIREMENTS, ITEM_PVP_UPGRADE, [Preview, Price, Rate, Reward, Materials])
        {
            IsResultFirst = true,
        },
        new(Tab.MYSTERIOUS_STONE, UPGRADE_MYSTERIOUS_STONE, Icon.Dice, T("Mystery"),
            ITEM_MYS_UPGRADE_REQUIREMENTS, ITEM_MYS_UPGRADE, [Preview, Rate, Reward, Materials])
        {
            IsResultFirst = true, Errors = UpgradeTexts.Basic,
        },
        new(Tab.SEED, UPGRADE_SEED, Icon.Target, T("Seed spheres"),
            ITEM_SEED_SPHERE_UPGRADE_REQUIREMENTS, ITEM_SEED_SPHERE_UPGRADE, [Preview, Rate, Reward, Price, Materials])
        {
            IsResultFirst = true, HasInt32Slot = true, Errors = UpgradeTexts.Seed,
        },
        new(Tab.UPGRADE, UPGRADE_ID, Icon.Anvil, T("Reforge"),
            ITEM_UPGRADE_REQUIREMENTS, ITEM_UPGRADE, [Preview, Price, Rate, Reward, Warning, Materials])
        {
            IsResultFirst = true,
        },
        // Errtel answers have other fields, so UIItemUpgrade reads them itself.
        new(Tab.ERRTEL, UPGRADE_ERRTEL, Icon.StarDisc, T("Errtel ranks"), ERRTEL_UPGRADE_DATA, ERRTEL_UPGRADE_LEVEL, []),
        new(Tab.MASTERY, UPGRADE_MASTERY, Icon.Crown, T("Mastery"),
            ITEM_MASTERY_UPGRADE_REQUIREMENTS, ITEM_MASTERY_UPGRADE, [Preview, Rate, Reward, Materials])
        {
            Errors = UpgradeTexts.Basic,
        },
        new(Tab.WINGS_ELEMENTAL, UPGRADE_WINGS_ELEMENTAL, Icon.Wings, T("Elements"),
            ITEM_WINGS_ELEMENTAL_UPGRADE_REQUIREMENTS, ITEM_WINGS_ELEMENTAL_UPGRADE, [Preview, Rate, Reward, Price, Materials])
        {
            Errors = UpgradeTexts.Basic,
        },
        new(Tab.GUARDIAN_LEVEL, ItemChainedFlag.UPGRADE_GUARDIAN_LEVEL, Icon.Horse, T("Mount level"),
            UPGRADE_GUARDIAN_LEVEL_REQUIREMENTS, PacketCode.UPGRADE_GUARDIAN_LEVEL, [Preview, Rate, Reward, Price, Materials]),
        new(Tab.GUARDIAN_ELITE, ItemChainedFlag.UPGRADE_GUARDIAN_ELITE, Icon.Medal, T("Elite option"),
            UPGRADE_GUARDIAN_ELITE_REQUIREMENTS, PacketCode.UPGRADE_GUARDIAN_ELITE, [Preview, Rate, Reward, Price, Materials]),
        new(Tab.EARRING_LEVEL, ItemChainedFlag.UPGRADE_EARRING_LEVEL, Icon.Earrings, T("Earring level"),
            UPGRADE_EARRING_LEVEL_REQUIREMENTS, PacketCode.UPGRADE_EARRING_LEVEL, [Preview, Rate, Reward, Price, Materials]),
        new(Tab.SOCKET_EXPANSION, UPGRADE_SOCKET_EXPANSION, Icon.Lozenge, T("More sockets"),
            ITEM_UPGRADE_SOCKET_EXPANSION_REQUIREMENTS, ITEM_UPGRADE_SOCKET_EXPANSION, [Preview, MaxSockets, Price, Rate, Reward, Materials]),
        new(Tab.QUALITY_ATTRIBUTES, UPGRADE_QUALITY_ATTRIBUTES, Icon.Sparkles, T("Quality"),
            ITEM_UPGRADE_QUALITY_ATTRIBUTES_REQUIREMENTS, ITEM_UPGRADE_QUALITY_ATTRIBUTES, [Available, Preview, Rate, Price, Reward, Materials])
        {
            HasInt32Slot = true, Errors = UpgradeTexts.Quality,
        },
    ];

    /// <summary>Whether the result comes before storage and slot, not after them.</summary>
    public bool IsResultFirst { get; init; }

    /// <summary>Whether the slot is sent as four bytes, not as one.</summary>
    public bool HasInt32Slot { get; init; }

    /// <summary>The last fields of the answer after a success.</summary>
    public UpgradeField[] SuccessFields { get; init; } = [Cap];

    /// <summary>The last fields of the answer after a failure.</summary>
    public UpgradeField[] FailureFields { get; init; } = [];

    public ResultTexts Errors { get; init; } = UpgradeTexts.Common;

    public static UpgradeKind Of(Tab tab) => All.First(kind => kind.Tab == tab);
}
