/*
 * Handles the game server's connection and channel-move packets through handlers that Init claims
 * by packet code. Result 0 is answered with account and version data; result 1 brings the seed and
 * leads to LoginData.SendLogin, which logs in or, during a channel change, authorises the move.
 * Move data starts such a change, and the move's result ends it.
 */
namespace Talveria.Client.Startup;

/// <summary>The first words with a game server, and the way over to the next one.</summary>
static class Greeting
{
    [Wakes]
    static void Init()
    {
        PacketReceiver.Claim(PacketCode.CONNECT_SUCCESS, HandleConnectSuccess);
        PacketReceiver.Claim(PacketCode.SERVER_MOVE_DATA, HandleServerMoveData);
        PacketReceiver.Claim(PacketCode.SERVER_MOVE_AUTH, HandleServerMoveAuth);
        PacketReceiver.Claim(PacketCode.SERVER_CHANGE, HandleServerChange);
        PacketReceiver.Claim(PacketCode.NOT_AUTHORIZED, static _ => PopUp.ShowError(Phrase.NotAllowed));
    }

    static void HandleConnectSuccess(InPacket packet)
    {
        var result = packet.GetUInt8();
        // Raised before the switch, so listeners learn of a refusal before the connection is
        // closed.
        PacketReceiver.OnConnectResult.Invoke(result);
        switch (result)
        {
            case 0:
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
            case 1:
                NetworkManager.UnitIndex = packet.GetUInt32();
                // Read after the unit index, as the packet orders them, and set before SendLogin
                // sends its packet.
                OutPacket.UpdateSeed(packet.GetInt64());
                LoginData.SendLogin();
                NetworkManager.OnConnect.Invoke();
                NetworkManager.BeginPing();
                break;
            case 2 or 3:
                NetworkManager.CloseConnection();
                break;
        }
    }

    static void HandleServerMoveData(InPacket packet)
    {
        // Skips two bytes; without this read, the host would be read from the wrong position.
        packet.GetUInt16();
        var (host, port, token) = (packet.GetString(), packet.GetUInt16(), packet.GetString());
        NetworkManager.ChangeChannel(host, port, token);
    }

    static void HandleServerMoveAuth(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
        // Both results end the move. While the type is ChangeChannel, SendLogin sends
        // SERVER_MOVE_AUTH instead of LOGIN.
        NetworkManager.CurrentConnectionType = ConnectionType.ConnectChannel;
        switch (packet.GetUInt8())
        {
            case 0:
                NetworkManager.ChannelChangeToken = "";
                Sender.SendCharacterList();
                break;
            case 1:
                NetworkManager.CloseConnection();
                break;
        }
    }

    static void HandleServerChange(InPacket packet)
    {
        // Other results pass without a message.
        if (packet.GetUInt8() == 1) PopUp.ShowError(T(1328, "You cannot move to the other channel right now."));
    }
}
