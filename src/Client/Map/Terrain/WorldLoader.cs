/*
 * Replaces the loaded map when WorldManager raises OnBeginLoadWorld. The handler stops a load that
 * is still running and starts Load, which runs ChangeMap unless the wanted map is already in
 * place. ChangeMap clears the old map, fetches the bundle and adds its scene below this node;
 * Finish then brings in the character and closes the loading screen. World and IsLoading, shared
 * with WorldManager, tell the next load whether the last one was completed.
 */
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Loads maps into the game scene, in steps that keep the loading screen responsive.</summary>
public sealed class WorldLoader : Component
{
    const string SCENE = "Scene";

    /// <summary>
    /// Load waits for ChangeMap, which waits for a download, so a new request has to stop all
    /// three.
    /// </summary>
    Routine? _loading, _change, _download;
    Node? _map;

    protected override void OnCreate() => Listen(WorldManager.OnBeginLoadWorld, () =>
    {
        _loading?.Stop();
        _change?.Stop();
        _download?.Stop();
        _loading = Run(Load());
    });

    IEnumerator<Wait> Load()
    {
        ShowText(T(1807, "On your way"));
        yield return Wait.Frame;
        // If the last change was interrupted, World may already be set although the map is missing.
        if (WorldManager.World == UserManager.World && !WorldManager.IsLoading) WorldManager.OnUpdateLoadingStep.Invoke();
        else
        {
            _change = Run(ChangeMap());
            yield return Wait.End(_change);
        }
        // The loading screen must close even if the map is missing.
        Finish();
    }

    IEnumerator<Wait> ChangeMap()
    {
        // Stays true until Finish, so if this routine is stopped halfway, the next Load repeats
        // the whole change.
        WorldManager.IsLoading = true;
        ShowText(T(1806, "Leaving this place"));
        WorldManager.ClearWorld(true);
        _map?.Destroy();
        _map = null;
        WorldManager.OnUnloadMap.Invoke(WorldManager.World);
        // World still holds the old number here, so this must come before the assignment below.
        // When the same map is loaded again, its bundles are kept.
        if (WorldManager.World != UserManager.World) WorldManager.UnloadBundles();
        PoolManager.ClearAllPools();
        yield return Wait.Frame;

        WorldManager.OnUpdateLoadingStep.Invoke();
        ShowText(T(1808, "Fetching the map"));
        WorldManager.World = UserManager.World;
        var bundle = AssetBundleID.CURRENT_WORLD;
        if (GameDefines.IsClassicMaps)
        {
            yield return Wait.End(Download(AssetBundleID.CURRENT_CLASSIC_WORLD));
            // If there is no classic bundle, the normal one stays selected and the loop downloads
            // it.
            if (AssetManager.GetAssetBundle(AssetBundleID.CURRENT_CLASSIC_WORLD) is not null) bundle = AssetBundleID.CURRENT_CLASSIC_WORLD;
        }

        Func<Node>? scene = null;
        for (var timesDamaged = 0; ; timesDamaged++)
        {
            // The classic bundle was downloaded above, so it is only downloaded again if it was damaged.
            if (bundle == AssetBundleID.CURRENT_WORLD || timesDamaged > 0) yield return Wait.End(Download(bundle, isNeeded: true));
            var record = AssetBundleManager.GetAssetBundleData(bundle);
            // Without the bundle, there is nothing to load.
            var isDone = AssetManager.GetAssetBundle(bundle) is null;
            // If the bundle is absent, isDone is already true, so the wait below ends at once with
            // scene still null.
            if (!isDone) AssetLoader.Load<Func<Node>>(bundle, SCENE, template =>
            {
                scene = template;
                isDone = true;
            });
            yield return Wait.Until(() => isDone);
            // A bundle that no server has announced cannot be downloaded again.
            if (scene is not null || record is null) break;
            yield return AssetBundleDownloader.DeleteDamaged(record, timesDamaged);
        }
        WorldManager.OnUpdateLoadingStep.Invoke();
        if (scene is not null) _map = Node.Add(scene());
        else
        {
            Log.Write($"The map of bundle {bundle} is missing. The world stays empty.");
            PopUp.ShowError(T("The server has sent no map of this place, so you cannot walk here. Travel elsewhere, or start the game again."));
        }

        // The new scene's MapEditor registers itself with WorldManager when it is created; without
        // one, the background is black.
        WorldManager.OnSetBackgroundColor.Invoke(WorldManager.GetMapScene()?.BackgroundColor ?? Color.Black);
        ShowText(T(1810, "Looking around"));
        WorldManager.OnLoadNewMapFinished.Invoke(WorldManager.World);
        yield return Wait.Frame;
    }

    Routine Download(string bundle, bool isNeeded = false) =>
        _download = Run(AssetBundleDownloader.LoadAssetBundle(bundle, WorldManager.OnUpdateDownload.Invoke, isNeeded));

    /// <summary>
    /// IsLoading is cleared first and the loading screen closed last, after gates, safe status and
    /// character are set up.
    /// </summary>
    static void Finish()
    {
        WorldManager.IsLoading = false;
        ShowText(T(1809, "Nearly there"));
        GateManager.GenerateGates();
        WorldManager.UpdateSafeStatus(WorldManager.IsSafeZone(UserManager.X, UserManager.Y));
        WorldManager.LoadWorldFinish();
        WorldManager.OnLoadMapFinished.Invoke(WorldManager.World);
        WorldManager.OnDisplayLoading.Invoke(false);
    }

    static void ShowText(Caption text) => WorldManager.OnUpdateLoadingText.Invoke(text);
}
