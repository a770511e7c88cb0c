namespace Talveria.Client.Startup;

/// <summary>The account's subscription, which opens some channels.</summary>
public sealed class SubscriptionLoginData
{
    public bool Enabled { get; private set; }
    public byte Level { get; private set; }
    public SimpleTimer RemainingTime { get; } = new();

    /// <summary>The player is reminded of the end when so many seconds are left.</summary>
    public long NotifyTime { get; private set; }

    /// <summary>A server has told how the subscription stands.</summary>
    public Signal OnTold { get; } = new();

    [Wakes]
    static void Claim() => PacketReceiver.Claim(PacketCode.SUBSCRIPTION_DATA, LoginData.Subscription.Read);

    public void Init()
    {
        Enabled = false;
        Level = 0;
        RemainingTime.SetTime(0);
        NotifyTime = 0;
    }

    public bool IsActive() => Enabled && GetRemainingTime() > 0;
    public long GetRemainingTime() => RemainingTime.GetRemainingTime();

    public void Read(InPacket packet)
    {
        Enabled = packet.GetBool();
        if (Enabled)
        {
            Level = packet.GetUInt8();
            RemainingTime.SetTime(packet.GetInt64());
            NotifyTime = packet.GetInt64();
        }
        OnTold.Invoke();
    }
}
