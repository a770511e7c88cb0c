using Talveria.Client.Foundation;
using Talveria.Client.Startup;
using Talveria.Engine;

namespace Talveria.Client.Network;

/// <summary>
/// Asks the launcher where the connect server is, and opens the link once the start-up scene is ready too. After that
/// the login scene reopens it when it was lost.
/// </summary>
public sealed class ConnectServerService : GameComponent
{
    const double DOTS_INTERVAL = 0.5;

    bool _isConnected;
    bool _initReady;
    bool _dataReceived;
    int _dots;
    Routine? _dotsRoutine;

    /// <summary>The launcher's address; empty for none, and then the edition's own server is used.</summary>
    public static string LauncherUrl { get; set; } = "";

    /// <summary>Shows dots while the server's first real answer is awaited.</summary>
    public Action<string>? ShowDots { get; init; }

    protected override void OnCreate()
    {
        Listen(Channels.UpdateInit, HandleInit);
        Listen(SceneLoader.OnLoadScene, scene => { if (scene == SceneID.Login) SendConnect(); });
        Listen(NetworkManagerCSS.OnConnectHandShake, () => { _isConnected = true; StartDots(); });
        Listen(NetworkManagerCSS.OnDisconnect, () => _isConnected = false);
        // The server lets a store update the program first; there is none here.
        OnCSS(PacketCodeCSS.IN_APP_UPDATE, static _ => OutPacket.SendSimpleCSS(PacketCodeCSS.UPDATE_BUNDLES));
        OnCSS(PacketCodeCSS.UPDATE_BUNDLES, _ => _dotsRoutine?.Stop());

        if (LauncherUrl == "") HandleReply("");
        else Http.Get(Address(), get => HandleReply(get.Error is null ? get.Text : ""));
    }

    /// <summary>The start-up scene is ready.</summary>
    public void HandleInit()
    {
        _initReady = true;
        SendConnect();
    }

    void HandleReply(string json)
    {
        NetworkManagerCSS.ReceivedData(json);
        _dataReceived = true;
        SendConnect();
    }

    void SendConnect()
    {
        if (_isConnected) return;
        if (_dataReceived && _initReady)
        {
            NetworkManagerCSS.IsReadyForConnection = true;
            NetworkManagerCSS.StartConnection();
        }
        StartDots();
    }

    void StartDots()
    {
        if (ShowDots is not null && _dotsRoutine is not { IsRunning: true })
            _dotsRoutine = Every(DOTS_INTERVAL, () =>
            {
                ShowDots(new string('.', _dots++ % 3 + 1));
                return true;
            });
    }

    static string Address() => $"{LauncherUrl}?m={Uri.EscapeDataString(new Metadata().ToBase64())}"
        + $"&product={Uri.EscapeDataString(Edition.ProductName)}&tenant={Uri.EscapeDataString(SceneLoader.Tenant)}";
}
