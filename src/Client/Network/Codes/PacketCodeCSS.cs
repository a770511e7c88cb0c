/*
 * Numbers the packets exchanged through NetworkManagerCSS, which raises listeners by code. Since
 * PacketCode has its own numbering, handlers for these belong in GameComponent.OnCSS and not in
 * On. While the handshake is pending, a queued packet is replaced by a newer one with the same
 * code.
 */
namespace Talveria.Client.Network;

/// <summary>The codes of packets to and from the connect server. They are independent of <see cref="PacketCode"/>.</summary>
public static class PacketCodeCSS
{
    /// <summary>
    /// Used in both directions: the server's greeting arrives with it, and SendHandShake answers
    /// with the same code.
    /// </summary>
    public const ushort CONNECT_SUCCESS = 0;
    /// <summary>
    /// Sent in reply to IN_APP_UPDATE; when received, it stops the waiting dots of
    /// ConnectServerService.
    /// </summary>
    public const ushort UPDATE_BUNDLES = 1;
    public const ushort NORMAL_LOGIN = 2;
    public const ushort NORMAL_REGISTER = 3;
    public const ushort PASSWORD_RECOVERY = 4;
    public const ushort PASSWORD_CHANGE = 5;
    public const ushort EMAIL_CHANGE = 6;
    public const ushort CHANNEL_LIST = 7;
    public const ushort SOCIAL_LOGIN = 8;
    public const ushort DEEPLINK_METRICS_LOGIN = 9;
    public const ushort UPDATE_LEGACY_ACCOUNT = 10;
    public const ushort GET_SOCIAL_NETWORKS = 11;
    public const ushort ASSOCIATE_SOCIAL_NETWORK = 12;
    public const ushort EXCEPTION = 13;
    public const ushort DEEPLINK_METRICS_REFERRER = 14;
    public const ushort DEEPLINK_METRICS_FIREBASE = 15;
    public const ushort ANNOUNCEMENT_DATA = 16;
    public const ushort ANNOUNCEMENT_REQUEST = 17;
    public const ushort CHARACTER_NAME_RANDOM_GENERATOR = 18;
    public const ushort IN_APP_UPDATE = 19;
    public const ushort CAPTCHA = 20;
    public const ushort CAPTCHA_RESULT = 21;
    public const ushort EXTERNAL_URL_LINKS = 22;
    public const ushort SUBSCRIPTION_LIST = 23;
    public const ushort LANGUAGE = 24;
    public const ushort SUBSCRIPTION_DATA = 25;
    public const ushort TRELO_SDK_DATA = 26;
    public const ushort BUNDLE_DATA = 27;
    public const ushort SERVER_LIST = 28;
    public const ushort SERVER_SELECT = 29;
    /// <summary>
    /// The numbering skips 30 here and 34 below, so values must stay explicit and not be derived
    /// from position.
    /// </summary>
    public const ushort SUBSCRIPTION_TRANSACTION = 31;
    public const ushort ACCOUNT_SUBSCRIPTION_DATA = 32;
    public const ushort CHANNEL_DATA = 33;
    public const ushort ACCOUNT_DELETE_STATE = 35;
    public const ushort ACCOUNT_DELETE = 36;
}
