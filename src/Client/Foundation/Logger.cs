namespace Talveria.Client.Foundation;

/// <summary>Reports exceptions that the game has caught.</summary>
public static class Logger
{
    /// <summary>Receives every exception, its context, and whether it is also sent to the server.</summary>
    public static Action<Exception, string, bool>? Sink { get; set; }

    /// <summary>Reports an exception locally, and with <paramref name="sendPacket"/> also to the connect server.</summary>
    public static void LogException(Exception e, bool sendPacket, string? data = null)
    {
        Sink?.Invoke(e, data ?? "", sendPacket);
        if (sendPacket)
            OutPacket.Create(PacketCodeCSS.EXCEPTION).AddString(Log.HideSecrets(e.ToString())).AddString(Log.HideSecrets(data ?? "")).SendCSS();
    }
}
