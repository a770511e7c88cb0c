using System.Collections.Concurrent;
using System.IO.Pipes;
using System.Text;
using Talveria.Client.Startup;

namespace Talveria.Desktop;

/// <summary>
/// Receives the links that a browser opens. For each link the system starts another process, which sends the link
/// to the running game and exits.
/// </summary>
sealed class LinkPipe(string? first) : Component
{
    /// <summary>Milliseconds to wait for a running game to answer.</summary>
    const int TIMEOUT = 300;

    /// <summary>Milliseconds between requests to another game to give up the pipe.</summary>
    const int RETRY_DELAY = 50;

    /// <summary>The maximum length of a link in bytes.</summary>
    const int MAX_BYTES = 16 * 1024;

    static readonly string s_name = $"talveria-links-{Environment.UserName}";

    readonly ConcurrentQueue<string> _links = new(first is null ? [] : [first]);
    readonly CancellationTokenSource _end = new();
    Task _receiving = Task.CompletedTask;

    /// <summary>Sends a link to the running game. Returns false if there is none.</summary>
    public static bool Send(string link)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", s_name, PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(TIMEOUT);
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
        _receiving = Task.Run(Receive);
        // If several games run, links go to the one that had the focus last.
        Listen(Window.OnFocus, hasFocus => { if (hasFocus && _receiving.IsCompleted) _receiving = Task.Run(Receive); });
    }

    protected override void OnUpdate()
    {
        // Most links go to the connect server, which is connected in the update scene.
        if (SceneLoader.CurrentScene > SceneID.Update && _links.TryDequeue(out var link)) DeepLinks.LinkActivated.Invoke(link);
    }

    protected override void OnDestroy() => _end.Cancel();

    /// <summary>Receives links until another game asks for the pipe by sending an empty link.</summary>
    async Task Receive()
    {
        try
        {
            // Asks the game that owns the pipe to give it up.
            while (Send("")) await Task.Delay(RETRY_DELAY, _end.Token);
            var bytes = new byte[MAX_BYTES];
            int length;
            do
            {
                await using var pipe = new NamedPipeServerStream(s_name, PipeDirection.In, 1, PipeTransmissionMode.Byte,
                    PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                await pipe.WaitForConnectionAsync(_end.Token);
                length = await pipe.ReadAtLeastAsync(bytes, MAX_BYTES, throwOnEndOfStream: false, _end.Token);
                if (length > 0) _links.Enqueue(Encoding.UTF8.GetString(bytes, 0, length));
            }
            while (length > 0);
        }
        catch (OperationCanceledException) { }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"Links cannot reach this game; another one may be running: {e.Message}");
        }
    }
}
