/*
 * Fetches the list of servers, shows a row for each and sends the player's choice back. Requests
 * and answers are separate steps: Request leads to HandleList, which brings the rows up to date,
 * and a click leads through Choose to HandleSelect, which loads the login or shows the refusal.
 * The rows themselves are the only record of the list, and the tenant name identifies them.
 * ServerSelectItem remembers the state it last showed.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Lets the player choose a server, where an edition has several.</summary>
public sealed class ServerSelectScene : Panel
{
    /// <summary>
    /// The first byte of the answer to a choice. HandleSelect ignores other values.
    /// </summary>
    const byte CHOSEN = 0, REFUSED = 1;

    ScrollView _content = null!;
    Button _refreshButton = null!;

    protected override Element Layout() => new Column
    {
        Width = 396,
        Gap = 12,
        Place = Place.OnScreen(Corner.Left, 150, 432),
        Children =
        [
            new Label(T("Choose a server")) { Look = Look.Name.OnScene },
            _content = new ScrollView { Gap = 12, MaxHeight = 408, ScrollBarSpace = 0 },
            _refreshButton = new Button(Icon.Refresh, T("Look again")) { Clicked = Request },
        ],
    };

    protected override void OnCreate()
    {
        // Each server has its own web links.
        Legal.Init();
        NetworkManager.CloseConnection();
        OnCSS(PacketCodeCSS.SERVER_LIST, HandleList);
        OnCSS(PacketCodeCSS.SERVER_SELECT, HandleSelect);
        // Comes last, so that both handlers are in place before an answer can arrive.
        Request();
    }

    void Request() => SendRequestCSS(PacketCodeCSS.SERVER_LIST);

    /// <summary>Updates the list. Known servers keep their place, and new ones come last.</summary>
    void HandleList(InPacket packet)
    {
        var named = new HashSet<string>();
        // The packet holds a count in one byte, then a name and a state byte for each server.
        foreach (var (tenant, state) in packet.List(packet.GetUInt8(), static p => (p.GetString(), p.GetUInt8())))
        {
            named.Add(tenant);
            // With rows A and B and a packet naming B and C, B is updated where it stands, C is
            // added below it, and the loop at the end destroys A.
            var item = Items.FirstOrDefault(item => item.Tenant == tenant)
                ?? _content.Add(new ServerSelectItem(tenant) { Clicked = () => Choose(tenant) });
            item.Show(state);
        }
        // Works on a copy, because destroying a row changes the children that Items is reading.
        foreach (var item in Items.ToArray())
            if (!named.Contains(item.Tenant)) item.Node.Destroy();
    }

    /// <summary>
    /// Evaluated afresh at each use, so it includes rows added a moment ago.
    /// </summary>
    IEnumerable<ServerSelectItem> Items => _content.Children.OfType<ServerSelectItem>();

    void Choose(string tenant)
    {
        LoginData.ServerSelectTenant = tenant;
        SendRequestCSS(PacketCodeCSS.SERVER_SELECT, packet => packet.AddString(tenant));
    }

    static void HandleSelect(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case CHOSEN:
                // The server's data follows the result byte in the same packet, and is read before
                // the login scene that relies on the choice is requested.
                LoginData.ReadTenantData(packet);
                SceneLoader.LoadLogin();
                break;
            case REFUSED:
                PopUp.ShowError(packet.GetString());
                break;
        }
    }
}

/// <summary>The list row of a server, disabled while the server is closed.</summary>
public sealed class ServerSelectItem : Pickable
{
    /// <summary>
    /// Any other state counts as closed.
    /// </summary>
    const byte OPEN = 0;

    readonly Picture _image;
    readonly Label _stateText;
    /// <summary>
    /// Null until the first Show, so that the first state differs from it either way and the
    /// picture is loaded. After that, a refresh with an unchanged state loads nothing.
    /// </summary>
    bool? _isOpen;

    public ServerSelectItem(string tenant)
    {
        Tenant = tenant;
        Height = 90;
        Name = tenant;
        _image = Add(new Picture { KeepsAspectRatio = false, Corner = Theme.Corner, Place = Place.Fill(1) });
        Add(new Row
        {
            Padding = (18, 0),
            Children =
            [
                new Label(tenant) { Look = Look.Name.OnScene, Grow = 1, Lines = 1 },
                _stateText = new Label(T("Closed")) { Look = Look.Text.OnScene },
            ],
        });
    }

    public string Tenant { get; }

    public void Show(byte state)
    {
        var isOpen = state == OPEN;
        if (isOpen != _isOpen) _image.LoadServerBackground(Tenant, disabled: !isOpen);
        _isOpen = isOpen;
        Interactable = isOpen;
        _stateText.Visible = !isOpen;
    }

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Theme.SlateHigh, Theme.SlateLow, Theme.Corner);
        // The border shifts from the menu colour towards amber as HoverStrength rises.
        painter.Border(Box, Color.Mix(Theme.MenuLine, Theme.Amber, HoverStrength), Theme.Corner);
    }
}
