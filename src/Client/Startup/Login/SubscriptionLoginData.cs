namespace Talveria.Client.Startup;

/// <summary>The account's subscription, which some channels require.</summary>
public sealed class SubscriptionLoginData
{
    public bool Enabled { get; private set; }
    public byte Level { get; private set; }
    public SimpleTimer RemainingTime { get; } = new();

    /// <summary>How many seconds before the end the player is reminded of it.</summary>
    public long NotifyTime { get; private set; }

    /// <summary>Raised when a server has sent the subscription's state.</summary>
    public Signal OnUpdate { get; } = new();

    [RunAtStart]
    static void Claim() => PacketReceiver.RegisterHandler(PacketCode.SUBSCRIPTION_DATA, LoginData.Subscription.Read);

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
        OnUpdate.Invoke();
    }
}
