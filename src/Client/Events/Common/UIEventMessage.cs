using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Shows event messages and the system's lines of the chat at the top of the screen, one at a time.</summary>
public sealed class UIEventMessage : Panel
{
    /// <summary>Seconds that a message stays, and until a short one makes way for one that waits.</summary>
    const float STAYS = 4, IS_READ = 1.5f;

    const int MOST_WAITING = 4, LETTERS_A_SECOND = 30;

    [Stands(Dock.TopLane, HudOrder.EventMessages)] static UIEventMessage Part() => new() { BlocksPointer = false };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        ChatManager.AddEventMessage(T(929, "The gates of the event are open."));
        return visitor.Look<UIEventMessage>();
    }

    readonly UIFixedContent<(string Message, Color Color)> _fixedContent = new(static entry => new Plate
    {
        Fill = Theme.Glass, Corner = Theme.Corner, Padding = (Theme.Wide, 3), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(entry.Message) { Look = Look.Strong.OnScene, Color = Theme.Near(entry.Color), TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 1, Duration = STAYS,
    };

    readonly Queue<(string Message, Color Color)> _waiting = [];
    (string Message, Color Color) _shown, _last;
    double _lastTime = double.NegativeInfinity;
    Routine? _reading, _sinking;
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

    /// <summary>What came before a window was opened doesn't look out from behind it.</summary>
    protected override void OnLateUpdate() => Alpha = Parent is { Order: Layers.Hud } && UIWindow.IsOver(ScreenBox) ? 0 : 1;

    void Show(string message, Color color)
    {
        var entry = (message, color);
        _last = entry;
        _lastTime = Game.Clock.Now;
        if (_isCovered) Wait(entry);
        else if (_reading is not { IsRunning: true } || entry == _shown) Put(entry);
        else if (color != Theme.Bad) Wait(entry);
        else
        {
            // A refusal answers a click, and so waits for nothing; what it interrupts comes again.
            if (_shown.Color != Theme.Bad) Wait(_shown);
            Put(entry);
        }
    }

    /// <summary>
    /// What is told while a map is fetched, or as the last thing right before, waits until the player sees it. All else belongs to the land
    /// that was left, and so does a refusal.
    /// </summary>
    void HandleCover(bool isCovered)
    {
        _isCovered = isCovered;
        if (isCovered)
        {
            _waiting.Clear();
            if (Game.Clock.Now - _lastTime < IS_READ && _last.Color != Theme.Bad) Wait(_last);
            _reading?.Stop();
            _fixedContent.DestroyChildren();
        }
        else if (_waiting.TryDequeue(out var next)) Put(next);
    }

    void Wait((string Message, Color Color) entry)
    {
        if (_waiting.Contains(entry)) return;
        if (_waiting.Count == MOST_WAITING) _waiting.Dequeue();
        _waiting.Enqueue(entry);
    }

    void Put((string Message, Color Color) entry)
    {
        _fixedContent.AddItem(_shown = entry);
        _reading?.Stop();
        var seconds = Math.Clamp((float)entry.Message.Length / LETTERS_A_SECOND, IS_READ, STAYS);
        _reading = Later(seconds, () => { if (_waiting.TryDequeue(out var next)) Put(next); }, evenHidden: true);
        // Who looks at a window must not miss it, for it often tells what came of a click there.
        if (entry.Color != Theme.Bad && UIWindow.FocusedWindow is null || Parent is not { } lane) return;
        lane.Order = Layers.Requests;
        _sinking?.Stop();
        _sinking = Later(STAYS + _fixedContent.FadeTime, () => lane.Order = Layers.Hud, evenHidden: true);
    }
}
