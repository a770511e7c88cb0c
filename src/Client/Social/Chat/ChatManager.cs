using System.Runtime.InteropServices;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The kinds of chat lines. System lines also show at the top of the screen, SystemSimple lines only in the chat.</summary>
public enum ChatType : byte { Normal, Global, Whisper, Party, Guild, System, SystemSimple }

/// <summary>Stores the chat lines until they expire, and the last lines that the player sent.</summary>
public sealed class ChatManager : SingletonScriptable<ChatManager>
{
    /// <summary>The <c>SendBy</c> of whispers to the player, and of lines that the client adds itself.</summary>
    public const byte SENT_TO_ME = 1;
    public const int SUGGESTED_NAMES = 5;

    /// <summary>The selected id while no line is selected.</summary>
    public const uint NONE = uint.MaxValue;

    /// <summary>The number of sent lines that can be recalled.</summary>
    const int HISTORY = 10;

    /// <summary>Longer names and lines are truncated.</summary>
    const int LONGEST_NAME = 100, LONGEST_LINE = 2000;

    /// <summary>Seconds between checks for expired lines.</summary>
    const double PURGE_EVERY = 30;

    /// <param name="Name">The speaker, or the other player of a whisper. Empty for notices.</param>
    /// <param name="Color">Visible only at the top of the screen. The chat has a colour for each channel.</param>
    public sealed record MessageData(uint ID, ChatType Type, string Name, string Message, Color Color, double Time, byte SendBy)
    {
        public ChatType RealType => Type == ChatType.SystemSimple ? ChatType.System : Type;
        public string Text => Name == "" ? Message : $"{Name}: {Message}";

        /// <summary>Whether a player wrote the line and can be answered. Lines of the auction house have a name too, but are not white.</summary>
        public bool IsSpoken => Name != "" && Color == Color.White;
    }

    static readonly Color s_eventColor = new(255, 255, 133);

    /// <summary>The ids have no gaps, because lines are added at the end and removed at the beginning.</summary>
    readonly List<MessageData> _messageDataList = [];

    /// <summary>The last lines that the player sent, the oldest first.</summary>
    readonly List<string> _messageList = [];

    /// <summary>The index in <see cref="_messageList"/> of the line that was recalled last.</summary>
    int _currentMessage;

    /// <summary>The id of the next line.</summary>
    uint _currentId;

    uint _selectedMessageId = NONE;

    /// <summary>Seconds until a line expires; with 0, lines never expire.</summary>
    int _messageDuration = 300;

    double _updateTime = Game.Clock.Now;

    /// <summary>A line with this id was added.</summary>
    public static Signal<uint> AddMessageEvent { get; } = new();

    /// <summary>The line with this id has expired.</summary>
    public static Signal<uint> RemoveMessageEvent { get; } = new();

    /// <summary>The selected line has expired.</summary>
    public static Signal RemoveSelectedMessage { get; } = new();

    /// <summary>A line for the top of the screen. Code that must not depend on the chat uses the channel directly.</summary>
    public static Signal<string, Color> OnAddEventMessage => Channels.EventMessage;

