namespace Talveria.Client.Network;

/// <summary>A component that talks with the servers.</summary>
public abstract class GameComponent : Component
{
    /// <summary>Hears the game server's packets of a code for as long as the component lives.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    /// <summary>Hears the connect server's packets of a code for as long as the component lives.</summary>
    protected void OnCSS(ushort code, Action<InPacket> handler) => Own(NetworkManagerCSS.Listen(code, handler));
}
