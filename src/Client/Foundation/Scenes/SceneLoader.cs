namespace Talveria.Client.Foundation;

/// <summary>The scenes, in the order in which a player comes through them.</summary>
public enum SceneID { None = -1, Privacy, Update, ServerSelect, Login, CharacterSelect, CharacterCreate, Gameplay }

/// <summary>Which scene is on show, and the way to the next.</summary>
public static class SceneLoader
{
    /// <summary>Tells the servers how new this program is.</summary>
    public const uint BuildVersion = 66;

    static SceneLoader() => Game.OnRestart(() => CurrentScene = SceneID.None);

    public static SceneID CurrentScene { get; private set; } = SceneID.None;
    public static bool IsUpdate => CurrentScene == SceneID.Update;
    public static bool IsLogin => CurrentScene == SceneID.Login;
    public static bool IsCharacterSelect => CurrentScene == SceneID.CharacterSelect;
    public static bool IsCharacterCreate => CurrentScene == SceneID.CharacterCreate;
    public static bool IsGameplay => CurrentScene == SceneID.Gameplay;

    /// <summary>The edition of the game that this program is.</summary>
    public static TenantDatabase TenantDatabase { get; set; } = new();
    public static string Version => TenantDatabase.Version;
    public static string Scheme => TenantDatabase.Scheme;
    public static string Tenant => Edition.Name;

    /// <summary>Somebody wants another scene.</summary>
    public static Signal<SceneID> OnLoadSceneRequest { get; } = new();

    /// <summary>A scene begins; its number already counts as the current one.</summary>
    public static Signal<SceneID> OnLoadScene { get; } = new();

    public static void LoadScene(SceneID scene) => OnLoadSceneRequest.Invoke(scene);
    public static void LoadLogin() => LoadScene(SceneID.Login);

    /// <summary>Called by a scene as the first thing that it does.</summary>
    public static void Enter(SceneID scene)
    {
        CurrentScene = scene;
        OnLoadScene.Invoke(scene);
    }
}
