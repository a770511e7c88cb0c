namespace Talveria.Client.Foundation;

/// <summary>Takes the exceptions that the game caught itself.</summary>
public static class Logger
{
    /// <summary>Hears on this machine of every exception, its context, and whether the server is told too.</summary>
    public static Action<Exception, string, bool>? Sink { get; set; }

    /// <summary>Notes an exception, and with <paramref name="sendPacket"/> tells the connect server of it.</summary>
    public static void LogException(Exception e, bool sendPacket, string? data = null)
    {
        Sink?.Invoke(e, data ?? "", sendPacket);
        if (sendPacket)
            OutPacket.Create(PacketCodeCSS.EXCEPTION).AddString(Log.HideSecrets(e.ToString())).AddString(Log.HideSecrets(data ?? "")).SendCSS();
    }
}
