namespace Talveria.Client.Network;

/// <summary>A component that talks with the servers.</summary>
public abstract class GameComponent : Component
{
    /// <summary>Hears the game server's packets of a code for as long as the component lives.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    /// <summary>Hears the connect server's packets of a code for as long as the component lives.</summary>
    protected void OnCSS(ushort code, Action<InPacket> handler) => Own(NetworkManagerCSS.Listen(code, handler));

    /// <summary>Sends a request to the game server and shows that we wait, until one of the answers comes.</summary>
    protected void Ask(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers) =>
        Request.Send(this, ShowWaiting, OutPacket.Create(code, body), answers);

    /// <summary>Sends a request to the connect server and shows that we wait, until one of the answers comes.</summary>
    protected void AskCSS(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers) =>
        Request.SendCSS(this, ShowWaiting, OutPacket.Create(code, body), answers);

    /// <summary>Called when the first request begins to wait, and when the last one ends.</summary>
    protected virtual void ShowWaiting(bool isWaiting) { }
}
