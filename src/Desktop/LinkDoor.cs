using System.Collections.Concurrent;
using System.IO.Pipes;
using System.Text;
using Talveria.Client.Startup;

namespace Talveria.Desktop;

/// <summary>
/// Brings the links that a browser opens into the running game. For each link the system starts the program once more, which
/// hands it over and ends.
/// </summary>
sealed class LinkDoor(string? first) : Component
{
    /// <summary>Milliseconds that a running game has to answer.</summary>
    const int PATIENCE = 300;

    /// <summary>Milliseconds until another game is asked again to leave the door.</summary>
    const int PAUSE = 50;

    /// <summary>Bytes of the longest link.</summary>
    const int LONGEST = 16 * 1024;

    static readonly string s_name = $"talveria-links-{Environment.UserName}";

    readonly ConcurrentQueue<string> _links = new(first is null ? [] : [first]);
    readonly CancellationTokenSource _end = new();
    Task _hearing = Task.CompletedTask;

    /// <summary>Hands a link to the running game. False when there is none.</summary>
    public static bool HandOver(string link)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", s_name, PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(PATIENCE);
            pipe.Write(Encoding.UTF8.GetBytes(link));
            return true;
        }
        catch (Exception e) when (e is TimeoutException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    protected override void OnCreate()
    {
        _hearing = Task.Run(Hear);
        // The game that was in front last has the door, for its player is the one who has gone to the browser.
        Listen(Window.OnFocus, hasFocus => { if (hasFocus && _hearing.IsCompleted) _hearing = Task.Run(Hear); });
    }

    protected override void OnUpdate()
    {
        // The update scene finds the connect server, which hears of most links.
        if (SceneLoader.CurrentScene > SceneID.Update && _links.TryDequeue(out var link)) DeepLinks.LinkActivated.Invoke(link);
    }

    protected override void OnDestroy() => _end.Cancel();

    /// <summary>Takes links until another game wants the door, which it says with an empty link.</summary>
    async Task Hear()
    {
        try
        {
            // Asks the game that has the door now to leave it.
            while (HandOver("")) await Task.Delay(PAUSE, _end.Token);
            var bytes = new byte[LONGEST];
            for (var length = LONGEST; length > 0;)
            {
                await using var pipe = new NamedPipeServerStream(s_name, PipeDirection.In, 1, PipeTransmissionMode.Byte,
                    PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                await pipe.WaitForConnectionAsync(_end.Token);
                length = await pipe.ReadAtLeastAsync(bytes, LONGEST, throwOnEndOfStream: false, _end.Token);
                if (length > 0) _links.Enqueue(Encoding.UTF8.GetString(bytes, 0, length));
            }
        }
        catch (OperationCanceledException) { }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"Links cannot reach this game; another one may be running: {e.Message}");
        }
    }
}
