namespace Talveria.Client.Startup;

/// <summary>The place behind a screen, with its light and camera.</summary>
public sealed class Backdrop(string name) : Component
{
    /// <summary>The figure of a character, which stands where the place has a node "Figure".</summary>
    public StageFigure? Figure { get; init; }

    /// <summary>Begins to read the place behind the first screens, on another thread. The assets keep it until a scene needs it.</summary>
    public static void Prepare() => Task.Run(static () => AssetManager.LoadBuiltIn<Func<Node>>(SceneLoader.TenantDatabase.LoginScene));

    protected override void OnBuild()
    {
        var place = AssetManager.LoadTemplate(name) ?? new Node();
        Node.Add(place);
        if (Figure is not null) (place.Find("Figure") ?? place).Add(Figure);
        // On the start screen a knight looks at the evening.
        if (place.Find("Knight") is { } spot && AssetManager.LoadTemplate("Knight") is { } knight) spot.Add(knight);
    }
}
