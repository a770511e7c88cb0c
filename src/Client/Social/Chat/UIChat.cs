using System.Runtime.InteropServices;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The chat: the lines of one channel, a line to write in, and what can be done with whoever spoke.</summary>
public sealed partial class UIChat : Panel
{
    public enum ChatState { Null = -1, Hidden, Minimized, Maximized }

    const int LONGEST_MESSAGE = 100;

    /// <summary>Seconds between new rows. Lines that come faster are shown together, so that a flood of them costs little.</summary>
    const double BREATH = 0.25;

    readonly List<uint> _comingLines = [];

    /// <summary>When <see cref="_comingLines"/> may come in.</summary>
    double _nextLines;

    /// <summary>How many rows at the top of the list are out of date. The next frame removes them.</summary>
    int _expiredLines;

    bool _isCinematic;

    /// <summary>The player has hidden the chat, so it hides again after a line is sent.</summary>
    bool _previusHidden;

    /// <summary>Enter belongs to a window just now, so the line tells the player to click it.</summary>
    bool _awaitsClick;

    string _selectedPlayerName = "";

    public ChatState State { get; private set; } = ChatState.Null;
    public ChatType CurrentType { get; private set; }

    /// <summary>New lines don't move the list.</summary>
    public bool LockChat
    {
        get;
        private set
        {
            field = value;
            _scrollRect.KeepsEnd = !value;
            _lockButton.Icon = value ? Icon.Lock : Icon.OpenLock;
        }
    }

    static ChatManager Store => ChatManager.Instance;

    ChatType ListedType => State == ChatState.Maximized ? CurrentType : ChatType.Global;

    protected override void OnCreate()
    {
        Listen(ChatManager.AddMessageEvent, AddMessage);
        Listen(ChatManager.RemoveMessageEvent, RemoveMessage);
        Listen(ChatManager.RemoveSelectedMessage, () => PlayerSelected(""));
        Listen(Channels.WhisperRequest, HandleWhisperRequest);
        Listen(PartyManager.OnJoinEvent, CheckInputInteractibility);
        Listen(PartyManager.OnLeaveEvent, CheckInputInteractibility);
        Listen(Channels.PlayerGuildChange, CheckInputInteractibility);
        Listen(Channels.CinematicState, value => _isCinematic = value);
        Listen(UIManager.OnPressEnter, HandlePressEnter);
        Listen(LanguageManager.OnChangeLanguage, ShowLinesAgain);
        Listen(Pointer.OnPress, over => { if (over?.IsBelow(Node) != true) _suggestedNames.Visible = false; });
        On(PacketCode.CHAT_TAB, HandleChatTab);
        On(PacketCode.CHAT_FRIEND_LIST, HandleFriendsList);
        On(PacketCode.CHAT_FRIEND_LIST_UPDATE, HandleFriendsListUpdate);
    }

    protected override void OnStart()
    {
        _tabs[0].Value = true;
        OnChatStateChange(ChatState.Maximized);
    }

    protected override void OnUpdate()
    {
        // While a cinematic plays, no line expires and no key counts.
        if (!_isCinematic)
        {
            Store.Update();
            if (_input.HasFocus || _nameInput.HasFocus) TakeKeys(Game.Input);
        }
        if (_awaitsClick != IsEnterTaken) CheckInputInteractibility();
        if (_expiredLines > 0) _scrollRect.RemoveAt(0, _expiredLines);
        _expiredLines = 0;
        if (_comingLines.Count > 0 && Game.Clock.RealNow >= _nextLines) TakeLines();
    }

    // States and tabs

    public void OnChatStateChange(ChatState state)
    {
        if (state == State) return;
        State = state;
        _showButton.Visible = state == ChatState.Hidden;
        _showButton.HasNews = false;
        _chatBackground.Visible = state != ChatState.Hidden;
        _tabContent.Visible = state == ChatState.Maximized;
        ShowHeight();
        FillList();
    }

    /// <summary>Shows, shrinks or hides the chat as the player wishes. A hidden chat opens for a line and then hides again.</summary>
    void ChooseState(ChatState state)
    {
        _previusHidden = state == ChatState.Hidden;
        OnChatStateChange(state);
    }

    void SelectTab(ChatType type) => _tabs[(int)type].Value = true;

    void OnTabChange(ChatType type)
    {
        CurrentType = type;
        _nameInput.Visible = type == ChatType.Whisper;
        _suggestedNames.Visible = false;
        if (State == ChatState.Maximized) FillList();
        CheckInputInteractibility();
        NamePartner();
    }

