using Talveria.Client.Social;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Shows event messages and the system's lines of the chat for a moment at the top of the screen, the newest first.</summary>
public sealed class UIEventMessage : Panel
{
    [Stands(Dock.TopLane, HudOrder.EventMessages)] static UIEventMessage Part() => new() { BlocksPointer = false };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        ChatManager.AddEventMessage(T(929, "The gates of the event are open."));
        return visitor.Look<UIEventMessage>();
    }

    readonly UIFixedContent<(string Message, Color Color)> _fixedContent = new(static entry => new Plate
    {
        Fill = Theme.Glass, Padding = (Theme.Wide, 3), Align = Align.Centre, MaxWidth = 720,
        Children = [new Label(entry.Message) { Look = Look.Strong, Color = entry.Color, TextAlign = Align.Centre, Lines = 2 }],
    })
    {
        Count = 3, Duration = 4, Gap = 3, IsNewestFirst = true,
    };

    protected override Element Layout() => _fixedContent;

    protected override void OnCreate()
    {
        Listen(ChatManager.OnAddEventMessage, (message, color) => _fixedContent.AddItem((message, color)));
        Listen(ChatManager.AddMessageEvent, id =>
        {
            if (ChatManager.Instance.FindMessage(id) is { Type: ChatType.System } line) _fixedContent.AddItem((line.Text, line.Color));
        });
    }
}
