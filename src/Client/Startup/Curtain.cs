namespace Talveria.Client.Startup;

/// <summary>Changes the scenes: it closes over the old one and opens on the new one. The newest request wins.</summary>
public sealed class Curtain(Func<SceneID, Node> create) : Composite
{
    /// <summary>Seconds in which the veil closes, or opens.</summary>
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
        // While another scene is still to come, a request for the one on show counts: it takes the other back.
        if (scene == (_wanted ?? SceneLoader.CurrentScene)) return;
        _wanted = scene;
        if (_change is not { IsRunning: true }) _change = Run(Change());
    }

    IEnumerator<Wait> Change()
    {
        // The first scenes look alike where they meet, so nothing comes between them.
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
        // A new scene may ask for the next one at once.
        while (_wanted is { } scene)
        {
            _wanted = null;
            Game.ChangeScene(() => create(scene));
            yield return Wait.Frame;
        }
        // The change ends before the veil is open: a request for the next scene may close it again at once.
        if (isCovered) _veil.Close(FADE, y: 0);
    }
}
