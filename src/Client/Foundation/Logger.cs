using Talveria.Client.Network;

namespace Talveria.Client.Foundation;

/// <summary>Takes the exceptions that the game caught itself.</summary>
public static class Logger
{
    /// <summary>Where exceptions are noted on this machine; nowhere, unless a test or a debug build wants them.</summary>
    public static Action<Exception, string>? Sink { get; set; }

    /// <summary>Notes an exception, and with <paramref name="sendPacket"/> tells the connect server of it.</summary>
    public static void LogException(Exception e, bool sendPacket, string? data = null)
    {
        Sink?.Invoke(e, data ?? "");
        if (sendPacket)
            OutPacket.Create(PacketCodeCSS.EXCEPTION).AddString(LoginData.HideSecrets(e.ToString())).AddString(LoginData.HideSecrets(data)).SendCSS();
    }
}
