namespace Talveria.Client.Network;

partial class NetworkManagerCSS
{
    /// <summary>The server that the player chose, where an edition has several.</summary>
    internal static string SelectedTenant { get; set; } = "";

    /// <summary>The server says hello: we say who we are, then everything that waited for this.</summary>
    static void HandleConnectSuccess()
    {
        s_handshakeTimeout = double.PositiveInfinity;
        IsGreeted = true;
        SendHandShake();

        var waiting = s_sendQueue.ToArray();
        s_sendQueue.Clear();
        foreach (var packet in waiting) SendPacket(packet);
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
            // The servers need nothing in the next three fields.
            .AddString("")
            .AddString("")
            .AddBool(false)
            .AddString(Device.Region)
            .AddString(s_userDataConnectJson)
            .AddString(tenant.Package)
            .AddString(tenant.PlatformVersion)
            .AddInt32(tenant.PlatformVersionCode)
            .AddString(SelectedTenant)
            // The platform, how the program is shut off from others, and from where it was installed: all as on a phone.
            .AddString("Android")
            .AddString("NotSandboxed")
            .AddString("Store")
            .AddString(SceneLoader.Version)
            .SendCSS();
    }
}
