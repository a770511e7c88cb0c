namespace Talveria.Client.Foundation;

/// <summary>Limits and switches that several features share. The servers set the properties.</summary>
public static class GameDefines
{
    public const float COMMON_ANIMATION_SPEED = 0.25f;
    public const float CAMERA_FAR = 250;

    // Unused
    public const float UNIT_SKILL_MOVE_TIME = 5;
    public const int MINIMUM_PK_LEVEL_TO_TARGET = 5;
    public const float CAMERA_FOV = 25;
    public const int QUEST_MAX_REWARDS = 3;

    static GameDefines()
    {
        Game.OnRestart(Reset);
        Reset();
    }

    // Length limits of input fields. A maximum of 0 means no limit.
    public static int NameLenghtMin { get; set; }
    public static int NameLenghtMax { get; set; }
    public static int AccountLenghtMin { get; set; }
    public static int AccountLenghtMax { get; set; }
    public static int PasswordLenghtMin { get; set; }
    public static int PasswordLenghtMax { get; set; }
    public static int EmailLenghtMin { get; set; }
    public static int EmailLenghtMax { get; set; }

    public static bool IsClassicMaps { get; set; }
    public static bool MountOnSafeZone { get; set; }
    public static bool FlyOnSafeZone { get; set; }

    /// <summary>Combines the group and index of an item, as in tables, into the id used in packets: seven bits for the group, nine for the index.</summary>
    public static ushort ItemId(byte group, ushort index) => (ushort)((group & 127) * 512 + index);

    static void Reset()
    {
        NameLenghtMin = NameLenghtMax = AccountLenghtMin = AccountLenghtMax = 0;
        PasswordLenghtMin = PasswordLenghtMax = EmailLenghtMin = EmailLenghtMax = 0;
        IsClassicMaps = false;
        MountOnSafeZone = FlyOnSafeZone = true;
    }
}
