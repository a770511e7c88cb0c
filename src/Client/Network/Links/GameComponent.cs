namespace Talveria.Client.Network;

/// <summary>A component that handles packets.</summary>
public abstract class GameComponent : Component
{
    /// <summary>Handles packets from the game server until the component is destroyed.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    /// <summary>Handles packets from the connect server until the component is destroyed.</summary>
    protected void OnCSS(ushort code, Action<InPacket> handler) => Own(NetworkManagerCSS.Listen(code, handler));
}
