using Talveria.Client.Ui;

namespace Talveria.Client.Social;

// What the server says of the mailboxes.
partial class UISocial
{
    const byte NEW_MAIL = 0, FULL = 1, NO_LONGER_FULL = 2, UNREAD = 3;
    const byte NO_SUCH_MAIL = 1, HOLDS_ITEMS = 2, BAG_FULL = 4;

    int _maxMails, _unreadCount;
    bool _full, _seeksUnread;

    /// <summary>Turns to the mailbox in which something is unread. The server only counts both together, so the letters are looked at first.</summary>
    public void TurnToUnread()
    {
        // As if the window opened anew, so that what has arrived meanwhile is listed.
        HandleWindowState(true);
        _seeksUnread = true;
        TurnTo(SocialTab.Mail);
    }

    void ListenToMail()
    {
        On(PacketCode.MAIL_LIST, HandleMailList);
        On(PacketCode.MAIL_REMOVE, HandleMailRemove);
        On(PacketCode.MAIL_COLLECT, HandleMailCollect);
        On(PacketCode.MAIL_NOTIFICATION, HandleMailNotification);
        Listen(Channels.SetMailRead, id => MailboxOf(id)?.Update(id, static mail => mail with { IsRead = true }));
        Listen(Channels.SetMailEmpty, id => MailboxOf(id)?.Update(id, static mail => mail with { Attachment = false }));
    }

    UIMailbox? MailboxOf(uint id) => Array.Find(_mailboxes, mailbox => mailbox.Find(id) is not null);

    void HandleMailList(InPacket packet)
    {
        var mailbox = _mailboxes[packet.GetBool() ? 1 : 0];
        _maxMails = packet.GetInt32();
        mailbox.Show(packet.Rest(MailModel.Read));
        UpdateMailCount();
        if (!_seeksUnread || mailbox != _mailboxes[0]) return;
        _seeksUnread = false;
        if (_unreadCount > 0 && mailbox.Models.All(static mail => mail.IsRead)) TurnTo(SocialTab.SystemMail);
    }

    /// <summary>What is unread, and in no list yet, may be in any mailbox that has not been looked into.</summary>
    void MarkUnread()
    {
        var unread = _mailboxes.Select(static mailbox => mailbox.IsListed ? mailbox.Models.Count(static mail => !mail.IsRead) : (int?)null).ToList();
        var rest = _unreadCount - unread.Sum();
        (_pages[(int)SocialTab.Mail].HasNews, _pages[(int)SocialTab.SystemMail].HasNews) = ((unread[0] ?? rest) > 0, (unread[1] ?? rest) > 0);
    }

    void UpdateMailCount()
    {
        MarkUnread();
        _mailboxes[0].ShowCount(T(1542, "<b>{0}</b> / {1}", _mailboxes[0].Models.Count, _maxMails), _full);
        _mailboxes[1].ShowCount(T(1750, "Notices: <b>{0}</b>", _mailboxes[1].Models.Count), false);
    }

    void HandleMailRemove(InPacket packet)
    {
        var (id, result, title) = (packet.GetUInt32(), packet.GetUInt8(), T(924, "Delete letters"));
        if (result == NO_SUCH_MAIL) PopUp.Show(title, MailTexts.Gone);
        if (result == HOLDS_ITEMS) ShowOnce(packet.Code, title, T(2447, "A letter stays until its attachments are taken."));
        if (result != 0) return;
        MailboxOf(id)?.Remove(id);
        Channels.SetMailGone.Invoke(id);
        UpdateMailCount();
    }

    void HandleMailCollect(InPacket packet)
    {
        var (list, result, id, title) = (packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt32(), T(925, "Collect attachments"));
        if (list >= _mailboxes.Length) return;
        if (result == NO_SUCH_MAIL) PopUp.Show(title, MailTexts.Gone);
        if (result == BAG_FULL) ShowOnce(packet.Code, title, MailTexts.BagFull);
        if (result != 0) return;
        Channels.SetMailRead.Invoke(id);
        Channels.SetMailEmpty.Invoke(id);
    }

    /// <summary>Each mail has an answer of its own, and all of them together one box.</summary>
    static void ShowOnce(ushort code, Caption title, Caption text) => PopUp.Show(new PopUpData { Title = title, Content = text, InstanceId = code });

    void HandleMailNotification(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case NEW_MAIL:
                ChatManager.AddEventMessage(T(904, "You have new mail."));
                AudioManager.PlayClip(nameof(UIClip.iFMailAlert));
                // It does not say which mailbox; a list that nobody has seen yet is asked for when its page opens.
                foreach (var mailbox in _mailboxes.Where(static mailbox => mailbox.IsListed)) mailbox.Refresh();
                break;
            case (FULL or NO_LONGER_FULL) and var kind:
                _full = kind == FULL;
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

/// <summary>The sign that mail is unread, or that no more fits in.</summary>
public sealed class UIMailNotification() : HudButton(Icon.Mail, T("Unread mail"))
{
    [Stands(Dock.Signs, HudOrder.Mail)]
    static UIMailNotification Sign() => new() { IsSign = true, Clicked = static () => UIWindow.Open<UISocial>()?.TurnToUnread() };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.MailNotification, (unread, isFull) =>
            (Count, HasNews, Hint) = (unread, isFull, isFull ? T("Your mailbox is full.") : T("Unread mail")));
    }

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        if (HasNews) painter.Sign(Icon.Warn, SkiaSharp.SKRect.Create(Box.Right - 10, Box.Top - 6, 15, 15), Theme.Bad);
    }
}
