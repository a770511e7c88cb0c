using System.Runtime.InteropServices;

namespace Talveria.Desktop;

/// <summary>Saves everything and closes the game when it is terminated from outside, for example by Ctrl+C or by closing its terminal.</summary>
sealed class TerminationHandler : IDisposable
{
    /// <summary>How long the game may take to close before the signal kills it.</summary>
    static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(40);

    readonly ManualResetEventSlim _isClosed = new();
    readonly PosixSignalRegistration[] _signals;

    public TerminationHandler()
    {
        PosixSignal[] signals = [PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP];
        _signals = [.. signals.Select(signal => PosixSignalRegistration.Create(signal, Close))];
    }

    // When its console window is closed, Windows kills the program as soon as this method returns. So the method waits.
    void Close(PosixSignalContext signal)
    {
        Game.Quit();
        signal.Cancel = _isClosed.Wait(s_timeout);
    }

    public void Dispose()
    {
        _isClosed.Set();
        foreach (var signal in _signals) signal.Dispose();
    }
}
