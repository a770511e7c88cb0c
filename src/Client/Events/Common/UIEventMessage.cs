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

    readonly UIFixedContent<(string Message, Color Color, bool HasGround)> _fixedContent = new(static entry => new Plate
    {
        Fill = entry.HasGround ? Theme.Glass : default, Padding = (Theme.Wide, 0), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(entry.Message) { Look = Look.Strong.OnScene, Color = Theme.Near(entry.Color), TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 3, Duration = STAYS, Gap = 3, IsNewestFirst = true,
    };

    Routine? _sinking;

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
        // Who looks at a window must not miss it, for it often tells what came of a click there.
        var isOverWindows = color == Theme.Bad || UIWindow.FocusedWindow is not null;
        _fixedContent.AddItem((message, color, HasGround: isOverWindows));
        if (!isOverWindows || Parent is not { } lane) return;
        lane.Order = Layers.Requests;
        _sinking?.Stop();
        _sinking = Later(STAYS, () => lane.Order = Layers.Hud, evenHidden: true);
    }
}
