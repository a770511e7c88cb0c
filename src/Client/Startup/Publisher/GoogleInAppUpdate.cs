namespace Talveria.Client.Startup;

/// <summary>
/// Lets the app store update the program when the connect server asks for it. Then requests the list of bundles, even if the
/// update failed.
/// </summary>
public sealed class GoogleInAppUpdate : GameComponent
{
    /// <summary>Seconds between the server's request and the store's check.</summary>
    const double DELAY = 1;

    protected override void OnCreate() => OnCSS(PacketCodeCSS.IN_APP_UPDATE, _ => Begin());

    void Begin()
    {
        // The app store of these packages updates the program by itself.
        if (AppStore.Open is not { } open || SceneLoader.TenantDatabase.Package.Contains(".huawei", StringComparison.Ordinal)) RequestBundles();
        else if (Try(open) is { } store) Run(Check(store));
        else RequestBundles();
    }

    static IEnumerator<Wait> Check(IAppStore store)
    {
        yield return Wait.RealSeconds(DELAY);
        var answer = Try(store.HasUpdate);
        yield return Wait.Until(() => answer is null or { IsCompleted: true });
        if (answer is { IsCompletedSuccessfully: true, Result: true } && Try(store.UpdateNow) is { } update)
            yield return Wait.Until(() => update.IsCompleted);
        RequestBundles();
    }

    /// <summary>Returns null if the store fails.</summary>
    static TResult? Try<TResult>(Func<TResult> call) where TResult : class
    {
        try { return call(); }
        catch (Exception e)
        {
            Logger.LogException(e, true);
            return null;
        }
    }

    static void RequestBundles() => OutPacket.SendSimpleCSS(PacketCodeCSS.UPDATE_BUNDLES);
}
