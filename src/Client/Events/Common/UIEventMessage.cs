using Talveria.Client.Social;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Shows event messages and the system's lines of the chat for a moment at the top of the screen, the newest first.</summary>
public sealed class UIEventMessage : Panel
{
    const float STAYS = 4;

    [Stands(Dock.TopLane, HudOrder.EventMessages)] static UIEventMessage Part() => new() { BlocksPointer = false };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        ChatManager.AddEventMessage(T(929, "The gates of the event are open."));
        return visitor.Look<UIEventMessage>();
    }

    readonly UIFixedContent<(string Message, Color Color)> _fixedContent = new(static entry => new Plate
    {
        Fill = IsRefusal(entry.Color) ? Theme.Glass : default, Padding = (Theme.Wide, 0), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(entry.Message) { Look = Look.Strong.OnScene, Color = entry.Color, TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 3, Duration = STAYS, Gap = 3, IsNewestFirst = true,
    };

    Routine? _sinking;

    static bool IsRefusal(Color color) => color == Theme.Bad;

    protected override Element Layout() => _fixedContent;

    protected override void OnCreate()
    {
        Listen(ChatManager.OnAddEventMessage, Show);
        Listen(ChatManager.AddMessageEvent, id =>
        {
            if (ChatManager.Instance.FindMessage(id) is { Type: ChatType.System } line) Show(line.Text, line.Color);
        });
    }

    void Show(string message, Color color)
    {
        _fixedContent.AddItem((message, color));
        if (!IsRefusal(color) || Parent is not { } lane) return;
        // It stands nowhere else, and what was refused was often tried in a window.
        lane.Order = Layers.Requests;
        _sinking?.Stop();
        _sinking = Later(STAYS, () => lane.Order = Layers.Hud, evenHidden: true);
    }
}
