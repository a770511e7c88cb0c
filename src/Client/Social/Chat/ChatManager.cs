using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The kinds of chat lines. SystemSimple stands with System in the chat and nowhere else.</summary>
public enum ChatType : byte { Normal, Global, Whisper, Party, Guild, System, SystemSimple }

/// <summary>Keeps what was said, and what the player said last.</summary>
public sealed class ChatManager : SingletonScriptable<ChatManager>
{
    const int HISTORY = 10;

    /// <param name="SendBy">The direction as the server tells it; 1 for lines of our own making.</param>
    public sealed record MessageData(uint ID, ChatType Type, string Name, string Message, Color Color, byte SendBy)
    {
        public ChatType RealType => Type == ChatType.SystemSimple ? ChatType.System : Type;
        public string Text => Name == "" ? Message : $"{Name}: {Message}";
    }

    const uint KEPT = 100;
    const int LONGEST_NAME = 100, LONGEST_LINE = 2000;

    readonly SortedDictionary<uint, MessageData> _messageDataList = [];
    readonly List<string> _messageList = [];
    uint _currentId;
    int _currentMessage;

    /// <summary>A line came; told by its id.</summary>
    public static Signal<uint> AddMessageEvent { get; } = new();

    public ChatManager() => Listen(UserManager.OnAddExperience, amount =>
    {
        if (UserManager.IsDisplayExperience)
            AddMessage(ChatType.SystemSimple, "", T(1631, "You gained {0} experience.", CurrencyConverter.ConvertToString(amount)),
                ItemColorType.GetColor(ItemColorType.EXCELLENT));
    });

    [Wakes]
    static void Claim()
    {
        PacketReceiver.Claim(PacketCode.TALK, HandleTalk);
        PacketReceiver.Claim(PacketCode.MESSAGE, HandleChatMessage);
    }

    public void AddMessage(ChatType type, string name, string message, Color color, byte sendBy = 1)
    {
        var line = new MessageData(_currentId++, type, TextBlock.Cut(name, LONGEST_NAME), TextBlock.Cut(message, LONGEST_LINE), color, sendBy);
        _messageDataList[line.ID] = line;
        _messageDataList.Remove(line.ID - KEPT);
        AddMessageEvent.Invoke(line.ID);
    }

    public MessageData? FindMessage(uint id) => _messageDataList.GetValueOrDefault(id);

    /// <summary>Sends a line. It shows when the server echoes it.</summary>
    public void SendMessage(ChatType type, string name, string message)
    {
        message = message.Trim();
        if (message == "") return;
        if (!_messageList.Contains(message)) _messageList.Add(message);
        if (_messageList.Count > HISTORY) _messageList.RemoveAt(0);
        OutPacket.Create(PacketCode.TALK).AddUInt8((byte)type).AddString(name).AddString(message).Send();
    }

    /// <summary>Goes through what the player sent before.</summary>
    public string GetMessage(bool next)
    {
        if (_messageList.Count == 0) return "";
        _currentMessage += next ? 1 : -1;
        if (_currentMessage < 0) _currentMessage = _messageList.Count - 1;
        if (_currentMessage >= _messageList.Count) _currentMessage = 0;
        return _messageList[_currentMessage];
    }

    static void HandleTalk(InPacket packet)
    {
        var (type, index, name, text, sendBy) = ((ChatType)packet.GetUInt8(), packet.GetUInt32(), packet.GetString(), packet.GetString(), packet.GetUInt8());
        if (index != uint.MaxValue && ViewportManager.FindUnit(index) is { } unit)
        {
            name = unit.Name;
            if (ViewportManager.IsDialogDisplay) unit.SetCurrentDialog(text, 0);
        }
        if (type == ChatType.Whisper && name != UserManager.Name) AudioManager.PlayClip("iWhisper");
        Instance.AddMessage(type, name, text, Color.White, sendBy);
    }

    static void HandleChatMessage(InPacket packet)
    {
        var (type, color) = ((ChatType)packet.GetUInt8(), MyUtil.ToColor(packet.GetUInt32()));
        Instance.AddMessage(type, "", packet.GetString(), color);
    }
}
