using Talveria.Client.Startup;

namespace Talveria.Client.Social;

// The name field for whispers, and the names that it suggests.
partial class UIChat
{
    const byte FRIEND_ADDED = 0, FRIEND_REMOVED = 1, FRIEND_RENAMED = 2;

    HashSet<string> _friendsList = [];

    void HandleFriendsList(InPacket packet) => _friendsList = [.. packet.List(packet.GetInt32(), static packet => packet.GetString())];

    void HandleFriendsListUpdate(InPacket packet)
    {
        var kind = packet.GetUInt8();
        var name = packet.GetString();
        if (kind is FRIEND_REMOVED or FRIEND_RENAMED) _friendsList.Remove(name);
        if (kind == FRIEND_ADDED) _friendsList.Add(name);
        if (kind == FRIEND_RENAMED) Rename(name, packet.GetString());
    }

    /// <summary>Updates the name of a renamed friend, so that a whisper that is being written still reaches them.</summary>
    void Rename(string name, string current)
    {
        _friendsList.Add(current);
        Store.Rename(name, current);
        if (_nameInput.Text.Equals(name, StringComparison.OrdinalIgnoreCase)) _nameInput.SetTextSilently(current);
        if (_selectedPlayerName == name) _selectedText.Text = _selectedPlayerName = current;
        ShowLinesAgain();
    }

    void HandleWhisperRequest(string name)
    {
        OnChatStateChange(ChatState.Maximized);
        WhisperTo(name);
    }

    /// <summary>
    /// Fills in the partner of the last whisper, whom the player most likely wants to answer.
    /// A message that is already being written may be for somebody else.
    /// </summary>
    void FillInLastPartner()
    {
        if (CurrentType != ChatType.Whisper || _input.Text != "") return;
        if (_nameInput.Text != "" || _nameInput.HasFocus) return;
        if (Store.GetLastWhisperMessageNames(1) is [not "" and var partner]) _nameInput.SetTextSilently(partner);
    }

    void WhisperTo(string name)
    {
        SelectTab(ChatType.Whisper);
        // With a disabled name field, Enter would send the message as normal talk.
        _nameInput.SetState(true);
        _nameInput.SetTextSilently(name);
        _input.TakeFocus();
    }

    /// <summary>Handles "/w ", which is followed by a name and a message, as in "/w Corrin ahoy".</summary>
    void HandleWhisperPrefix()
    {
        SelectTab(ChatType.Whisper);
        _nameInput.SetState(true);
        var typed = _input.Text;
        // If names may contain spaces, it is unclear where the name ends, so the whole text is the message.
        if (typed != "" && NameGenerator.AllowsBlanks) return;
        _input.SetTextSilently("");
        if (TrySplitName(typed)) return;
        _nameInput.TakeFocus();
        _nameInput.SelectAll();
        if (typed != "") _nameInput.Write(typed);
    }

    /// <summary>Splits the text at the first space into the whisper partner and the message. Returns false while the name is incomplete.</summary>
    bool TrySplitName(string typed)
    {
        if (typed.Split(' ', 2) is not [not "" and var name, var words]) return false;
        WhisperTo(name);
        if (words != "") _input.Write(words);
        return true;
    }

    void OnValidateName()
    {
        if (!NameGenerator.AllowsBlanks) TrySplitName(_nameInput.Text);
        _nameInput.Clean(NameGenerator.ValidateName);
        if (_nameInput.HasFocus) SuggestNames();
    }

    /// <summary>Suggests the latest whisper partners, or friends before the first whisper.</summary>
    void SuggestNames()
    {
        var hasWhispered = Store.GetLastWhisperMessageNames(1) is not [""];
        _suggestedNames.OpenSuggested(hasWhispered
            ? Store.GetLastNamesStartingWith(_nameInput.Text)
            : _friendsList.Where(name => MyUtil.StartsWithIgnoringAccents(name, _nameInput.Text)));
    }
}

/// <summary>Suggested names above the name field. A click chooses one.</summary>
sealed class UISuggestedNames : Plate
{
    readonly Rows<string> _namesButtonList;

    public UISuggestedNames(Action<string> chosen)
    {
        Width = 168;
        Padding = 3;
        Fill = Theme.Ink;
        Border = Theme.LineHigh;
        Visible = false;
        _namesButtonList = Add(new Rows<string>(name => new Pickable
        {
            Height = 27, Padding = (9, 0), Clicked = () => chosen(name), Children = [new Label(name) { Lines = 1, IsPlainText = true }],
        }));
    }

    public void OpenSuggested(IEnumerable<string> names)
    {
        // Descending, because the list is read upwards from the name field. By design, this drops the first names if there are too many.
        var sorted = names.Where(static name => name != "").OrderDescending(StringComparer.OrdinalIgnoreCase);
        _namesButtonList.Fill(sorted.Take(ChatManager.SUGGESTED_NAMES));
        Visible = _namesButtonList.Count > 0;
    }
}
