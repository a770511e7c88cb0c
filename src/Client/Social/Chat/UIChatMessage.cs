/*
 * Draws one chat line as a row of the chat window's list. The list hands a row an id through Show,
 * which looks the line up in ChatManager and keeps it, and UpdateView then derives text, color,
 * line limit, click action and selection from it. UIChat calls ShowAgain on its rows when a
 * friend's name, the language or the selection changes. TextOf also serves whispers that the list
 * does not show.
 */
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A row of the chat. A click selects a line from another player.</summary>
sealed class UIChatMessage : Pickable, IRow<uint>
{
    /// <summary>A player's message is cut off after this many lines, so that nobody can fill the chat.</summary>
    const int MAX_LINES = 6;

    readonly Label _message = new();
    readonly UIChat _chat;
    readonly Action _select;
    ChatManager.MessageData? _line;

    public UIChatMessage(UIChat chat, Action<ChatManager.MessageData> select)
    {
        _chat = chat;
        // Reads _line at the moment of the click, so this one delegate serves whichever line the
        // row shows by then. UpdateView assigns it only once a line is known.
        _select = () => select(_line!);
        Padding = (Theme.Gap, 0);
        Add(_message);
    }

    /// <summary>The channels that have a tab.</summary>
    public static IEnumerable<ChatType> Channels => Enum.GetValues<ChatType>().Where(static type => type <= ChatType.System);

    public static Caption NameOf(ChatType type) => type switch
    {
        ChatType.Normal => T(515, "Near"),
        ChatType.Global => T(516, "World"),
        ChatType.Whisper => T(517, "Whisper"),
        ChatType.Party => T(519, "Party"),
        ChatType.Guild => T(520, "Guild"),
        _ => T(521, "System"),
    };

    static Color ColorOf(ChatManager.MessageData line) => line.RealType switch
    {
        ChatType.Global => Theme.TradeChat,
        ChatType.Whisper => Theme.WhisperChat,
        ChatType.Party => Theme.PartyName,
        ChatType.Guild => Theme.GuildChat,
        _ => line.Name == "" ? Theme.Ash : Theme.Bone,
    };

    public static string TextOf(ChatManager.MessageData line)
    {
        var type = line.RealType;
        if (line.Name == "") return type is ChatType.Normal or ChatType.System ? line.Message : $"[{NameOf(type)}] {line.Message}";
        var name = $"<b>{Markup.Escape(line.Name)}</b>";
        var text = type switch
        {
            ChatType.Whisper when line.SendBy == ChatManager.SENT_TO_ME => $"[{T(1965, "From {0}", name)}] {line.Message}",
            ChatType.Whisper => $"[{T(1966, "To {0}", name)}] {line.Message}",
            ChatType.Normal => $"{name}: {line.Message}",
            _ => $"[{NameOf(type)}] {name}: {line.Message}",
        };
        // Runs last, over name and message together. A line break becomes a space, so "a\r\nb" is
        // shown as "a b".
        return Markup.EscapeLayoutTags(text).ReplaceLineEndings(" ");
    }

    public void Show(uint id)
    {
        // An expired line can no longer be found, but its row is shown until the next frame.
        _line = ChatManager.Instance.FindMessage(id) ?? _line;
        UpdateView();
    }

    public void ShowAgain()
    {
        // Looks the line up again by its id instead of redrawing the kept one, so that a changed
        // entry in ChatManager is picked up.
        if (_line is { ID: var id }) Show(id);
    }

    void UpdateView()
    {
        if (_line is not { } line) return;
        _message.Text = TextOf(line);
        _message.Color = ColorOf(line);
        _message.Look = _chat.LineLook;
        _message.Lines = line.Name == "" ? 0 : MAX_LINES;
        // Null has to be assigned too, or a row that showed another player's line before would
        // keep its click action.
        Clicked = line.IsSpoken && line.Name != UserManager.Name ? _select : null;
        SetSilently(ChatManager.Instance.IsMessageSelected(line.ID));
    }
}
