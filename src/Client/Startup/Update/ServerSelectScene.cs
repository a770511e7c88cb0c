using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>The choice among the editions that run under one program.</summary>
public sealed class ServerSelectScene : Panel
{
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
            _content = new ScrollView { Gap = 12, MaxHeight = 408, BarRoom = 0 },
            _refreshButton = new Button(Icon.Refresh, T("Look again")) { Clicked = Request },
        ],
    };

    protected override void OnCreate()
    {
        Legal.Init();
        NetworkManager.CloseConnection();
        OnCSS(PacketCodeCSS.SERVER_LIST, HandleList);
        OnCSS(PacketCodeCSS.SERVER_SELECT, HandleSelect);
        Request();
    }

    void Request() => AskCSS(PacketCodeCSS.SERVER_LIST);

    /// <summary>Servers that stay keep their place, new ones come last.</summary>
    void HandleList(InPacket packet)
    {
        var named = new HashSet<string>();
        foreach (var (tenant, state) in packet.List(packet.GetUInt8(), static p => (p.GetString(), p.GetUInt8())))
        {
            named.Add(tenant);
            (Items.FirstOrDefault(item => item.Tenant == tenant) ?? _content.Add(new ServerSelectItem(tenant) { Clicked = Choose })).Show(state);
        }
        foreach (var item in Items.ToArray())
            if (!named.Contains(item.Tenant)) item.Node.Destroy();
    }

    IEnumerable<ServerSelectItem> Items => _content.Children.OfType<ServerSelectItem>();

    void Choose(string tenant)
    {
        LoginData.ServerSelectTenant = tenant;
        AskCSS(PacketCodeCSS.SERVER_SELECT, packet => packet.AddString(tenant));
    }

    static void HandleSelect(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case 0:
                LoginData.ReadTenantData(packet);
                SceneLoader.LoadLogin();
                break;
            case 1:
                PopUp.ShowError(packet.GetString());
                break;
        }
    }
}

/// <summary>A server with its picture. Only state 0 lets players in.</summary>
public sealed class ServerSelectItem : Control, IPointerClick
{
    readonly Picture _image;
    readonly Label _stateText;
    byte? _state;

    public ServerSelectItem(string tenant)
    {
        (Tenant, Height, Name) = (tenant, 90, tenant);
        _image = Add(new Picture { KeepsShape = false, Corner = Theme.Corner, Place = Place.Fill(1) });
        Add(new Row
        {
            Padding = (18, 0),
            Children = [new Label(tenant) { Look = Look.Name.OnScene, Grow = 1, Lines = 1 }, _stateText = new Label(T("Closed")) { Look = Look.Text.OnScene }],
        });
    }

    public string Tenant { get; }
    public Action<string>? Clicked { get; init; }

    public void Show(byte state)
    {
        if (_state is null || _state != 0 != (state != 0)) _image.LoadServerBackground(Tenant, disabled: state != 0);
        _state = state;
        Interactable = state == 0;
        _stateText.Visible = state != 0;
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left && IsUsable) Clicked?.Invoke(Tenant);
    }

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Theme.SlateHigh, Theme.SlateLow, Theme.Corner);
        painter.Border(Box, Color.Mix(Theme.MenuLine, Theme.Amber, IsUsable ? Hover : 0), Theme.Corner);
    }
}
