namespace Talveria.Client.Startup;

/// <summary>Lets the store update the program when the connect server allows it. However that ends, the list of bundles is asked for once.</summary>
public sealed class GoogleInAppUpdate : GameComponent
{
    /// <summary>Seconds until the store is asked, by a rule of the game.</summary>
    const double DELAY = 1;

    protected override void OnCreate() => OnCSS(PacketCodeCSS.IN_APP_UPDATE, _ => Begin());

    void Begin()
    {
        // The store of such packages updates the program by itself.
        if (AppStore.Open is not { } open || SceneLoader.TenantDatabase.Package.Contains(".huawei", StringComparison.Ordinal)) GoOn();
        else if (Try(open) is { } store) Run(Check(store));
        else GoOn();
    }

    static IEnumerator<Wait> Check(IAppStore store)
    {
        yield return Wait.RealSeconds(DELAY);
        var answer = Try(store.HasUpdate);
        yield return Wait.Until(() => answer is null or { IsCompleted: true });
        if (answer is { IsCompletedSuccessfully: true, Result: true } && Try(store.UpdateNow) is { } update)
            yield return Wait.Until(() => update.IsCompleted);
        GoOn();
    }

    static TResult? Try<TResult>(Func<TResult> call) where TResult : class
    {
        try { return call(); }
        catch (Exception e)
        {
            Logger.LogException(e, true);
            return null;
        }
    }

    static void GoOn() => OutPacket.SendSimpleCSS(PacketCodeCSS.UPDATE_BUNDLES);
}
