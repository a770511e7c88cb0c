namespace Talveria.Client.Startup;

/// <summary>The handshake with a game server, and the move to another one.</summary>
static class GameServerHandshake
{
    /// <summary>The server first sends HELLO, then its reply to our answer.</summary>
    public const byte HELLO = 0, WELCOME = 1, REFUSED = 2, SENT_AWAY = 3;

    // Results of the move to another server
    const byte MOVED = 0, NOT_MOVED = 1;

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.CONNECT_SUCCESS, HandleConnectSuccess);
        PacketReceiver.RegisterHandler(PacketCode.SERVER_MOVE_DATA, HandleServerMoveData);
        PacketReceiver.RegisterHandler(PacketCode.SERVER_MOVE_AUTH, HandleServerMoveAuth);
        PacketReceiver.RegisterHandler(PacketCode.SERVER_CHANGE, HandleServerChange);
        PacketReceiver.RegisterHandler(PacketCode.NOT_AUTHORIZED, static _ => PopUp.ShowError(Phrase.NotAllowed));
    }

    static void HandleConnectSuccess(InPacket packet)
    {
        var result = packet.GetUInt8();
        PacketReceiver.OnConnectResult.Invoke(result);
        switch (result)
        {
            case HELLO:
                OutPacket.Create(PacketCode.CONNECT_SUCCESS)
                    .AddUInt32(LoginData.AccountID)
                    .AddString(NetworkManager.ChannelChangeToken)
                    .AddUInt32(SceneLoader.BuildVersion)
                    .AddBool(NetworkManager.CurrentConnectionType == ConnectionType.ReconnectChannel)
                    .AddString(Device.Platform)
                    .AddUInt32(LoginData.ChannelMirrorId)
                    .AddString(SceneLoader.Version)
                    .Send();
                break;
            case WELCOME:
                NetworkManager.UnitIndex = packet.GetUInt32();
                OutPacket.UpdateSeed(packet.GetInt64());
                LoginData.SendLogin();
                NetworkManager.OnConnect.Invoke();
                NetworkManager.BeginPing();
                break;
            case REFUSED or SENT_AWAY:
                NetworkManager.CloseConnection();
                break;
        }
    }

    static void HandleServerMoveData(InPacket packet)
    {
        // The first number is not used.
        packet.GetUInt16();
        var host = packet.GetString();
        var port = packet.GetUInt16();
        var token = packet.GetString();
        NetworkManager.ChangeChannel(host, port, token);
    }

    static void HandleServerMoveAuth(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
        // The move is over, so a disconnect from now on starts a reconnect.
        NetworkManager.CurrentConnectionType = ConnectionType.ConnectChannel;
        switch (packet.GetUInt8())
        {
            case MOVED:
                NetworkManager.ChannelChangeToken = "";
                // The character list is the first step back into the world. Reconnect does the rest.
                Sender.SendCharacterList();
                break;
            case NOT_MOVED:
                NetworkManager.CloseConnection();
                break;
        }
    }

    static void HandleServerChange(InPacket packet)
    {
        if (packet.GetUInt8() == NOT_MOVED) PopUp.ShowError(T(1328, "You cannot move to the other channel right now."));
    }
}
