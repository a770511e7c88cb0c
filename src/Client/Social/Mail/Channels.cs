using Talveria.Client.Social;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Opens a letter to the player with this name. With an empty name, the recipient can be edited.</summary>
    public static Signal<string> WriteMail { get; } = new();

    /// <summary>Opens a reply to a letter.</summary>
    public static Signal<ReplyMailData> ReplyMail { get; } = new();

    /// <summary>The mail with this id was opened.</summary>
    public static Signal<uint> SetMailRead { get; } = new();

    /// <summary>The last attachment of the mail with this id was taken.</summary>
    public static Signal<uint> SetMailAttachmentsTaken { get; } = new();

    /// <summary>The mail with this id was deleted.</summary>
    public static Signal<uint> SetMailGone { get; } = new();

    /// <summary>How many mails are unread, and whether the mailbox is full.</summary>
    public static Signal<int, bool> MailNotification { get; } = new();

    /// <summary>Opens the top-up window with this coupon.</summary>
    public static Signal<string> CouponUse { get; } = new();
}
