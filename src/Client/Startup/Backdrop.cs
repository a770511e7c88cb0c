namespace Talveria.Client.Startup;

/// <summary>The 3D scene behind a screen, with its light and camera.</summary>
public sealed class Backdrop(string name) : Component
{
    /// <summary>The character in the scene, placed at the scene's node "Figure".</summary>
    public BackdropCharacter? Figure { get; init; }

    /// <summary>Loads the 3D scene of the first screens into the asset cache, on another thread.</summary>
    public static void Prepare() => Task.Run(static () => AssetManager.LoadBuiltIn<Func<Node>>(SceneLoader.TenantDatabase.LoginScene));

    protected override void OnBuild()
    {
        var scene = AssetManager.LoadTemplate(name) ?? new Node();
        Node.Add(scene);
        if (Figure is not null) (scene.Find("Figure") ?? scene).Add(Figure);
        // Only the scene of the start screens has a node "Knight".
        if (scene.Find("Knight") is { } spot && AssetManager.LoadTemplate("Knight") is { } knight) spot.Add(knight);
    }
}
