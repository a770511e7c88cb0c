namespace Talveria.Client.Startup;

/// <summary>Changes scenes, with a fade to black between them. The newest request wins.</summary>
public sealed class SceneTransition(Func<SceneID, Node> create) : Composite
{
    /// <summary>Duration of the fade-out, and of the fade-in, in seconds.</summary>
    const double FADE = 0.125;

    Canvas _veil = null!;
    SceneID? _wanted;
    Routine? _change;

    protected override Element Layout() => _veil = new Canvas
    {
        Order = 1000,
        Visible = false,
        Children = [new Plate { Fill = Theme.Void, Corner = 0, Place = Place.Fill() }],
    };

    protected override void OnCreate() => Listen(SceneLoader.OnLoadSceneRequest, Load);

    void Load(SceneID scene)
    {
        var newest = _wanted ?? SceneLoader.CurrentScene;
        if (scene == newest) return;
        _wanted = scene;
        if (_change is not { IsRunning: true }) _change = Run(Change());
    }

    IEnumerator<Wait> Change()
    {
        // The scenes up to the login look alike, so they change without a fade.
        var isCovered = _wanted > SceneID.Login || SceneLoader.CurrentScene > SceneID.Login;
        if (isCovered)
        {
            if (!_veil.Visible)
            {
                _veil.Visible = true;
                _veil.Alpha = 0;
            }
            yield return Wait.End(_veil.FadeTo(1, FADE));
        }
        // A new scene may request the next one immediately.
        while (_wanted is { } scene)
        {
            _wanted = null;
            Game.ChangeScene(() => create(scene));
            yield return Wait.Frame;
        }
        // The routine does not wait for the fade-in, so that a new request can start the next fade-out immediately.
        if (isCovered) _veil.Close(FADE, y: 0);
    }
}
