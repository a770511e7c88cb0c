using Talveria.Client.Social;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player wants to write to somebody of this name. If it is empty, the player chooses the recipient.</summary>
    public static Signal<string> WriteMail { get; } = new();

    /// <summary>The player wants to answer a letter.</summary>
    public static Signal<ReplyMailData> ReplyMail { get; } = new();

    /// <summary>The mail with this id was opened.</summary>
    public static Signal<uint> SetMailRead { get; } = new();

    /// <summary>The last attachment of the mail with this id was taken.</summary>
    public static Signal<uint> SetMailEmpty { get; } = new();

    /// <summary>The mail with this id is gone.</summary>
    public static Signal<uint> SetMailGone { get; } = new();

    /// <summary>How many mails are unread, and whether the mailbox is full.</summary>
    public static Signal<int, bool> MailNotification { get; } = new();

    /// <summary>The player wants to top up with this coupon.</summary>
    public static Signal<string> CouponUse { get; } = new();
}
