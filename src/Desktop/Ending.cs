using System.Runtime.InteropServices;

namespace Talveria.Desktop;

/// <summary>While this lasts, whoever ends the game from outside loses no more than by its close button.</summary>
sealed class Ending : IDisposable
{
    /// <summary>A game that hangs must end too.</summary>
    static readonly TimeSpan s_patience = TimeSpan.FromSeconds(40);

    readonly ManualResetEventSlim _isOver = new();
    readonly PosixSignalRegistration[] _signals;

    public Ending() =>
        _signals = [.. new[] { PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP }.Select(signal => PosixSignalRegistration.Create(signal, Close))];

    // Where a console window is closed, Windows ends the program as soon as this returns.
    void Close(PosixSignalContext signal)
    {
        Game.Quit();
        signal.Cancel = _isOver.Wait(s_patience);
    }

    public void Dispose()
    {
        _isOver.Set();
        foreach (var signal in _signals) signal.Dispose();
    }
}
