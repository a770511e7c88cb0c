/*
 * Shows the latest chat lines and a text field that is visible only while the player writes.
 * ChatManager's message event appends a row, and Enter opens the field unless a window is open.
 * Sending passes the text on as normal talk and drops the focus, which hides the field again
 * through FocusChanged.
 */
using Talveria.Client.Ui;
using Talveria.Engine;

namespace Talveria.Client.Social;

/// <summary>One line to write into the chat, opened by Enter, and the last lines over it.</summary>
public sealed class ChatLine : Panel
{
    const int LINES = 8, LENGTH = 100;

    readonly Rows<ChatManager.MessageData> _lines = new(static line => new Label(line.Text)
    {
        Look = Look.Text.OnScene.In(line.RealType == ChatType.System && line.Color == Color.White ? Theme.Ash : line.Color),
        Plain = line.Name != "",
    });

    readonly TextField _input = new() { Limit = LENGTH, Placeholder = 20506, Visible = false };

    protected override Element Layout() => new Canvas
    {
        Width = 444,
        Place = Place.On(Corner.BottomLeft, Theme.Margin, 36),
        Children = [new Column { Gap = Theme.Gap, Children = [_lines, _input] }],
    };

    protected override void OnCreate()
    {
        Listen(ChatManager.AddMessageEvent, Show);
        Listen(UIManager.OnPressEnter, Open);
        _input.Submitted = Send;
        _input.FocusChanged = hasFocus => _input.Visible = hasFocus;
    }

    void Show(uint id)
    {
        if (ChatManager.Instance.FindMessage(id) is not { } line) return;
        _lines.Append(line);
        // One call adds one row, so removing one is enough: the ninth line pushes out the first.
        if (_lines.Count > LINES) _lines.RemoveAt(0);
    }

    void Open()
    {
        if (UIWindow.IsWindowOpen()) return;
        // Shown before it asks for the focus, because FocusChanged shows it only once the focus
        // has changed.
        _input.Visible = true;
        _input.TakeFocus();
    }

    void Send()
    {
        ChatManager.Instance.SendMessage(ChatType.Normal, "", _input.Text);
        _input.Text = "";
        Focus.Set(null);
    }

    protected override void OnUpdate()
    {
        if (!_input.HasFocus) return;
        var up = Game.Input.Strikes(Key.Up);
        // Up asks for GetMessage(true) and Down for GetMessage(false); if both strike, Up wins. A
        // null or empty result leaves the typed text alone.
        if ((up || Game.Input.Strikes(Key.Down)) && ChatManager.Instance.GetMessage(up) is { Length: > 0 } text) _input.Text = text;
    }
}
