namespace Talveria.Client.Startup;

/// <summary>
/// Asks the launcher for the connect server's address, and connects once the start-up scene is ready too.
/// Loading the login scene reopens a lost connection.
/// </summary>
public sealed class ConnectServerService : GameComponent
{
    bool _initReady;
    bool _dataReceived;

    /// <summary>The launcher's URL. If it is empty, the edition's own server is used.</summary>
    public static string LauncherUrl { get; set; } = "";

    protected override void OnCreate()
    {
        Listen(Channels.UpdateInit, () =>
        {
            _initReady = true;
            SendConnect();
        });
        Listen(SceneLoader.OnLoadScene, static scene => { if (scene == SceneID.Login) NetworkManagerCSS.StartConnection(); });

        if (LauncherUrl == "") HandleReply("");
        else Http.Get(Address(), get =>
        {
            if (get.Error is not null) Log.Write($"The launcher does not answer: {get.Error}");
            HandleReply(get.Error is null ? get.Text : "");
        });
    }

    void HandleReply(string json)
    {
        NetworkManagerCSS.ReceivedData(json);
        _dataReceived = true;
        SendConnect();
    }

    void SendConnect()
    {
        if (!_dataReceived || !_initReady) return;
        NetworkManagerCSS.IsReadyForConnection = true;
        NetworkManagerCSS.StartConnection();
    }

    static string Address() => $"{LauncherUrl}?m={Uri.EscapeDataString(new Metadata().ToBase64())}"
        + $"&product={Uri.EscapeDataString(Edition.ProductName)}&tenant={Uri.EscapeDataString(SceneLoader.Tenant)}";
}
