using Talveria.Client.Social;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player wants to write to somebody of this name, or to anybody when it is empty; or to answer a letter.</summary>
    public static Signal<string> WriteMail { get; } = new();
    public static Signal<ReplyMailData> ReplyMail { get; } = new();

    /// <summary>The mail of this id was opened, or its last attachment taken.</summary>
    public static Signal<uint> SetMailRead { get; } = new();
    public static Signal<uint> SetMailEmpty { get; } = new();

    /// <summary>A mail of this id is gone.</summary>
    public static Signal<uint> SetMailGone { get; } = new();

    /// <summary>How many mails are unread, and whether the mailbox is full.</summary>
    public static Signal<int, bool> MailNotification { get; } = new();

    /// <summary>The player wants to top up with this coupon.</summary>
    public static Signal<string> CouponUse { get; } = new();
}
