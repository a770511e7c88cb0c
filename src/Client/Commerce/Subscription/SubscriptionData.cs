using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>How an offer compares with the account's subscription.</summary>
public enum SubscriptionState { Acquire, Upgrade, Current, Below, Renew }

/// <summary>An offer of a subscription, or of a token for one.</summary>
/// <param name="level">Counted from 0; the account's own level is counted from 1.</param>
public sealed class SubscriptionData(byte level, InPacket packet)
{
    public byte Level => level;
    public uint Id { get; } = packet.GetUInt32();
    public bool CanPurchase { get; } = packet.GetBool();
    public bool CanRenew { get; } = packet.GetBool();

    /// <summary>The usual price.</summary>
    public string PriceA { get; } = packet.GetString();

    /// <summary>Replaces <see cref="PriceA"/> for tokens, for all offers of a list with tokens, and if the account can neither buy nor renew.</summary>
    public string PriceB { get; } = packet.GetString();

    public long Duration { get; } = packet.GetInt64();
    public IReadOnlyList<string> Benefits { get; } = packet.List(packet.GetUInt8(), static line => line.GetString());

    public SubscriptionState State
    {
        get
        {
            if (CanRenew) return SubscriptionState.Renew;
            if (!LoginData.Subscription.IsActive()) return SubscriptionState.Acquire;
            var ownLevel = LoginData.Subscription.Level - 1;
            if (level > ownLevel) return SubscriptionState.Upgrade;
            return level == ownLevel ? SubscriptionState.Current : SubscriptionState.Below;
        }
    }
}

/// <summary>The name and images of a subscription level.</summary>
public sealed record SubscriptionRank(Caption Name, Mood Mood, ItemArt Art)
{
    /// <summary>Indexed by <see cref="SubscriptionData.Level"/>. Offers of higher levels are not shown.</summary>
    public static readonly SubscriptionRank[] All =
    [
        new(T("Deckhand"), Mood.Noon, ItemArt.Anchor),
        new(T("Mate"), Mood.Dusk, ItemArt.Lantern),
        new(T("Captain"), Mood.Gold, ItemArt.Crown),
        new(T("Commodore"), Mood.Frost, ItemArt.Banner),
        new(T("Admiral"), Mood.Storm, ItemArt.Trident),
    ];

    /// <param name="isToken">Whether to draw a token in front of the level's icon.</param>
    public void ApplyTo(Poster poster, bool isToken)
    {
        poster.Scenery = new($"{Art}", Mood, Skyline.None);
        poster.Icons[0].Sprite = isToken ? ItemArt.Token.Sprite : Art.Sprite;
        poster.Icons[1].Sprite = isToken ? Art.Sprite : null;
    }
}
