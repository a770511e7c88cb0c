using System.Runtime.InteropServices;

namespace Talveria.Desktop;

/// <summary>Lets the game close in good order when it is ended from outside, for example by Ctrl+C or with its terminal. Nothing is lost then.</summary>
sealed class Ending : IDisposable
{
    /// <summary>How long the game may take to close. A game that hangs must end too.</summary>
    static readonly TimeSpan s_patience = TimeSpan.FromSeconds(40);

    readonly ManualResetEventSlim _isOver = new();
    readonly PosixSignalRegistration[] _signals;

    public Ending()
    {
        PosixSignal[] ends = [PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP];
        _signals = [.. ends.Select(signal => PosixSignalRegistration.Create(signal, Close))];
    }

    // When a console window is closed, Windows ends the program as soon as this method returns; so it waits for the game.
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
