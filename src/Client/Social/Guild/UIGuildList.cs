/*
 * Lists guilds page by page and searches them by name. Opening the window, the search field, the
 * button and the pager all lead to SendSearch, which sends the text of the field and a page
 * number. The server answers with a GUILD_LIST packet, from which HandleList fills the rows, the
 * pager and the scroll position. Each UIGuildListItem shows one Guild record and takes its colours
 * from the guild's relation to the player's guild.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The guild clerk's list of all guilds, with a search by name.</summary>
public sealed class UIGuildList(UIWindow window) : Panel
{
    public sealed record Guild(string Name, int Members, int Score, Sprite Emblem, string Alliance, byte Relation)
    {
        /// <summary>
        /// Arguments are evaluated from left to right, so their order here is the order of the
        /// fields in the packet. Swapping two of them would misread the rest of the list.
        /// </summary>
        public static Guild Read(InPacket packet) =>
            new(packet.GetString(), Members: packet.GetInt32(), Score: packet.GetInt32(), packet.GetEmblem(),
                Alliance: packet.GetString(), Relation: packet.GetUInt8());
    }

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("All guilds"), static window => new UIGuildList(window))
    {
        Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    TextField _inputField = null!;
    Button _searchButton = null!;
    ScrollView _scrollRect = null!;
    Rows<Guild> _guilds = null!;
    Pager _page = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _inputField = new TextField { Grow = 1, Placeholder = T("Name of a guild"), Submitted = HandleEnter },
                    _searchButton = new Button(Icon.Search, T("Search")) { Clicked = () => SendSearch(1) },
                ],
            },
            _scrollRect = new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _guilds = new(static _ => new UIGuildListItem()) { Gap = Theme.Gap, Empty = new EmptyState(Icon.Search, T("No guild has such a name")) },
                ],
            },
            _page = new Pager { PageRequested = SendSearch },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.GUILD_LIST, HandleList);
        // A change of guild can make the relations on show outdated, so the current page is
        // requested again. A closed window needs no refresh, because opening it sends a search.
        Listen(Channels.PlayerGuildChange, () => { if (window.IsOpen) RequestInBackground(() => SendSearch(_page.Page)); });
        WhenOpened(window, () =>
        {
            // The limit is set at each opening, because it comes from the server after this panel
            // was created.
            _inputField.Limit = GuildManager.NameLenghtMax;
            SendSearch(1);
        });
    }

    /// <summary>Enter only searches for a name. With an empty field, the button lists all guilds.</summary>
    void HandleEnter()
    {
        if (_inputField.Text != "") SendSearch(1);
    }

    /// <summary>
    /// Pages count from 1. A call during a pending request is dropped, not queued.
    /// </summary>
    void SendSearch(int page)
    {
        // The spinner blocks clicks, but not Enter.
        if (!Request.IsWaiting(this)) SendRequest(PacketCode.GUILD_LIST, packet => packet.AddString(_inputField.Text).AddInt32(page));
    }

    void HandleList(InPacket packet)
    {
        if (!window.IsOpen)
        {
            // By design, a reply that arrives after the window has closed empties the list.
            _guilds.Clear();
            return;
        }
        // These three numbers precede the guilds in the packet, and List needs the count to know
        // how many records to read.
        var count = packet.GetInt32();
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        _guilds.Fill(packet.List(count, Guild.Read));
        _page.SetPages(page, pages);
        _scrollRect.ScrollToTop();
    }

    [Gallery] static Locator Sample(GameDriver driver) => UIGuildView.Sample(driver.Command("found")).Click("_listButton").Driver.Locate<UIGuildList>();
}

/// <summary>A guild in the list. Allied and hostile guilds have a colour.</summary>
sealed class UIGuildListItem : GuildTile, IRow<UIGuildList.Guild>
{
    /// <summary>The guild's relation to the player's guild.</summary>
    const byte NEUTRAL = 0, ALLIED = 1, HOSTILE = 2;

    readonly Label _allianceText;
    readonly Remark _scoreText;

    /// <summary>
    /// The labels are created here and passed on, so that the private constructor can both place
    /// them in the base tile's column and keep them in fields. A base call cannot use the
    /// instance's own fields.
    /// </summary>
    public UIGuildListItem()
        : this(new() { Look = Look.Quiet, Lines = 1, IsPlainText = true, MaxWidth = 156 }, new(Icon.Trophy) { Text = { Look = Look.Value } }) { }

    UIGuildListItem(Label alliance, Remark score) : base(new Column { Gap = 3, AlignChildren = Align.End, Children = [score, alliance] })
    {
        _allianceText = alliance;
        _scoreText = score;
    }

    public void Show(UIGuildList.Guild guild)
    {
        // With three arguments, this calls the tile's own Show, not this method again.
        Show(guild.Emblem, guild.Name, guild.Members);
        _scoreText.Text.Text = CurrencyConverter.ConvertToString(guild.Score);
        _allianceText.Text = guild.Alliance;
        _allianceText.Visible = guild.Alliance != "";
        // By design, an unknown relation leaves the colours of the row unchanged.
        if (guild.Relation > HOSTILE) return;
        // Null stands for no special colour. Relations above 2 have already returned, so the last
        // case is reached by HOSTILE alone.
        Color? side = guild.Relation switch
        {
            NEUTRAL => null,
            ALLIED => DatabaseManager.GetColor(ItemColorType.EXCELLENT),
            _ => DatabaseManager.GetColor(ItemColorType.LOW_LEVEL),
        };
        // A neutral guild falls back to two shades, Bone for name and score and Ash for members
        // and alliance, while an allied or hostile one has a single colour throughout. Setting the
        // neutral colours too clears those of a guild shown in this row before.
        NameText.Color = _scoreText.Text.Color = side ?? Theme.Bone;
        MembersText.Color = _allianceText.Color = side ?? Theme.Ash;
        Stripe = side ?? default;
    }
}
