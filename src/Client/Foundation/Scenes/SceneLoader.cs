namespace Talveria.Client.Foundation;

/// <summary>The scenes, in the order in which a player goes through them.</summary>
public enum SceneID { None = -1, Privacy, Update, ServerSelect, Login, CharacterSelect, CharacterCreate, Gameplay }

/// <summary>The current scene, and requests for the next one.</summary>
public static class SceneLoader
{
    /// <summary>The version number that is sent to the servers.</summary>
    public const uint BuildVersion = 66;

    static SceneLoader() => Game.OnRestart(() => CurrentScene = SceneID.None);

    public static SceneID CurrentScene { get; private set; } = SceneID.None;
    public static bool IsUpdate => CurrentScene == SceneID.Update;
    public static bool IsLogin => CurrentScene == SceneID.Login;
    public static bool IsCharacterSelect => CurrentScene == SceneID.CharacterSelect;
    public static bool IsCharacterCreate => CurrentScene == SceneID.CharacterCreate;
    public static bool IsGameplay => CurrentScene == SceneID.Gameplay;

    /// <summary>The configuration of this edition of the game.</summary>
    public static TenantDatabase TenantDatabase { get; set; } = new();
    public static string Version => TenantDatabase.Version;
    public static string Scheme => TenantDatabase.Scheme;
    public static string Tenant => Edition.Name;

    /// <summary>Raised to request another scene.</summary>
    public static Signal<SceneID> OnLoadSceneRequest { get; } = new();

    /// <summary>Raised when a scene starts. It already is the <see cref="CurrentScene"/>.</summary>
    public static Signal<SceneID> OnLoadScene { get; } = new();

    public static void LoadScene(SceneID scene) => OnLoadSceneRequest.Invoke(scene);
    public static void LoadLogin() => LoadScene(SceneID.Login);

    /// <summary>Called by each scene when it starts.</summary>
    public static void SetCurrentScene(SceneID scene)
    {
        CurrentScene = scene;
        OnLoadScene.Invoke(scene);
    }
}
