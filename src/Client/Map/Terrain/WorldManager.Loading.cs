using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Changes of the map. <see cref="WorldLoader"/> loads the map, and <see cref="WorldLoading"/> shows the progress.</summary>
partial class WorldManager
{
    /// <summary>The element in whose colours the loaded map is shown; 0 for none.</summary>
    public static byte ElementalAttribute { get; private set; }

    /// <summary>The number of the loaded map in the names of bundles and images.</summary>
    public static int GetDisplayWorld() => World + 1;

    public static Signal<bool> OnDisplayLoading { get; } = new();
    public static Signal OnUpdateLoadingStep { get; } = new();
    public static Signal<float> OnUpdateDownload { get; } = new();
    public static Signal<string> OnUpdateLoadingText { get; } = new();

    /// <summary>Raised when everything on the map must be removed, with true if another map follows.</summary>
    public static Signal<bool> OnClearWorld { get; } = new();
    public static Signal OnBeginLoadWorld { get; } = new();

    /// <summary>Raised with the number of a map that has been unloaded.</summary>
    public static Signal<ushort> OnUnloadMap { get; } = new();
    public static Signal<Color> OnSetBackgroundColor { get; } = new();

    /// <summary>Raised when another map has been loaded.</summary>
    public static Signal<ushort> OnLoadNewMapFinished { get; } = new();

    /// <summary>Raised after every load, even if the map is still the same.</summary>
    public static Signal<ushort> OnLoadMapFinished { get; } = new();

    /// <summary>Raised after the first load following a login or reconnect.</summary>
    public static Signal OnSceneSafeLoad { get; } = new();
    public static Signal<string> OnMapName { get; } = new();

    /// <summary>Loads the map of the player's character.</summary>
    public static void StartLoading()
    {
        (UserManager.World, ElementalAttribute) = WorldData.GetRealMapID(UserManager.World);
        if (World != UserManager.World) OnDisplayLoading.Invoke(true);
        OnBeginLoadWorld.Invoke();
    }

    public static void ClearWorld(bool isMapChange)
    {
        if (World != NONE)
        {
            PoolManager.ClearPool(AssetBundleID.CURRENT_WORLD);
            PoolManager.ClearPool(AssetBundleID.CURRENT_CLASSIC_WORLD);
        }
        GateManager.CleanGates();
        OnClearWorld.Invoke(isMapChange);
    }

    /// <summary>Puts the player's character on the loaded map. After a login or reconnect, the server is notified.</summary>
    internal static void LoadWorldFinish()
    {
        if (!SceneLoader.IsGameplay) return;
        ViewportManager.CreateMe();
        if (UserManager.IsLoadingWorld)
        {
            UserManager.IsLoadingWorld = false;
            OutPacket.SendSimple(PacketCode.LOADED_WORLD_SCENE);
            OnSceneSafeLoad.Invoke();
        }
        ViewportManager.UpdateUnitOnWorldChange();
    }

    static void HandleMapName(InPacket packet) => OnMapName.Invoke(packet.GetString());

    static void HandleLoadScene(SceneID scene)
    {
        if (scene == SceneID.Gameplay)
        {
            World = NONE;
            StartLoading();
            return;
        }
        ClearWorld(false);
        UnloadBundles();
        World = NONE;
        IsLoading = false;
    }

    internal static void UnloadBundles()
    {
        if (World == NONE) return;
        AssetManager.UnloadAssetBundle(AssetBundleID.CURRENT_WORLD);
        AssetManager.UnloadAssetBundle(AssetBundleID.CURRENT_CLASSIC_WORLD);
    }
}