    void HandleChatTab(InPacket packet)
    {
        var tabs = packet.List(packet.GetUInt8(), static packet => (Index: packet.GetUInt8(), Name: packet.GetString(), IsShown: packet.GetBool()));
        foreach (var tab in tabs)
            if (tab.Index < _tabs.Length) _tabs[tab.Index].Visible = tab.IsShown;
    }

    // Lines

    void FillList()
    {
        _comingLines.Clear();
        _expiredLines = 0;
        if (State == ChatState.Hidden) _scrollRect.Clear();
        else Store.FillList(ListedType, _scrollRect.Fill);
        if (_scrollRect.Count > 0) _scrollRect.ToEnd();
    }

    void AddMessage(uint id)
    {
        if (Store.FindMessage(id) is not { } line) return;
        var type = line.RealType;
        // The server may send kinds of lines that the game doesn't know. They have no tab.
        if ((int)type >= _tabs.Length) return;
        _tabs[(int)type].HasNews = true;
        if (State == ChatState.Hidden) _showButton.HasNews |= type == ChatType.Whisper;
        if (State != ChatState.Hidden && type == ListedType) _comingLines.Add(id);
        // A whisper that the list does not show would go unnoticed, so it stands at the top of the screen.
        else if (line is { Type: ChatType.Whisper, IsSpoken: true, SendBy: ChatManager.SENT_TO_ME })
            ChatManager.AddEventMessage(UIChatMessage.TextOf(line), Theme.WhisperChat);
        NamePartner();
    }

    void TakeLines()
    {
        // A rule of the game: new lines lead to the end. A list that shows its end follows them by itself.
        if (!LockChat && !_scrollRect.IsAtEnd) _scrollRect.ToEnd();
        _scrollRect.Insert(_scrollRect.Count, CollectionsMarshal.AsSpan(_comingLines));
        _comingLines.Clear();
        _nextLines = Game.Clock.RealNow + BREATH;
    }

    /// <summary>Lines expire in the order in which they came, so this is the next one at the top of the list.</summary>
    void RemoveMessage(uint id)
    {
        if (_expiredLines < _scrollRect.Count && _scrollRect.Models[_expiredLines] == id) _expiredLines++;
        else _comingLines.Remove(id);
    }

    void ShowLinesAgain()
    {
        foreach (var row in _scrollRect.Node.All<UIChatMessage>()) row.ShowAgain();
    }

    void SelectLine(ChatManager.MessageData line)
    {
        Store.SetSelectedMessage(line.ID);
        PlayerSelected(Store.IsMessageSelected(line.ID) ? line.Name : "");
    }

    void PlayerSelected(string name)
    {
        _selectedText.Text = _selectedPlayerName = name;
        var isSelected = name != "";
        _socialMenu.Visible = isSelected;
        // The line of the selected player must not run away.
        LockChat = isSelected;
        ShowLinesAgain();
    }

    void Deselect()
    {
        Store.SetSelectedMessage(ChatManager.NONE);
        PlayerSelected("");
    }

    /// <summary>Does something with whoever spoke the selected line, and lets the list run on.</summary>
    void WithSelected(Action<string> act)
    {
        var name = _selectedPlayerName;
        Deselect();
        if (name != "") act(name);
    }

    // Writing

    /// <summary>Why the player cannot write in a channel. Empty if it is possible.</summary>
    static Caption RefusalOf(ChatType type) => type switch
    {
        ChatType.Guild when !GuildManager.IsInGuild() => T(2201, "You are not in a guild"),
        ChatType.Party when !PartyManager.IsParty => T(2200, "You are not in a party"),
        _ => default,
    };

    /// <summary>Whether Enter belongs to an open window: to one that has a <see cref="WindowId"/>, or to a dialog in front.</summary>
    static bool IsEnterTaken => UIWindow.IsWindowOpen() || UIWindow.IsDialogInFront;

    void CheckInputInteractibility()
    {
        var refusal = RefusalOf(CurrentType);
        _awaitsClick = IsEnterTaken;
        var invitation = _awaitsClick ? T("Click here to write") : T(2199, "Press Enter to write");
        _input.Placeholder = refusal.IsEmpty ? invitation : refusal;
        _input.Interactable = _sendButton.Interactable = refusal.IsEmpty;
        if (refusal.IsEmpty) return;
        // A rule of the game: what was written goes, too.
        _input.Text = "";
        if (_input.HasFocus) Focus.Set(null);
    }

