namespace Talveria.Client.Network;

partial class NetworkManagerCSS
{
    /// <summary>The server that the player has chosen, if the edition has several.</summary>
    internal static string SelectedTenant { get; set; } = "";

    /// <summary>Answers the server's greeting with the handshake, and then sends the queued packets.</summary>
    static void HandleConnectSuccess()
    {
        s_handshakeTimeout = double.PositiveInfinity;
        IsHandshakeDone = true;
        SendHandShake();

        var queued = s_sendQueue.ToArray();
        s_sendQueue.Clear();
        foreach (var packet in queued) SendPacket(packet);
        OnConnectHandShake.Invoke();
    }

    static void SendHandShake()
    {
        const string BUILD_TYPE = "prod";
        var tenant = SceneLoader.TenantDatabase;
        OutPacket.Create(PacketCodeCSS.CONNECT_SUCCESS)
            .AddBool(IsUpdate)
            .AddString(BUILD_TYPE)
            .AddUInt32(SceneLoader.BuildVersion)
            .AddString(Device.Platform)
            .AddString(Device.UniqueId)
            .AddString(Device.Name)
            .AddString(Device.Model)
            .AddString(Device.Kind)
            .AddString(LanguageManager.CurrentSystemLanguage)
            // The next three fields are unused.
            .AddString("")
            .AddString("")
            .AddBool(false)
            .AddString(Device.Region)
            .AddString(s_userDataConnectJson)
            .AddString(tenant.Package)
            .AddString(tenant.PlatformVersion)
            .AddInt32(tenant.PlatformVersionCode)
            .AddString(SelectedTenant)
            // Platform, sandbox type and install mode: servers expect a phone.
            .AddString("Android")
            .AddString("NotSandboxed")
            .AddString("Store")
            .AddString(SceneLoader.Version)
            .SendCSS();
    }
}