    [RunAtStart]
    static void Wake()
    {
        PacketReceiver.RegisterHandler(PacketCode.TALK, HandleTalk);
        PacketReceiver.RegisterHandler(PacketCode.MESSAGE, HandleChatMessage);
        PacketReceiver.RegisterHandler(PacketCode.MONSTER_KILL_NOTIFICATION, HandleMonsterKillNotification);
        PacketReceiver.RegisterHandler(PacketCode.CHAT_SETTINGS, static packet => Instance._messageDuration = packet.GetInt32());
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Instance.HandleLoadScene());
        UserManager.OnAddExperience.AddPermanentListener(AddExperience);
        ViewportManager.OnUnitDeath.AddPermanentListener(static unit => { if (unit.IsMe) AddDeath(); });
        Channels.WhisperNotice.AddPermanentListener(static (text, color) => Instance.AddMessage(ChatType.Whisper, "", text, color));
    }

    // Lines

    public void AddMessage(ChatType type, string name, string message, Color color, byte sendBy = SENT_TO_ME)
    {
        var id = _currentId++;
        _messageDataList.Add(new(id, type, TextBlock.Truncate(name, LONGEST_NAME), TextBlock.Truncate(message, LONGEST_LINE), color, Game.Clock.Now, sendBy));
        // An exception in the chat window must not reach the caller.
        try { AddMessageEvent.Invoke(id); }
        catch (Exception e) { Logger.LogException(e, sendPacket: true); }
    }

    /// <summary>Shows a line briefly at the top of the screen, but not in the chat.</summary>
    public static void AddEventMessage(string message, Color? color = null) => OnAddEventMessage.Invoke(message, color ?? s_eventColor);

    public MessageData? FindMessage(uint id) =>
        id < _currentId && _currentId - id <= _messageDataList.Count ? _messageDataList[^(int)(_currentId - id)] : null;

    /// <summary>Calls <paramref name="fill"/> with the ids of a channel's lines, the oldest first.</summary>
    public void FillList(ChatType type, Action<IEnumerable<uint>> fill) => fill(from line in _messageDataList where line.RealType == type select line.ID);

    /// <summary>Removes expired lines.</summary>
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

    /// <summary>Selects a line, or deselects it if it is selected.</summary>
    public void SetSelectedMessage(uint id) => _selectedMessageId = id == _selectedMessageId ? NONE : id;
    public bool IsMessageSelected(uint id) => id == _selectedMessageId;

    // Whisper partners

    /// <summary>The latest whisper partners, the latest first. The array is padded with empty names.</summary>
    public string[] GetLastWhisperMessageNames(int count) => GetLastNames(count, "");
    public string[] GetLastNamesStartingWith(string prefix) => GetLastNames(SUGGESTED_NAMES, prefix);

    string[] GetLastNames(int count, string prefix)
    {
        var partners =
            from line in Enumerable.Reverse(_messageDataList)
            where line is { Type: ChatType.Whisper, IsSpoken: true } && line.Name != UserManager.Name && MyUtil.StartsWithIgnoringAccents(line.Name, prefix)
            select line.Name;
        var emptyNames = Enumerable.Repeat("", count);
        return [.. partners.Distinct().Concat(emptyNames).Take(count)];
    }

    /// <summary>Changes the name in the lines of a renamed player, so that they can still be answered.</summary>
    public void Rename(string name, string current)
    {
        foreach (ref var line in CollectionsMarshal.AsSpan(_messageDataList))
            if (line.IsSpoken && line.Name == name) line = line with { Name = current };
    }

    // Sending

    /// <summary>Sends a line. The chat shows it when the server sends it back.</summary>
    public void SendMessage(ChatType type, string name, string message)
    {
        message = message.Trim();
        if (message == "") return;
        if (!_messageList.Contains(message)) _messageList.Add(message);
        if (_messageList.Count > HISTORY) _messageList.RemoveAt(0);
        OutPacket.Create(PacketCode.TALK).AddUInt8((byte)type).AddString(name).AddString(message).Send();
    }

    /// <summary>Returns the next newer or older sent line, and wraps around at the ends.</summary>
    public string GetMessage(bool next)
    {
        if (_messageList.Count == 0) return "";
        _currentMessage += next ? 1 : -1;
        if (_currentMessage < 0) _currentMessage = _messageList.Count - 1;
        if (_currentMessage >= _messageList.Count) _currentMessage = 0;
        return _messageList[_currentMessage];
    }

    // Packets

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
        // By design, the player's own whispers play the sound too: their lines have the partner's name.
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
        var text = T(2515, "{0} has slain {1} in {2}.", hunter.ToSafeName(), monster, place);
        Instance.AddMessage(ChatType.System, "", text, ItemColorType.GetColor(ItemColorType.LEVEL));
    }

    static void AddDeath()
    {
        if (AttackManager.LikelyKiller is { } name)
            Instance.AddMessage(ChatType.SystemSimple, "", T("{0} has slain you.", name.ToSafeName()), Theme.Threat);
    }

    static void AddExperience(long amount)
    {
        if (!UserManager.IsDisplayExperience) return;
        var text = T(1631, "You gained {0} experience.", CurrencyConverter.ConvertToString(amount));
        Instance.AddMessage(ChatType.SystemSimple, "", text, ItemColorType.GetColor(ItemColorType.EXCELLENT));
    }
}
