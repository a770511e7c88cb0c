using System.Runtime.InteropServices;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The kinds of chat lines. Lines of System also show at the top of the screen; those of SystemSimple stand in the chat only.</summary>
public enum ChatType : byte { Normal, Global, Whisper, Party, Guild, System, SystemSimple }

/// <summary>Keeps what was said for as long as the server wishes, and what the player said last.</summary>
public sealed class ChatManager : SingletonScriptable<ChatManager>
{
    /// <summary>The direction of a whisper to the player. Lines that the game itself writes have it too.</summary>
    public const byte SENT_TO_ME = 1;
    public const int SUGGESTED_NAMES = 5;

    /// <summary>An id that stands for no line.</summary>
    public const uint NONE = uint.MaxValue;

    /// <summary>How many of the player's own lines can be called back.</summary>
    const int HISTORY = 10;

    /// <summary>What is longer is cut, whatever the server sends.</summary>
    const int LONGEST_NAME = 100, LONGEST_LINE = 2000;

    /// <summary>Seconds between two looks for lines whose time is up.</summary>
    const double PURGE_EVERY = 30;

    /// <param name="Name">Who spoke, or in a whisper the other player. Notices have no name.</param>
    /// <param name="Color">The colour at the top of the screen. The chat has its own.</param>
    public sealed record MessageData(uint ID, ChatType Type, string Name, string Message, Color Color, double Time, byte SendBy)
    {
        public ChatType RealType => Type == ChatType.SystemSimple ? ChatType.System : Type;
        public string Text => Name == "" ? Message : $"{Name}: {Message}";

        /// <summary>A player said it and can be answered. Named lines of the auction house are not white.</summary>
        public bool IsSpoken => Name != "" && Color == Color.White;
    }

    static readonly Color s_eventColor = new(255, 255, 133);

    /// <summary>Lines come at the end and go at the beginning, so their ids have no gaps.</summary>
    readonly List<MessageData> _messageDataList = [];

    /// <summary>What the player sent last.</summary>
    readonly List<string> _messageList = [];

    /// <summary>The place in <see cref="_messageList"/> that the player has gone back to.</summary>
    int _currentMessage;

    /// <summary>The id of the next line.</summary>
    uint _currentId;

    uint _selectedMessageId = NONE;

    /// <summary>Seconds for which a line is kept; 0 keeps all.</summary>
    int _messageDuration = 300;

    double _updateTime = Game.Clock.Now;

    /// <summary>A line with this id came.</summary>
    public static Signal<uint> AddMessageEvent { get; } = new();

    /// <summary>The line with this id has expired.</summary>
    public static Signal<uint> RemoveMessageEvent { get; } = new();

    /// <summary>The selected line has expired.</summary>
    public static Signal RemoveSelectedMessage { get; } = new();

    /// <summary>A line for the top of the screen. The main road, which knows no chat, raises the channel itself.</summary>
    public static Signal<string, Color> OnAddEventMessage => Channels.EventMessage;

    [Wakes]
    static void Wake()
    {
        PacketReceiver.Claim(PacketCode.TALK, HandleTalk);
        PacketReceiver.Claim(PacketCode.MESSAGE, HandleChatMessage);
        PacketReceiver.Claim(PacketCode.MONSTER_KILL_NOTIFICATION, HandleMonsterKillNotification);
        PacketReceiver.Claim(PacketCode.CHAT_SETTINGS, static packet => Instance._messageDuration = packet.GetInt32());
        SceneLoader.OnLoadScene.Bind(static _ => Instance.HandleLoadScene());
        UserManager.OnAddExperience.Bind(AddExperience);
        ViewportManager.OnUnitDeath.Bind(static unit => { if (unit.IsMe) AddDeath(); });
        Channels.WhisperNotice.Bind(static (text, color) => Instance.AddMessage(ChatType.Whisper, "", text, color));
    }

    // Lines

    public void AddMessage(ChatType type, string name, string message, Color color, byte sendBy = SENT_TO_ME)
    {
        var id = _currentId++;
        _messageDataList.Add(new(id, type, TextBlock.Cut(name, LONGEST_NAME), TextBlock.Cut(message, LONGEST_LINE), color, Game.Clock.Now, sendBy));
        // A window that fails to show the line must not stop whoever has added it.
        try { AddMessageEvent.Invoke(id); }
        catch (Exception e) { Logger.LogException(e, sendPacket: true); }
    }

    /// <summary>Shows a line at the top of the screen for a moment; the chat doesn't keep it.</summary>
    public static void AddEventMessage(string message, Color? color = null) => OnAddEventMessage.Invoke(message, color ?? s_eventColor);

    public MessageData? FindMessage(uint id) =>
        id < _currentId && _currentId - id <= _messageDataList.Count ? _messageDataList[^(int)(_currentId - id)] : null;

    /// <summary>Hands a list the ids of a channel's lines, the oldest first.</summary>
    public void FillList(ChatType type, Action<IEnumerable<uint>> fill) => fill(from line in _messageDataList where line.RealType == type select line.ID);

