namespace Talveria.Realm;

/// <summary>Shows message boxes, notifications and announcements, and operates the client's controls remotely.</summary>
sealed class UiAnswers : Answers
{
    /// <summary>The id of interactions started by #ui. Only their results are written to the chat.</summary>
    const uint BY_COMMAND = 1;

    const int PAGE_SIZE = 20;

    /// <summary>The frame colour of a notification that is removed automatically once the player has acted on it.</summary>
    const string PENDING_COLOR = "#FFB347";

    /// <summary>The id of the mail that every new character receives.</summary>
    const uint WELCOME_MAIL = 1;

    sealed record Notification(uint Id, string Title, string Text, uint Mail, string Color)
    {
        public DateTime Since { get; init; } = DateTime.UtcNow;
        public bool IsRead { get; set; }

        /// <summary>The key by which <see cref="RemoveNotifications"/> finds the notification.</summary>
        public string About { get; set; } = "";

        public void Write(OutPacket packet) => packet
            // Each 0 could be the id of a client text, which would replace the string before it.
            .AddUInt32(Id).AddString(Title).AddInt32(0).AddString(Text).AddInt32(0)
            .AddUInt32(uint.CreateSaturating((DateTime.UtcNow - Since).TotalSeconds)).AddBool(IsRead).AddUInt32(Mail).AddString(Color);
    }

    sealed class Inbox
    {
        public List<Notification> All { get; set; } = [];
        public uint LastId { get; set; }

        public Notification Add(string title, string text, uint mail = 0, string color = "")
        {
            All.Add(new(++LastId, title, text, mail, color));
            return All[^1];
        }
    }

    /// <summary>The images of the announcements. They contain text, so each language has its own.</summary>
    static readonly Caption[] s_posters = [T("NoticeTide"), T("NoticeGames")];

    /// <summary>True from #news until a client has received the announcements.</summary>
    bool _hasNews;

    public UiAnswers(PracticeRealm realm) : base(realm)
    {
        Command("message", T("text: opens a message box"), static (player, words) => player.ShowBox(string.Join(' ', words)));
        Command("popup", T("type title content [code]: opens a box with texts by their ids, whose answer comes back under that code"), static (player, words) =>
            player.Send(PacketCode.SHOW_GENERIC_POPUP, packet => packet
                .AddUInt16(words.Number<ushort>(3, 0, ushort.MaxValue, defaultValue: 0)).AddUInt8(words.Number<byte>(0))
                // The buttons have their default captions, and there is no checkbox.
                .AddInt32(words.Number<int>(1)).AddInt32(words.Number<int>(2)).AddInt32(-1).AddInt32(-1).AddInt32(-1)));

        OnEntered(SendCount);
        OnAccount(PacketCode.NOTIFICATION_LIST, SendPage);
        OnAccount(PacketCode.NOTIFICATION_VIEW, View);
        OnAccount(PacketCode.NOTIFICATION_REMOVE, (player, packet) =>
        {
            var id = packet.GetUInt32();
            Of(player).RemoveAll(one => one.Id == id);
            SendCount(player);
        });
        Command("notify", T("title, text: brings you a notification"), (player, words) =>
        {
            var text = string.Join(' ', words).Split(',', 2, StringSplitOptions.TrimEntries);
            Notify(player, text.Word(0), text.Word(1));
        });

        OnCSS(PacketCodeCSS.ANNOUNCEMENT_REQUEST, (player, _) => { if (_hasNews) Announce(player); });
        Command("news", T("shows the announcements"), (_, _) =>
        {
            _hasNews = true;
            foreach (var player in Realm.ConnectServer.Sessions.ToArray()) Announce(player);
        });

        OnAccount(PacketCode.UI_INTERACTIVE, static (player, packet) =>
        {
            var kind = packet.GetUInt8();
            var interaction = packet.GetUInt32();
            if (interaction != BY_COMMAND) return;
            Caption state = "";
            if (!packet.IsEmpty()) state = packet.GetBool() ? T("It is on.") : T("It is off.");
            player.Tell(T("You have used a control of kind {0}. {1}", kind, state));
        });
        Command("ui",
            T("kind path action: uses a control (kinds 0 button, 1 toggle, 2 window, 3 effect; actions 0 leave, 1 watch, 2 press, on or show, 3 off or hide)"),
            static (player, words) => player.Send(PacketCode.UI_INTERACTIVE, packet => packet
                .AddUInt8(words.Number<byte>(0)).AddUInt32(BY_COMMAND).AddString(words.Word(1)).AddUInt8(words.Number<byte>(2))));
    }

    /// <summary>Adds a notification to a player's account and sends it.</summary>
    public void Notify(Session player, Caption title, Caption text, string about = "")
    {
        player.Send(PacketCode.NOTIFICATION_ADD, packet =>
        {
            // Captions are converted to the player's language only while a packet is written.
            var notification = InboxOf(player).Add(title, text, color: about == "" ? "" : PENDING_COLOR);
            notification.About = about;
            notification.Write(packet);
        });
        SendCount(player);
    }

    /// <summary>Removes the notifications with this key, once their subject is done or over.</summary>
    public void RemoveNotifications(Session player, string about)
    {
        foreach (var notification in Of(player).FindAll(one => one.About == about))
        {
            Of(player).Remove(notification);
            player.Send(PacketCode.NOTIFICATION_REMOVE, packet => packet.AddUInt32(notification.Id));
        }
        SendCount(player);
    }

    static List<Notification> Of(Session player) => InboxOf(player).All;

    static Inbox InboxOf(Session player)
    {
        var inbox = player.Account.GetSaved<Inbox>();
        if (inbox.LastId > 0) return inbox;
        inbox.Add(T("The market"), T("Auctions, in the menu, sell what you don't need."));
        inbox.Add(T("Harbour Games"), T("Put your name down under Tournaments, in the menu."));
        inbox.Add(T("The Ghost Tide"), T("It rises every twenty minutes. Press O to go there."));
        inbox.Add(T("A letter from Maedra"), T("She sent a gift along. Click here to read it."), WELCOME_MAIL);
        inbox.Add(T("Welcome to the practice realm"), T("Lines of chat that begin with # make things happen; #help lists them."));
        return inbox;
    }

    void SendPage(Session player, InPacket packet)
    {
        // The newest notifications are on the first page.
        var (page, pages, shown) = Page.Of(Of(player).AsEnumerable().Reverse(), packet.GetInt32(), PAGE_SIZE);
        player.Send(PacketCode.NOTIFICATION_LIST, answer =>
        {
            answer.AddInt32(page).AddInt32(pages);
            foreach (var one in shown) one.Write(answer);
        });
    }

    void View(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        if (Of(player).Find(one => one.Id == id) is not { } notification) return;
        notification.IsRead = true;
        SendCount(player);
    }

    void SendCount(Session player) =>
        player.Send(PacketCode.NOTIFICATION_BUTTON, packet => packet.AddInt32(Of(player).Count(static one => !one.IsRead)));

    void Announce(Session player)
    {
        _hasNews = false;
        player.Send(PacketCodeCSS.ANNOUNCEMENT_DATA, packet =>
        {
            packet.AddUInt8((byte)s_posters.Length);
            for (var i = 0; i < s_posters.Length; i++) packet.AddUInt32((uint)i + 1).AddString(Realm.Web.PictureUrl(s_posters[i]));
        });
    }
}
