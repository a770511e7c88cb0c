using System.Runtime.InteropServices;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The chat window: the lines of one channel, an input field, and actions for the speaker of a selected line.</summary>
public sealed partial class UIChat : Panel
{
    public enum ChatState { Null = -1, Hidden, Minimized, Maximized }

    const int LONGEST_MESSAGE = 100;

    /// <summary>Seconds between additions to the list. Lines that arrive faster are added together, so that a flood of them costs little.</summary>
    const double INSERT_INTERVAL = 0.25;

    readonly List<uint> _pendingLines = [];

    /// <summary>When <see cref="_pendingLines"/> may be added to the list.</summary>
    double _nextInsert;

    /// <summary>The number of expired rows at the top of the list. The next frame removes them.</summary>
    int _expiredLines;

    bool _isCinematic;

    /// <summary>The player has hidden the chat, so it hides again after a line is sent.</summary>
    bool _previusHidden;

    /// <summary>The <see cref="IsEnterTaken"/> for which the placeholder of the input field was chosen.</summary>
    bool _wasEnterTaken;

    string _selectedPlayerName = "";

    public ChatState State { get; private set; } = ChatState.Null;
    public ChatType CurrentType { get; private set; }

    /// <summary>Whether the list stays where it is when lines are added.</summary>
    public bool LockChat
    {
        get;
        private set
        {
            field = value;
            _scrollRect.SticksToEnd = !value;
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
        Listen(Pointer.OnPress, over => { if (over?.IsSameOrBelow(Node) != true) _suggestedNames.Visible = false; });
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
        // While a cinematic plays, no lines expire and the chat's keys are disabled.
        if (!_isCinematic)
        {
            Store.Update();
            if (_input.HasFocus || _nameInput.HasFocus) TakeKeys(Game.Input);
        }
        if (_wasEnterTaken != IsEnterTaken) CheckInputInteractibility();
        if (_expiredLines > 0) _scrollRect.RemoveAt(0, _expiredLines);
        _expiredLines = 0;
        if (_pendingLines.Count > 0 && Game.Clock.RealNow >= _nextInsert) InsertPendingLines();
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

    /// <summary>Changes the state at the player's request. If that hides the chat, it opens only for writing, and hides again after a line.</summary>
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
        FillInLastPartner();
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
        _pendingLines.Clear();
        _expiredLines = 0;
        if (State == ChatState.Hidden) _scrollRect.Clear();
        else Store.FillList(ListedType, _scrollRect.Fill);
        if (_scrollRect.Count > 0) _scrollRect.ScrollToEnd();
    }

    void AddMessage(uint id)
    {
        if (Store.FindMessage(id) is not { } line) return;
        var type = line.RealType;
        // The server may send lines of unknown types, which have no tab.
        if ((int)type >= _tabs.Length) return;
        _tabs[(int)type].HasNews = true;
        if (State == ChatState.Hidden) _showButton.HasNews |= type == ChatType.Whisper;
        if (State != ChatState.Hidden && type == ListedType) _pendingLines.Add(id);
        // A whisper that the list does not show would go unnoticed, so it appears at the top of the screen.
        else if (line is { Type: ChatType.Whisper, IsSpoken: true, SendBy: ChatManager.SENT_TO_ME })
            ChatManager.AddEventMessage(UIChatMessage.TextOf(line), Theme.WhisperChat);
        FillInLastPartner();
    }

    void InsertPendingLines()
    {
        // By design, new lines scroll the list to its end. Once it is there, SticksToEnd keeps it there.
        if (!LockChat && !_scrollRect.IsAtEnd) _scrollRect.ScrollToEnd();
        _scrollRect.Append(CollectionsMarshal.AsSpan(_pendingLines));
        _pendingLines.Clear();
        _nextInsert = Game.Clock.RealNow + INSERT_INTERVAL;
    }

    /// <summary>Lines expire in the order in which they arrived, so an expired line is the next one at the top of the list.</summary>
    void RemoveMessage(uint id)
    {
        if (_expiredLines < _scrollRect.Count && _scrollRect.Models[_expiredLines] == id) _expiredLines++;
        else _pendingLines.Remove(id);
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
        // The selected line must not scroll out of view.
        LockChat = isSelected;
        ShowLinesAgain();
    }

    void Deselect()
    {
        Store.SetSelectedMessage(ChatManager.NONE);
        PlayerSelected("");
    }

    /// <summary>Deselects the line and runs an action for its speaker.</summary>
    void WithSelected(Action<string> act)
    {
        var name = _selectedPlayerName;
        Deselect();
        if (name != "") act(name);
    }

    // Writing

    /// <summary>The reason why the player cannot write in a channel, or an empty text.</summary>
    static Caption RefusalOf(ChatType type) => type switch
    {
        ChatType.Guild when !GuildManager.IsInGuild() => T(2201, "You are not in a guild"),
        ChatType.Party when !PartyManager.IsParty => T(2200, "You are not in a party"),
        _ => default,
    };

    /// <summary>Whether Enter goes to a window instead of the chat: to an open one with a <see cref="WindowId"/>, or to a dialog in front.</summary>
    static bool IsEnterTaken => UIWindow.IsWindowOpen() || UIWindow.IsDialogInFront;

    void CheckInputInteractibility()
    {
        var refusal = RefusalOf(CurrentType);
        _wasEnterTaken = IsEnterTaken;
        var hint = _wasEnterTaken ? T("Click here to write") : T(2199, "Press Enter to write");
        _input.Placeholder = refusal.IsEmpty ? hint : refusal;
        _input.Interactable = _sendButton.Interactable = refusal.IsEmpty;
        if (refusal.IsEmpty) return;
        // By design, text that was already written is lost.
        _input.Text = "";
        if (_input.HasFocus) Focus.Set(null);
    }

    void HandlePressEnter()
    {
        if (IsEnterTaken)
        {
            Channels.ShowError(T("Close the window to write, or click the chat's line."));
            return;
        }
        if (State == ChatState.Hidden) OnChatStateChange(ChatState.Maximized);
        if (_input.Interactable) _input.TakeFocus();
        else Channels.ShowError(_input.Placeholder);
    }

    /// <summary>Handles Enter in the input field. While the name field is disabled, whispers are sent as normal talk.</summary>
    void Submit()
    {
        Focus.Set(null);
        Send(CurrentType == ChatType.Whisper && !_nameInput.Interactable ? ChatType.Normal : CurrentType);
        if (_previusHidden && !_nameInput.HasFocus) OnChatStateChange(ChatState.Hidden);
    }

    /// <summary>Sends the line, or focuses an empty input field. By design, the button whispers even while the name field is disabled.</summary>
    void ClickSend()
    {
        if (_input.Text == "") _input.TakeFocus();
        else Send(CurrentType);
    }

    void Send(ChatType type)
    {
        // Players cannot write in the System channel, so the line is sent as normal talk, and its tab shows it.
        if (type == ChatType.System)
        {
            type = ChatType.Normal;
            SelectTab(type);
        }
        Store.SendMessage(type, _nameInput.Text, _input.Text);
        // The server refuses a whisper without a name. The message stays in the input field until the player enters one.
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
            else Channels.ShowError(T("Nobody has whispered to you yet"));
        }
        if (TakePrefix("/w ")) HandleWhisperPrefix();
        if (TakePrefix("/p ")) SelectOpen(ChatType.Party);
        if (TakePrefix("/g ")) SelectOpen(ChatType.Guild);
        if (TakePrefix("/s ")) SelectTab(ChatType.System);
    }

    /// <summary>Selects a channel, or shows why the player cannot write there.</summary>
    void SelectOpen(ChatType type)
    {
        if (RefusalOf(type) is { IsEmpty: false } refusal) Channels.ShowError(refusal);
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

    /// <summary>Key binds are disabled while the player types, so the chat checks its keys itself.</summary>
    void TakeKeys(Input keys)
    {
        if (keys.WasPressed(Key.F3)) SwitchNameInput();
        else if (keys.WasPressed(Key.F4)) NextSize();
        else if (keys.WasPressed(Key.F5)) NextAlpha();
        else if (State == ChatState.Maximized && _input.HasFocus)
        {
            // By design, Up recalls newer lines.
            if (keys.WasPressedOrRepeated(Key.Up)) Recall(next: true);
            else if (keys.WasPressedOrRepeated(Key.Down)) Recall(next: false);
        }
    }

    /// <summary>Selects the whisper channel. If it is selected already, toggles the name field, without which Enter sends normal talk.</summary>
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
