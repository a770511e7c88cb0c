using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Shows event messages and system messages of the chat at the top of the screen, one at a time.</summary>
public sealed class UIEventMessage : Panel
{
    /// <summary>Seconds until a message fades.</summary>
    const float MAX_TIME = 4;

    /// <summary>Seconds until the next message may replace even the shortest one.</summary>
    const float MIN_TIME = 1.5f;

    const int MAX_QUEUED = 4, LETTERS_PER_SECOND = 30;

    [InGameplayScene(Dock.TopLane, HudOrder.EventMessages)] static UIEventMessage Part() => new() { BlocksPointer = false };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        ChatManager.AddEventMessage(T(929, "The gates of the event are open."));
        return driver.Locate<UIEventMessage>();
    }

    readonly record struct Message(string Text, Color Color)
    {
        /// <summary>Errors and alarms have this colour.</summary>
        public bool IsUrgent => Color == Theme.Bad;
    }

    readonly UIFixedContent<Message> _fixedContent = new(static message => new Plate
    {
        Fill = Theme.Glass, Corner = Theme.Corner, Padding = (Theme.WideGap, 3), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(message.Text) { Look = Look.Strong.OnScene, Color = Theme.NearestColor(message.Color), TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 1, Duration = MAX_TIME,
    };

    readonly Queue<Message> _queue = [];
    Message _current;

    /// <summary>The latest message, whether shown or queued.</summary>
    Message _last;
    double _lastTime = double.NegativeInfinity;

    /// <summary>Runs until the current message can have been read.</summary>
    Routine? _readingTimer;

    /// <summary>Moves the lane of this panel back behind the windows.</summary>
    Routine? _frontTimer;

    /// <summary>The loading screen covers the map.</summary>
    bool _isCovered;

    protected override Element Layout() => _fixedContent;

    protected override void OnCreate()
    {
        Listen(ChatManager.OnAddEventMessage, Show);
        Listen(WorldLoading.OnCover, HandleCover);
        Listen(ChatManager.AddMessageEvent, id =>
        {
            if (ChatManager.Instance.FindMessage(id) is { Type: ChatType.System } line) Show(line.Text, line.Color);
        });
    }

    /// <summary>Hides the message while a window covers part of it.</summary>
    protected override void OnLateUpdate() => Alpha = Parent is { Order: Layers.Hud } && UIWindow.IsAreaCovered(ScreenBox) ? 0 : 1;

    void Show(string text, Color color)
    {
        var message = new Message(text, color);
        _last = message;
        _lastTime = Game.Clock.Now;
        if (_isCovered) Enqueue(message);
        else if (_readingTimer is not { IsRunning: true } || message == _current) Display(message);
        else if (!message.IsUrgent) Enqueue(message);
        else
        {
            // An error usually answers a click, so it is shown at once. The message that it replaces is shown again later.
            if (!_current.IsUrgent) Enqueue(_current);
            Display(message);
        }
    }

    /// <summary>
    /// Queues messages while the loading screen is visible. Older ones concern the previous map, so they are dropped. Only a message from just
    /// before is kept, unless it is urgent: it often explains the warp.
    /// </summary>
    void HandleCover(bool isCovered)
    {
        _isCovered = isCovered;
        if (isCovered)
        {
            _queue.Clear();
            if (Game.Clock.Now - _lastTime < MIN_TIME && !_last.IsUrgent) Enqueue(_last);
            _readingTimer?.Stop();
            _fixedContent.DestroyChildren();
        }
        else if (_queue.TryDequeue(out var next)) Display(next);
    }

    void Enqueue(Message message)
    {
        if (_queue.Contains(message)) return;
        if (_queue.Count == MAX_QUEUED) _queue.Dequeue();
        _queue.Enqueue(message);
    }

    void Display(Message message)
    {
        _current = message;
        _fixedContent.AddItem(message);
        _readingTimer?.Stop();
        var seconds = Math.Clamp((float)message.Text.Length / LETTERS_PER_SECOND, MIN_TIME, MAX_TIME);
        _readingTimer = Later(seconds, () => { if (_queue.TryDequeue(out var next)) Display(next); }, evenHidden: true);
        // If a window is open, the message is drawn above it, because it is often the result of a click there.
        var comesToFront = message.IsUrgent || UIWindow.FocusedWindow is not null;
        if (!comesToFront || Parent is not { } lane) return;
        lane.Order = Layers.Requests;
        _frontTimer?.Stop();
        _frontTimer = Later(MAX_TIME + _fixedContent.FadeTime, () => lane.Order = Layers.Hud, evenHidden: true);
    }
}
