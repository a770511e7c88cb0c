namespace Talveria.Client.Startup;

/// <summary>
/// Reports new characters, entries into the world and payments to a publisher's SDK. This edition has none, so most
/// methods are empty.
/// </summary>
public static class ExternalSDKWrapper
{
    // The events that a server reports to the publisher. A role is a character.
    const byte NEW_ROLE = 0, ENTERED = 1, ROLE_CHANGED = 2;

    [RunAtStart]
    static void Claim()
    {
        PacketReceiver.RegisterHandler(PacketCode.TRELO_SDK_DATA, Handle);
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

    /// <summary>Reports the payment as failed, because no publisher can take it.</summary>
    public static void Pay(InPacket data) => Channels.ExternalPayment.Invoke(false);

    /// <summary>Handles an event that the game server or the connect server reports to the publisher.</summary>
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
