namespace Talveria.Client.Startup;

/// <summary>Services of the app store that installed the game. On failure, their tasks end with an exception.</summary>
public interface IAppStore
{
    Task<bool> HasUpdate();

    /// <summary>Takes over the screen until the update is installed or refused.</summary>
    Task UpdateNow();

    /// <summary>Returns the ticket for <see cref="LaunchReview"/>.</summary>
    Task<object> RequestReview();
    Task LaunchReview(object ticket);
}

/// <summary>Access to the app store.</summary>
public static class AppStore
{
    static AppStore() => Game.OnRestart(static () => Open = null);

    /// <summary>Connects to the store for one request. Null on desktops, which have no store.</summary>
    public static Func<IAppStore>? Open { get; set; }
}
