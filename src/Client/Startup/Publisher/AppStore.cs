namespace Talveria.Client.Startup;

/// <summary>What the store that installed the game does for it. A failure ends the task with an exception.</summary>
public interface IAppStore
{
    Task<bool> HasUpdate();

    /// <summary>Takes over the screen until the update is installed or refused.</summary>
    Task UpdateNow();

    /// <summary>Gives the ticket for <see cref="LaunchReview"/>.</summary>
    Task<object> RequestReview();
    Task LaunchReview(object ticket);
}

/// <summary>The way to the store.</summary>
public static class AppStore
{
    static AppStore() => Game.OnRestart(static () => Open = null);

    /// <summary>Gives the store, anew for each request. It is null on a desktop, which has none.</summary>
    public static Func<IAppStore>? Open { get; set; }
}
