using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>The chat channels that the player has muted, as flags. They are sent to the server on every change and character selection.</summary>
public static class LiveSettingFlag
{
    public const uint CHAT_NORMAL_FLAG = 1;
    public const uint CHAT_GLOBAL_FLAG = 2;
    public const uint CHAT_WHISPER_FLAG = 4;
    public const uint CHAT_PARTY_FLAG = 8;
    public const uint CHAT_GUILD_FLAG = 16;
    public const uint CHAT_SYSTEM_FLAG = 32;

    const string KEY = "LiveSetting";

    public static uint Flag
    {
        get => uint.TryParse(Prefs.GetText(KEY), NumberStyles.None, CultureInfo.InvariantCulture, out var flag) ? flag : 0;
        private set
        {
            Prefs.Set(KEY, value.ToString(CultureInfo.InvariantCulture));
            Prefs.Save();
        }
    }

    /// <summary>The flag of a chat type; 0 for a type that cannot be muted.</summary>
    public static uint GetChatFlag(byte type) => type <= 5 ? 1u << type : 0;

    /// <summary>Whether a chat type is muted.</summary>
    public static bool IsChatFlag(byte type) => (Flag & GetChatFlag(type)) != 0;

    public static void UpdateFlag(uint flag, bool add)
    {
        Flag = add ? Flag | flag : Flag & ~flag;
        SendFlags();
    }

    public static void SendFlags() => OutPacket.Create(PacketCode.LIVE_GAME_SETTINGS).AddUInt32(Flag).Send();
}
