using Talveria.Client.Ui;

namespace Talveria.Client.Social;

// The mail packets, and the marks for unread mail.
partial class UISocial
{
    /// <summary>The kinds of MAIL_NOTIFICATION.</summary>
    const byte NEW_MAIL = 0, FULL = 1, NO_LONGER_FULL = 2, UNREAD = 3;

    /// <summary>Why a mail was not deleted, or its attachments not collected.</summary>
    const byte NO_SUCH_MAIL = 1, HOLDS_ITEMS = 2, BAG_FULL = 4;

    int _maxMails;
    int _unreadCount;

    /// <summary>The mailbox for letters is full.</summary>
    bool _full;

    /// <summary>Whether to switch to the notices if the requested list of letters has no unread one.</summary>
    bool _seeksUnread;

    /// <summary>Opens the mailbox with unread mail. The server sends only one count for both, so the letters are checked first.</summary>
    public void OpenUnread()
    {
        // Resets the window as on opening, so that new mail is listed.
        HandleWindowState(true);
        _seeksUnread = true;
        ShowTab(SocialTab.Mail);
    }

    void ListenToMail()
    {
        On(PacketCode.MAIL_LIST, HandleMailList);
        On(PacketCode.MAIL_REMOVE, HandleMailRemove);
        On(PacketCode.MAIL_COLLECT, HandleMailCollect);
        On(PacketCode.MAIL_NOTIFICATION, HandleMailNotification);
        Listen(Channels.SetMailRead, id => MailboxOf(id)?.Update(id, static mail => mail with { IsRead = true }));
        Listen(Channels.SetMailAttachmentsTaken, id => MailboxOf(id)?.Update(id, static mail => mail with { Attachment = false }));
    }

    UIMailbox? MailboxOf(uint id) => Array.Find(_mailboxes, mailbox => mailbox.Find(id) is not null);

    void HandleMailList(InPacket packet)
    {
        var mailbox = packet.GetBool() ? NoticeBox : LetterBox;
        _maxMails = packet.GetInt32();
        mailbox.Show(packet.ReadToEnd(MailModel.Read));
        UpdateMailCount();
        if (!_seeksUnread || mailbox != LetterBox) return;
        _seeksUnread = false;
        if (_unreadCount > 0 && mailbox.Models.All(static mail => mail.IsRead)) ShowTab(SocialTab.SystemMail);
    }

    /// <summary>Marks the tabs with unread mail. Unread mail that is in no list may be in any mailbox whose list has not arrived yet.</summary>
    void MarkUnread()
    {
        var letters = UnreadIn(LetterBox);
        var notices = UnreadIn(NoticeBox);
        var unlisted = _unreadCount - (letters ?? 0) - (notices ?? 0);
        _pages[(int)SocialTab.Mail].HasNews = (letters ?? unlisted) > 0;
        _pages[(int)SocialTab.SystemMail].HasNews = (notices ?? unlisted) > 0;

        static int? UnreadIn(UIMailbox mailbox) => mailbox.IsLoaded ? mailbox.Models.Count(static mail => !mail.IsRead) : null;
    }

    void UpdateMailCount()
    {
        MarkUnread();
        LetterBox.ShowCount(T(1542, "<b>{0}</b> / {1}", LetterBox.Models.Count, _maxMails), _full);
        NoticeBox.ShowCount(T(1750, "Notices: <b>{0}</b>", NoticeBox.Models.Count), false);
    }

    void HandleMailRemove(InPacket packet)
    {
        var id = packet.GetUInt32();
        var result = packet.GetUInt8();
        var title = T(924, "Delete letters");
        if (result == NO_SUCH_MAIL) PopUp.Show(title, MailTexts.Gone);
        if (result == HOLDS_ITEMS) ShowOnce(packet.Code, title, T(2447, "A letter stays until its attachments are taken."));
        if (result != 0) return;
        MailboxOf(id)?.Remove(id);
        Channels.SetMailGone.Invoke(id);
        UpdateMailCount();
    }

    void HandleMailCollect(InPacket packet)
    {
        var list = packet.GetUInt8();
        var result = packet.GetUInt8();
        var id = packet.GetUInt32();
        var title = T(925, "Collect attachments");
        // Ignores answers for an unknown mailbox.
        if (list >= _mailboxes.Length) return;
        if (result == NO_SUCH_MAIL) PopUp.Show(title, MailTexts.Gone);
        if (result == BAG_FULL) ShowOnce(packet.Code, title, MailTexts.BagFull);
        if (result != 0) return;
        Channels.SetMailRead.Invoke(id);
        Channels.SetMailAttachmentsTaken.Invoke(id);
    }

    /// <summary>Shows one message for several mails, although the server answers for each of them.</summary>
    static void ShowOnce(ushort code, Caption title, Caption text) => PopUp.Show(new PopUpData { Title = title, Content = text, InstanceId = code });

    void HandleMailNotification(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case NEW_MAIL:
                ChatManager.AddEventMessage(T(904, "You have new mail."));
                AudioManager.PlayClip(nameof(UIClip.iFMailAlert));
                // The server does not say which mailbox has it. Lists that are not loaded yet are requested when their tab opens.
                foreach (var mailbox in _mailboxes.Where(static mailbox => mailbox.IsLoaded)) mailbox.Refresh();
                break;
            case FULL:
                _full = true;
                break;
            case NO_LONGER_FULL:
                _full = false;
                break;
            case UNREAD:
                _unreadCount = packet.GetInt32();
                break;
        }
        MarkUnread();
        MenuTile.Of(MenuEntry.Mail)?.HasNews = _unreadCount > 0;
        Channels.MailNotification.Invoke(_unreadCount, _full);
    }
}

/// <summary>The HUD icon for unread mail or a full mailbox.</summary>
public sealed class UIMailNotification() : HudButton(Icon.Mail, T("Unread mail"))
{
    [InGameplayScene(Dock.Signs, HudOrder.Mail)]
    static UIMailNotification Sign() => new() { ShowsOnlyWithNews = true, Clicked = static () => UIWindow.Open<UISocial>()?.OpenUnread() };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.MailNotification, (unread, isFull) =>
        {
            Count = unread;
            // Also keeps the icon visible when no mail is unread.
            HasNews = isFull;
            Hint = isFull ? T("Your mailbox is full.") : T("Unread mail");
        });
    }

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        if (HasNews) painter.DrawIcon(Icon.Warn, SkiaSharp.SKRect.Create(Box.Right - 10, Box.Top - 6, 15, 15), Theme.Bad);
    }
}
