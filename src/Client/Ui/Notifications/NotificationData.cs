namespace Talveria.Client.Ui;

/// <summary>One notification of the player's account.</summary>
public sealed class NotificationData(InPacket packet)
{
    readonly double _createTime = Game.Clock.Now;

    public uint ID { get; } = packet.GetUInt32();
    public Caption Title { get; } = Text(packet);
    public Caption Content { get; } = Text(packet);

    /// <summary>The age of the notification in seconds when it arrived.</summary>
    public uint ElapsedTime { get; } = packet.GetUInt32();
    public bool IsRead { get; set; } = packet.GetBool();

    /// <summary>The id of the mail that the notification is about; 0 for none.</summary>
    public uint MailId { get; } = packet.GetUInt32();

    /// <summary>The colour of the notification's frame, if it has one of its own.</summary>
    public Color? Color { get; } = Engine.Color.TryParse(packet.GetString(), out var color) ? color : null;

    /// <summary>The current age of the notification in seconds.</summary>
    public uint GetTime() => ElapsedTime + (uint)(Game.Clock.Now - _createTime);

    public string GetAge() => GetTime() >= MINUTE ? T("{0} ago", MyUtil.SecToStringSimple(GetTime())) : T(1446, "Just now");

    /// <summary>Reads a literal text and a text id. An id above 0 replaces the literal text.</summary>
    static Caption Text(InPacket packet)
    {
        var text = packet.GetString();
        return packet.GetInt32() is > 0 and var id ? TextById(id) : text;
    }
}
