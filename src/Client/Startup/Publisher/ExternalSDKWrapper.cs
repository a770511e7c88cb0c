namespace Talveria.Client.Startup;

/// <summary>
/// What a publisher's program would hear of the game: roles, entries into the world, payments. This edition has no
/// publisher, so nothing comes of it; the calls stand where such an edition needs them.
/// </summary>
public static class ExternalSDKWrapper
{
    // What a server wants the publisher to know of a character, which publishers call a role
    const byte NEW_ROLE = 0, ENTERED = 1, ROLE_CHANGED = 2;

    [Wakes]
    static void Claim()
    {
        PacketReceiver.Claim(PacketCode.TRELO_SDK_DATA, Handle);
        NetworkManagerCSS.Listen(PacketCodeCSS.TRELO_SDK_DATA, Handle);
    }

    static ExternalSDKWrapper() => Game.OnRestart(static () =>
    {
        IsLogged = false;
        Username = "";
        Password = "";
    });

    public static bool IsLogged { get; set; }
    public static string Username { get; set; } = "";
    public static string Password { get; set; } = "";

    public static void Init() { }
    public static void Login() { }
    public static void ReleaseLoginLock() { }
    public static void Logout() { }
    public static void SwitchAccount() { }
    public static void ShowPrivace() { }
    public static void ExitGame() { }
    public static int GetChannelType() => 0;
    public static void CreateRole(InPacket data) { }
    public static void EnterGame(InPacket data) { }
    public static void UpdateRole(InPacket data) { }

    /// <summary>Tells whoever waits for the payment that it failed, since nobody is there to take it.</summary>
    public static void Pay(InPacket data) => Channels.ExternalPayment.Invoke(false);

    /// <summary>Passes on what the game server or the connect server wants the publisher to know.</summary>
    static void Handle(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case NEW_ROLE:
                CreateRole(packet);
                break;
            case ENTERED:
                EnterGame(packet);
                break;
            case ROLE_CHANGED:
                UpdateRole(packet);
                break;
        }
    }
}
