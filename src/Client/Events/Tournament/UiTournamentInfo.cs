using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The window of one tournament. The server opens it and sets the state of each tab. Each tab's page requests its own contents.</summary>
public sealed partial class UiTournamentInfo(UIWindow window) : Panel
{
    public const byte HIDDEN = 0, LOCKED = 1, SELECTABLE = 2;

    readonly Dictionary<TournamentTab, byte> _tabStates = [];
    uint _tournamentID;

    protected override void OnCreate()
    {
        On(PacketCode.TOURNAMENT_INFO_REQUEST, HandleTournamentInfoRequest);
        WhenClosed(window, HandleClosed);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
        Listen(UserManager.OnWorldTeleportEvent, window.Hide);
    }

    void HandleTournamentInfoRequest(InPacket packet)
    {
        var id = packet.GetUInt32();
        var wanted = (TournamentTab)packet.GetUInt8();
        var title = packet.GetString();
        var states = packet.List(packet.GetUInt8(), static one => (Tab: (TournamentTab)one.GetUInt8(), State: one.GetUInt8()));
        // Later packets for the same tournament may contain only some of its tabs.
        if (id != _tournamentID) _tabStates.Clear();
        _tournamentID = id;
        if (states.Count == 0)
        {
            window.Hide();
            return;
        }
        foreach (var (tab, state) in states.Where(static one => Enum.IsDefined(one.Tab))) _tabStates[tab] = state;
        window.Title = title;
        if (!window.IsOpen) window.Show();

        _tabs.Fill(s_tabs.Where(one => StateOf(one.Id) != HIDDEN));
        // Falls back to the first tab if the wanted one is locked or hidden. Even a locked tab is better than an empty window.
        RequestTab(StateOf(wanted) >= SELECTABLE ? wanted : _tabs.Models.MinBy(static one => one.Id)?.Id);
    }

    byte StateOf(TournamentTab tab) => _tabStates.GetValueOrDefault(tab);

    void RequestTab(TournamentTab? tab)
    {
        foreach (var page in _pages.Values) page.Visible = false;
        _tabs.Select(tab);
    }

    void OnChangeTab(TabInfo tab)
    {
        foreach (var page in _pages.Values) page.Visible = false;
        // Pages are created when they are first opened, because most players open only a few.
        if (!_pages.TryGetValue(tab.Id, out var chosen))
        {
            chosen = _pageArea.Add(tab.Make());
            _pages[tab.Id] = chosen;
        }
        chosen.Open(_tournamentID);
    }

    void HandleClosed()
    {
        RequestTab(null);
        OutPacket.Create(PacketCode.TOURNAMENT_INFO_REQUEST).AddBool(false).Send();
    }
}

/// <summary>The page of one tab. It is empty until the server answers. Answers for a hidden page are ignored.</summary>
/// <param name="code">The packet code of the request and its answer. Null for a page without data from the server.</param>
public abstract class TournamentPage(ushort? code) : Panel
{
    Element _content = null!;

    protected uint TournamentID { get; private set; }

    protected abstract Element Content();
    protected virtual void Fill(InPacket packet) { }

    protected sealed override Element Layout() => _content = Content();

    protected override void OnCreate()
    {
        if (code is { } answer) On(answer, HandleTab);
    }

    public void Open(uint tournamentID)
    {
        TournamentID = tournamentID;
        Visible = true;
        RequestTab();
    }

    protected void RequestTab()
    {
        _content.Visible = code is null;
        if (code is { } request) SendRequest(request, packet => packet.AddUInt32(TournamentID));
    }

    void HandleTab(InPacket packet)
    {
        if (!Visible) return;
        _content.Visible = true;
        Fill(packet);
    }

    protected void HandleShowParticipantInfo(uint id) => SendRequest(PacketCode.TOURNAMENT_PARTICIPANT_INFO, packet => packet.AddUInt32(TournamentID).AddUInt32(id));

    /// <summary>Sets the text of a label. A label without text is hidden.</summary>
    protected static void ShowText(Label label, string text)
    {
        label.Text = text;
        label.Visible = text != "";
    }
}
