using Talveria.Client.Startup;

namespace Talveria.Client.Social;

// To whom the player whispers, and the names that are offered for it.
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

    /// <summary>A friend has another name now. A whisper that the player is writing still reaches the friend.</summary>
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
    /// Words that are written already are for somebody else.
    /// </summary>
    void NamePartner()
    {
        if (CurrentType != ChatType.Whisper || _input.Text != "") return;
        if (_nameInput.Text != "" || _nameInput.HasFocus) return;
        if (Store.GetLastWhisperMessageNames(1) is [not "" and var partner]) _nameInput.SetTextSilently(partner);
    }

    void WhisperTo(string name)
    {
        SelectTab(ChatType.Whisper);
        // While the field for the name is off, the words would be said aloud.
        _nameInput.SetState(true);
        _nameInput.SetTextSilently(name);
        _input.TakeFocus();
    }

    /// <summary>The player has typed "/w ". The name comes next, and then the words, as in "/w Corrin ahoy".</summary>
    void AskName()
    {
        SelectTab(ChatType.Whisper);
        var typed = _input.Text;
        // Where names may have blanks, only the player knows where this one ends, and moves it into its field.
        if (typed != "" && NameGenerator.AllowsBlanks) return;
        _input.SetTextSilently("");
        _nameInput.SetState(true);
        if (TakeWholeName(typed)) return;
        _nameInput.TakeFocus();
        _nameInput.SelectAll();
        if (typed != "") _nameInput.Write(typed);
    }

    /// <summary>Whispers to the typed name if a blank has ended it, and puts the rest into the line. False while the name is being typed.</summary>
    bool TakeWholeName(string typed)
    {
        if (typed.Split(' ', 2) is not [not "" and var name, var words]) return false;
        WhisperTo(name);
        if (words != "") _input.Write(words);
        return true;
    }

    void OnValidateName()
    {
        if (!NameGenerator.AllowsBlanks) TakeWholeName(_nameInput.Text);
        _nameInput.Clean(NameGenerator.ValidateName);
        if (_nameInput.HasFocus) SuggestNames();
    }

    /// <summary>Offers those with whom the player has whispered; before the first whisper, the friends.</summary>
    void SuggestNames()
    {
        var hasWhispered = Store.GetLastWhisperMessageNames(1) is not [""];
        _suggestedNames.OpenSuggested(hasWhispered
            ? Store.GetLastNamesStartingWith(_nameInput.Text)
            : _friendsList.Where(name => MyUtil.IsBegun(name, _nameInput.Text)));
    }
}

/// <summary>A few names above the field for the name. A click fills one in.</summary>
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
            Height = 27, Padding = (9, 0), Clicked = () => chosen(name), Children = [new Label(name) { Lines = 1, Plain = true }],
        }));
    }

    public void OpenSuggested(IEnumerable<string> names)
    {
        // The list stands on the field for the name, and is read upwards from there.
        var sorted = names.Where(static name => name != "").OrderDescending(StringComparer.OrdinalIgnoreCase);
        _namesButtonList.Fill(sorted.Take(ChatManager.SUGGESTED_NAMES));
        Visible = _namesButtonList.Count > 0;
    }
}
