using Talveria.Client.Items;
using Talveria.Client.Startup;

namespace Talveria.Client.Network;

/// <summary>Hands every packet of the game server to those who need it.</summary>
public static partial class PacketReceiver
{
    static readonly PacketListeners s_listeners = new();

    /// <summary>The result byte of every greeting.</summary>
    public static Signal<byte> OnConnectResult { get; } = new();

    /// <summary>Hears the packets of a code until the returned thing is disposed. Each listener reads the whole packet.</summary>
    public static IDisposable Listen(ushort id, Action<InPacket> action) => s_listeners.Listen(id, action);

    /// <summary>Runs the handlers of one packet. What they throw is reported and costs this packet only.</summary>
    public static void ReceivePacket(InPacket packet)
    {
        if (!packet.IsValid) return;
        try
        {
            Request.Answered(connectServer: false, packet.Code);
            if (s_handlers.TryGetValue(packet.Code, out var handler)) handler?.Invoke(packet);
            else s_listeners.Tell(packet);
        }
        catch (Exception e)
        {
            Logger.LogException(e, true, $"game server packet {packet.Code}");
        }
    }

    static void HandleConnectSuccess(InPacket packet)
    {
        var result = packet.GetUInt8();
        OnConnectResult.Invoke(result);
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
        packet.GetUInt16();
        var (host, port, token) = (packet.GetString(), packet.GetUInt16(), packet.GetString());
        NetworkManager.ChangeChannel(host, port, token);
    }

    static void HandleServerMoveAuth(InPacket packet)
    {
        NetworkManager.AbortAuthThread();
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
        if (packet.GetUInt8() == 1) PopUp.ShowError(T(1328, "You cannot move to the other channel right now."));
    }

    static void HandleItemDefines(InPacket packet)
    {
        ItemDefine.MAX_LEVEL = packet.GetUInt8();
        ItemDefine.ClassicHarmony = packet.GetBool();
        GameDefines.MountOnSafeZone = packet.GetBool();
        GameDefines.FlyOnSafeZone = packet.GetBool();
    }
}
