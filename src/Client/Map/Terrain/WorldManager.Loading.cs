using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>The way from one map to the next. <see cref="WorldLoader"/> walks it in the game's scene, <see cref="WorldLoading"/> shows it.</summary>
partial class WorldManager
{
    /// <summary>The element in which the loaded map shows; 0 for none.</summary>
    public static byte ElementalAttribute { get; private set; }

    /// <summary>The number by which bundles and pictures call the loaded map.</summary>
    public static int GetDisplayWorld() => World + 1;

    public static Signal<bool> OnDisplayLoading { get; } = new();
    public static Signal OnUpdateLoadingStep { get; } = new();
    public static Signal<float> OnUpdateDownload { get; } = new();
    public static Signal<string> OnUpdateLoadingText { get; } = new();

    /// <summary>Everything that belongs to the map must go; true when another map follows.</summary>
    public static Signal<bool> OnClearWorld { get; } = new();
    public static Signal OnBeginLoadWorld { get; } = new();

    /// <summary>The map of this number is gone.</summary>
    public static Signal<ushort> OnUnloadMap { get; } = new();
    public static Signal<Color> OnSetBackgroundColor { get; } = new();

    /// <summary>Another map has been loaded.</summary>
    public static Signal<ushort> OnLoadNewMapFinished { get; } = new();

    /// <summary>A load has ended, on the same map or on another one.</summary>
    public static Signal<ushort> OnLoadMapFinished { get; } = new();

    /// <summary>The first load after a login or a reconnect has ended.</summary>
    public static Signal OnSceneSafeLoad { get; } = new();
    public static Signal<string> OnMapName { get; } = new();

    /// <summary>Goes to the map on which the own character is.</summary>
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

    /// <summary>The map stands: the own character comes onto it, and the server hears of it.</summary>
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
