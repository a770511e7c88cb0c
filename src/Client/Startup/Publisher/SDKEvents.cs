namespace Talveria.Client.Startup;

/// <summary>The events of a publisher's SDK.</summary>
public sealed class SDKChannels
{
    /// <summary>Raised with the account and password.</summary>
    public Signal<string, string> Login { get; } = new();
    public Signal Logout { get; } = new();
    public Signal<bool> Payment => Channels.ExternalPayment;

    /// <summary>Raised with whether the player has given consent.</summary>
    public Signal<bool> Privacy { get; } = new();

    /// <summary>Raised with whether the SDK has started successfully.</summary>
    public Signal<bool> Init { get; } = new();
}

/// <summary>Lets the first publisher's SDK raise its events.</summary>
public sealed class TreloSDKEvents : SingletonSimple<TreloSDKEvents>
{
    public SDKChannels Events => Channels.TreloSDK;
}

/// <summary>Lets the second publisher's SDK raise its events.</summary>
public sealed class PalluSDKEvents : SingletonSimple<PalluSDKEvents>
{
    public SDKChannels Events => Channels.PalluSDK;
}
