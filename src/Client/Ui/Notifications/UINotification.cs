/*
 * Keeps one page of notifications, ordered by id, together with the unread count, and changes both
 * when packets arrive. Opening the window clears the old page and requests page 1, and HandleList
 * then replaces the whole page with the answer. Add and Forget change single entries between
 * answers. Unread follows only the server's count packet and the reset on the way to the login,
 * and each change goes out through Channels.NotificationCount.
 */
namespace Talveria.Client.Ui;

/// <summary>The notifications of the player's account, in pages. The server sends new ones by itself.</summary>
public sealed partial class UINotification(UIWindow window) : Panel
{
    readonly SortedDictionary<uint, NotificationData> _notifications = [];

    public int Unread { get; private set; }

    protected override void OnCreate()
    {
        WhenOpened(window, Open);
        // This window survives a logout, and the next login may use another account.
        Listen(SceneLoader.OnLoadScene, scene =>
        {
            // Only scenes up to and including Login reset the count; later ones keep it.
            if (scene > SceneID.Login) return;
            Unread = 0;
            Channels.NotificationCount.Invoke(0);
        });
        On(PacketCode.NOTIFICATION_LIST, HandleList);
        On(PacketCode.NOTIFICATION_ADD, packet => Add(new NotificationData(packet)));
        On(PacketCode.NOTIFICATION_REMOVE, packet => Forget(packet.GetUInt32()));
        On(PacketCode.NOTIFICATION_BUTTON, HandleCount);
    }

    void Open()
    {
        _notifications.Clear();
        _rows.Clear();
        // Whether the list is empty is known only after the answer.
        _rows.Empty!.Visible = false;
        _searchListPage.SetPages(1, 1);
        AskForPage(1);
    }

    void AskForPage(int page) => SendRequest(PacketCode.NOTIFICATION_LIST, packet => packet.AddInt32(page));

    void HandleList(InPacket packet)
    {
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        _notifications.Clear();
        foreach (var notification in packet.ReadToEnd(static packet => new NotificationData(packet))) _notifications[notification.ID] = notification;
        _searchListPage.SetPages(page, pages);
        Refresh();
    }

    void Add(NotificationData notification)
    {
        _notifications[notification.ID] = notification;
        Refresh();
    }

    void Forget(uint id)
    {
        // An id that is not held, such as one that Remove has already taken out, causes no second
        // refresh.
        if (_notifications.Remove(id)) Refresh();
    }

    void HandleCount(InPacket packet)
    {
        var count = packet.GetInt32();
        // Only a rise sounds: going from 2 to 3 alerts, going from 3 to 2 is silent.
        if (count > Unread) AudioManager.PlayClip(nameof(UIClip.iFMSGAlert));
        Unread = count;
        Channels.NotificationCount.Invoke(count);
    }

    // Called by the rows

    static void View(NotificationData notification)
    {
        // Marks the entry at once, but leaves Unread to the server's next count packet.
        notification.IsRead = true;
        OutPacket.Create(PacketCode.NOTIFICATION_VIEW).AddUInt32(notification.ID).Send();
    }

    static void Select(NotificationData notification)
    {
        if (notification.MailId != 0) Channels.OpenMail.Invoke(notification.MailId);
    }

    void Remove(NotificationData notification)
    {
        OutPacket.Create(PacketCode.NOTIFICATION_REMOVE).AddUInt32(notification.ID).Send();
        Forget(notification.ID);
        // There may be more on other pages.
        if (_notifications.Count == 0 && _searchListPage.Pages > 1) AskForPage(1);
    }
}