    void HandlePressEnter()
    {
        if (IsEnterTaken)
        {
            Channels.Complain(T("Close the window to write, or click the chat's line."));
            return;
        }
        if (State == ChatState.Hidden) OnChatStateChange(ChatState.Maximized);
        if (_input.Interactable) _input.TakeFocus();
        else Channels.Complain(_input.Placeholder);
    }

    /// <summary>The player has pressed Enter in the line. While the name is switched off, a whisper is said aloud.</summary>
    void Submit()
    {
        Focus.Set(null);
        Send(CurrentType == ChatType.Whisper && !_nameInput.Interactable ? ChatType.Normal : CurrentType);
        if (_previusHidden && !_nameInput.HasFocus) OnChatStateChange(ChatState.Hidden);
    }

    /// <summary>Sends the line, or leads to an empty one. A rule of the game: the button whispers even while the name is off.</summary>
    void ClickSend()
    {
        if (_input.Text == "") _input.TakeFocus();
        else Send(CurrentType);
    }

    void Send(ChatType type)
    {
        // Nobody can speak among the system's lines. The player's words go to those near by, and the answer shows there.
        if (type == ChatType.System)
        {
            type = ChatType.Normal;
            SelectTab(type);
        }
        Store.SendMessage(type, _nameInput.Text, _input.Text);
        // The server refuses a whisper without a name. The words stay in the line until the player gives one.
        if (type == ChatType.Whisper && _nameInput.Text == "" && _input.Text != "") _nameInput.TakeFocus();
        else _input.Text = "";
    }

    void OnInputChange()
    {
        _input.Clean(NameGenerator.ValidateTextLength);
        if (State != ChatState.Maximized || !_input.HasFocus) return;
        if (TakePrefix("/n ")) SelectTab(ChatType.Normal);
        if (TakePrefix("/all ")) SelectTab(ChatType.Global);
        if (TakePrefix("/r "))
        {
            if (Store.GetLastWhisperMessageNames(1) is [not "" and var partner]) WhisperTo(partner);
            else Channels.Complain(T("Nobody has whispered to you yet"));
        }
        if (TakePrefix("/w ")) AskName();
        if (TakePrefix("/p ")) SelectOpen(ChatType.Party);
        if (TakePrefix("/g ")) SelectOpen(ChatType.Guild);
        if (TakePrefix("/s ")) SelectTab(ChatType.System);
    }

    /// <summary>Turns to a channel, or stays and tells why the player cannot write there.</summary>
    void SelectOpen(ChatType type)
    {
        if (RefusalOf(type) is { IsEmpty: false } refusal) Channels.Complain(refusal);
        else SelectTab(type);
    }

    bool TakePrefix(string prefix)
    {
        if (!_input.Text.StartsWith(prefix, StringComparison.Ordinal)) return false;
        _input.SetTextSilently(_input.Text[prefix.Length..]);
        return true;
    }

    void Recall(bool next)
    {
        if (!_input.Interactable || Store.GetMessage(next) is not { Length: > 0 } text) return;
        _input.TakeFocus();
        _input.SelectAll();
        _input.Write(text);
    }

    // Keys

    /// <summary>Key binds rest while the player writes, so the chat looks for its keys itself.</summary>
    void TakeKeys(Input keys)
    {
        if (keys.WasPressed(Key.F3)) SwitchNameInput();
        else if (keys.WasPressed(Key.F4)) NextSize();
        else if (keys.WasPressed(Key.F5)) NextAlpha();
        else if (State == ChatState.Maximized && _input.HasFocus)
        {
            // A rule of the game: Up leads to newer lines.
            if (keys.Strikes(Key.Up)) Recall(next: true);
            else if (keys.Strikes(Key.Down)) Recall(next: false);
        }
    }

    /// <summary>Turns to the whispers. There it switches the name off, so that the player speaks aloud, and on again.</summary>
    void SwitchNameInput()
    {
        if (State != ChatState.Maximized) return;
        if (CurrentType != ChatType.Whisper)
        {
            SelectTab(ChatType.Whisper);
            _nameInput.SetState(true);
            return;
        }
        if (_nameInput.HasFocus) _input.TakeFocus();
        _nameInput.SetState(!_nameInput.Interactable);
    }
}
