namespace Talveria.Client.Items;

/// <summary>Limits and rules of items. The server sets the two that are not constants.</summary>
public static class ItemDefine
{
    public const int MAX_SOCKET_SLOT = 5;
    public const int MAX_EXCELLENT = 6;
    public const int MAX_HARMONY_LEVEL = 14;
    public const int MAX_PET_LEVEL = 6;
    public const int MAX_ERRTEL_LEVEL = 11;

    /// <summary>A rank of an errtel only works if all lower ranks have at least this level.</summary>
    public const int MIN_ERRTEL_RANK_LEVEL = 7;
    public const int MAX_ERRTEL_RANK = 3;
    public const int MAX_WINGS_ELEMENTAL_OPTION_LEVEL = 16;
    public const int MAX_GUARDIAN_ELITE_OPTIONS = 2;

    static ItemDefine()
    {
        Game.OnRestart(Reset);
        Reset();
    }

    /// <summary>The highest upgrade level.</summary>
    public static int MAX_LEVEL { get; set; }

    /// <summary>Whether the older rules for harmony options apply.</summary>
    public static bool ClassicHarmony { get; set; }

    [RunAtStart]
    static void Init() => PacketReceiver.RegisterHandler(PacketCode.ITEM_DEFINES, static packet =>
    {
        MAX_LEVEL = packet.GetUInt8();
        ClassicHarmony = packet.GetBool();
        GameDefines.MountOnSafeZone = packet.GetBool();
        GameDefines.FlyOnSafeZone = packet.GetBool();
    });

    static void Reset()
    {
        MAX_LEVEL = 15;
        ClassicHarmony = false;
    }
}
