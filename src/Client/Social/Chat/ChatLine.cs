/*
 * Shows the latest chat lines and sends what the player writes. ChatManager announces each new
 * line by id, and Show looks it up and appends it. Send only passes the text on; it appears here
 * once the server returns it as a new line.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>What was said, and a line to write, which Enter opens.</summary>
public sealed class ChatLine : Panel
{
    const int LINES = 100, LENGTH = 100;

    [Stands(Dock.Chat)] static ChatLine Part() => new();

    [Gallery] static Sight Sample(Visitor visitor) => visitor.Command("help").Look<ChatLine>();

    readonly Rows<ChatManager.MessageData> _lines = new(static line => new Label(line.Text)
    {
        Color = line.RealType == ChatType.System && line.Color == Color.White ? Theme.Ash : line.Color,
        Plain = line.Name != "",
    });

    readonly TextField _input = new() { Limit = LENGTH, Placeholder = T("Press Enter to write") };

    public ChatLine() => Size = (444, 246);

    protected override Element Layout() => new Plate
    {
        OwnLayer = true, Padding = 6, Fill = Theme.Glass, Border = Theme.LineHigh.Fade(.35f), Corner = Theme.WindowCorner,
        Children = [new Column { Gap = 6, Children = [new ScrollView { Grow = 1, Padding = (6, 3, 15, 3), BarRoom = 0, KeepsEnd = true, Children = [_lines] }, _input] }],
    };

    protected override void OnCreate()
    {
        Listen(ChatManager.AddMessageEvent, Show);
        Listen(UIManager.OnPressEnter, () => _input.TakeFocus());
        _input.Submitted = Send;
    }

    void Show(uint id)
    {
        if (ChatManager.Instance.FindMessage(id) is not { } line) return;
        _lines.Append(line);
        // The 101st line pushes out the oldest. Expiry in ChatManager removes nothing here.
        if (_lines.Count > LINES) _lines.RemoveAt(0);
    }

    void Send()
    {
        ChatManager.Instance.SendMessage(ChatType.Normal, "", _input.Text);
        // Runs for blank text too, which SendMessage ignores, so Enter on an empty field just
        // leaves it.
        _input.Text = "";
        Focus.Set(null);
    }

    protected override void OnUpdate()
    {
        if (!_input.HasFocus) return;
        var up = Game.Input.Strikes(Key.Up);
        // Up asks for the next newer sent line, Down for the older. An empty history returns "",
        // which leaves the text alone.
        if ((up || Game.Input.Strikes(Key.Down)) && ChatManager.Instance.GetMessage(up) is { Length: > 0 } text) _input.Text = text;
    }
}