    /// <summary>Drops the lines whose time is up, every <see cref="PURGE_EVERY"/> seconds.</summary>
    public void Update()
    {
        var now = Game.Clock.Now;
        if (!SceneLoader.IsGameplay || now - _updateTime < PURGE_EVERY || _messageDuration <= 0) return;
        _updateTime = now;
        var first = _currentId - (uint)_messageDataList.Count;
        var count = 0;
        while (count < _messageDataList.Count && now - _messageDataList[count].Time > _messageDuration) count++;
        if (_selectedMessageId >= first && _selectedMessageId < first + count)
        {
            _selectedMessageId = NONE;
            RemoveSelectedMessage.Invoke();
        }
        _messageDataList.RemoveRange(0, count);
        for (var id = first; id < first + count; id++) RemoveMessageEvent.Invoke(id);
    }

    void HandleLoadScene()
    {
        _currentId = 0;
        _selectedMessageId = NONE;
        _updateTime = Game.Clock.Now;
        _messageDataList.Clear();
    }

    /// <summary>Selects a line, or lets go of the one that is selected.</summary>
    public void SetSelectedMessage(uint id) => _selectedMessageId = id == _selectedMessageId ? NONE : id;
    public bool IsMessageSelected(uint id) => id == _selectedMessageId;

    // Whisper partners

    /// <summary>The players of the last whispers, the latest first. Empty names fill the rest of the array.</summary>
    public string[] GetLastWhisperMessageNames(int count) => GetLastNames(count, "");
    public string[] GetLastNamesStartingWith(string prefix) => GetLastNames(SUGGESTED_NAMES, prefix);

    string[] GetLastNames(int count, string prefix)
    {
        var partners =
            from line in Enumerable.Reverse(_messageDataList)
            where line is { Type: ChatType.Whisper, IsSpoken: true } && line.Name != UserManager.Name && MyUtil.IsBegun(line.Name, prefix)
            select line.Name;
        var emptyNames = Enumerable.Repeat("", count);
        return [.. partners.Distinct().Concat(emptyNames).Take(count)];
    }

    /// <summary>A player has another name now. The lines of that player take it, so that they can still be answered.</summary>
    public void Rename(string name, string current)
    {
        foreach (ref var line in CollectionsMarshal.AsSpan(_messageDataList))
            if (line.IsSpoken && line.Name == name) line = line with { Name = current };
    }

    // What the player says

    /// <summary>Sends a line. It shows when the server echoes it.</summary>
    public void SendMessage(ChatType type, string name, string message)
    {
        message = message.Trim();
        if (message == "") return;
        if (!_messageList.Contains(message)) _messageList.Add(message);
        if (_messageList.Count > HISTORY) _messageList.RemoveAt(0);
        OutPacket.Create(PacketCode.TALK).AddUInt8((byte)type).AddString(name).AddString(message).Send();
    }

    /// <summary>Goes round through what the player sent: to the next newer line, or the next older one.</summary>
    public string GetMessage(bool next)
    {
        if (_messageList.Count == 0) return "";
        _currentMessage += next ? 1 : -1;
        if (_currentMessage < 0) _currentMessage = _messageList.Count - 1;
        if (_currentMessage >= _messageList.Count) _currentMessage = 0;
        return _messageList[_currentMessage];
    }

    // What the server sends

    static void HandleTalk(InPacket packet)
    {
        const uint NOBODY = uint.MaxValue;

        var type = (ChatType)packet.GetUInt8();
        var index = packet.GetUInt32();
        var name = packet.GetString();
        var text = packet.GetString();
        var sendBy = packet.GetUInt8();
        if (index != NOBODY && ViewportManager.FindUnit(index) is { } unit)
        {
            name = unit.Name;
            if (ViewportManager.IsDialogDisplay) unit.SetCurrentDialog(text, duration: 0);
        }
        // A rule of the game: an own whisper sounds, too, because its line bears the partner's name.
        if (type == ChatType.Whisper && name != UserManager.Name) AudioManager.PlayClip("iWhisper");
        Instance.AddMessage(type, name, text, Color.White, sendBy);
    }

    static void HandleChatMessage(InPacket packet)
    {
        var type = (ChatType)packet.GetUInt8();
        var color = MyUtil.ToColor(packet.GetUInt32());
        Instance.AddMessage(type, "", packet.GetString(), color);
    }

    static void HandleMonsterKillNotification(InPacket packet)
    {
        var hunter = packet.GetString();
        var monster = LanguageManager.GetText(LanguageFile.Monster, packet.GetUInt16());
        var place = packet.GetString();
        var text = T(2515, "{0} has slain {1} in {2}.", hunter.AsName(), monster, place);
        Instance.AddMessage(ChatType.System, "", text, ItemColorType.GetColor(ItemColorType.LEVEL));
    }

    static void AddDeath()
    {
        if (AttackManager.Slayer is { } name)
            Instance.AddMessage(ChatType.SystemSimple, "", T("{0} has slain you.", name.AsName()), Theme.Threat);
    }

    static void AddExperience(long amount)
    {
        if (!UserManager.IsDisplayExperience) return;
        var text = T(1631, "You gained {0} experience.", CurrencyConverter.ConvertToString(amount));
        Instance.AddMessage(ChatType.SystemSimple, "", text, ItemColorType.GetColor(ItemColorType.EXCELLENT));
    }
}
