namespace Talveria.Client.Startup;

/// <summary>The channels on which a publisher's program answers.</summary>
public sealed class SDKChannels
{
    /// <summary>Account and password.</summary>
    public Signal<string, string> Login { get; } = new();
    public Signal Logout { get; } = new();
    public Signal<bool> Payment => Channels.ExternalPayment;

    /// <summary>The player has given consent, or refused it.</summary>
    public Signal<bool> Privacy { get; } = new();

    /// <summary>The publisher's program is ready, or has failed.</summary>
    public Signal<bool> Init { get; } = new();
}

/// <summary>Where the first publisher's program finds its channels.</summary>
public sealed class TreloSDKEvents : SingletonSimple<TreloSDKEvents>
{
    public SDKChannels Events => Channels.TreloSDK;
}

/// <summary>Where the second publisher's program finds its channels.</summary>
public sealed class PalluSDKEvents : SingletonSimple<PalluSDKEvents>
{
    public SDKChannels Events => Channels.PalluSDK;
}
