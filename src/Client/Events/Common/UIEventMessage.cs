using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Shows event messages and the system's lines of the chat at the top of the screen, one at a time.</summary>
public sealed class UIEventMessage : Panel
{
    /// <summary>Seconds after which a message fades.</summary>
    const float STAYS = 4;

    /// <summary>Seconds in which even the shortest message is read. Then it makes way for the next.</summary>
    const float IS_READ = 1.5f;

    const int MOST_WAITING = 4, LETTERS_A_SECOND = 30;

    [Stands(Dock.TopLane, HudOrder.EventMessages)] static UIEventMessage Part() => new() { BlocksPointer = false };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        ChatManager.AddEventMessage(T(929, "The gates of the event are open."));
        return visitor.Look<UIEventMessage>();
    }

    readonly record struct Message(string Text, Color Color)
    {
        /// <summary>Refusals and alarms come in this colour.</summary>
        public bool IsUrgent => Color == Theme.Bad;
    }

    readonly UIFixedContent<Message> _fixedContent = new(static message => new Plate
    {
        Fill = Theme.Glass, Corner = Theme.Corner, Padding = (Theme.Wide, 3), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(message.Text) { Look = Look.Strong.OnScene, Color = Theme.Near(message.Color), TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 1, Duration = STAYS,
    };

    readonly Queue<Message> _waiting = [];
    Message _shown;

    /// <summary>The message that came last, whether it was shown at once or not.</summary>
    Message _last;
    double _lastTime = double.NegativeInfinity;

    /// <summary>Runs until the message that shows has been read.</summary>
    Routine? _reading;

    /// <summary>Puts the lane back behind the windows.</summary>
    Routine? _sinking;

    /// <summary>The player sees the loading picture in place of the map.</summary>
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

    /// <summary>A message that lies partly behind a window is hidden, so that no half sentence looks out.</summary>
    protected override void OnLateUpdate() => Alpha = Parent is { Order: Layers.Hud } && UIWindow.IsOver(ScreenBox) ? 0 : 1;

    void Show(string text, Color color)
    {
        var message = new Message(text, color);
        _last = message;
        _lastTime = Game.Clock.Now;
        if (_isCovered) Wait(message);
        else if (_reading is not { IsRunning: true } || message == _shown) Put(message);
        else if (!message.IsUrgent) Wait(message);
        else
        {
            // A refusal answers a click, so it comes at once. The message that it interrupts is shown again.
            if (!_shown.IsUrgent) Wait(_shown);
            Put(message);
        }
    }

    /// <summary>
    /// Keeps messages until the player sees the new map: those that come while it is fetched, and the last one before if it cannot have been
    /// read yet. An urgent one from before belongs to the land that was left.
    /// </summary>
    void HandleCover(bool isCovered)
    {
        _isCovered = isCovered;
        if (isCovered)
        {
            _waiting.Clear();
            if (Game.Clock.Now - _lastTime < IS_READ && !_last.IsUrgent) Wait(_last);
            _reading?.Stop();
            _fixedContent.DestroyChildren();
        }
        else if (_waiting.TryDequeue(out var next)) Put(next);
    }

    void Wait(Message message)
    {
        if (_waiting.Contains(message)) return;
        if (_waiting.Count == MOST_WAITING) _waiting.Dequeue();
        _waiting.Enqueue(message);
    }

    void Put(Message message)
    {
        _shown = message;
        _fixedContent.AddItem(message);
        _reading?.Stop();
        var seconds = Math.Clamp((float)message.Text.Length / LETTERS_A_SECOND, IS_READ, STAYS);
        _reading = Later(seconds, () => { if (_waiting.TryDequeue(out var next)) Put(next); }, evenHidden: true);
        // Over an open window the message comes to the front, for it often tells what came of a click there.
        var comesToFront = message.IsUrgent || UIWindow.FocusedWindow is not null;
        if (!comesToFront || Parent is not { } lane) return;
        lane.Order = Layers.Requests;
        _sinking?.Stop();
        _sinking = Later(STAYS + _fixedContent.FadeTime, () => lane.Order = Layers.Hud, evenHidden: true);
    }
}
