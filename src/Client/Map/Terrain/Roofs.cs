using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A roof that is hidden while the player's character is under any roof of the map.</summary>
public sealed class AI_Roof : Component
{
    const float SPEED = 4;

    Model? _model;
    bool _isShown = true;

    protected override void OnCreate() => _model = Node.GetBelow<Model>();

    protected override void OnEnable()
    {
        Node.GetAbove<MapRoofManager>()?.Add(this);
        // No fade when the character arrives under a roof.
        if (_model is not null)
        {
            _model.Enabled = _isShown;
            _model.Opacity = _isShown ? 1 : 0;
        }
    }

    public void SetEnabled(bool value) => _isShown = value;

    /// <summary>Whether a position is under the roof.</summary>
    public bool Covers(Vector2 position)
    {
        if (_model?.Asset is not { } asset || !Matrix4x4.Invert(Node.World, out var inverse)) return false;
        var at = Vector3.Transform(new(position.X, Node.Position.Y, position.Y), inverse);
        return at.X >= asset.Min.X && at.X <= asset.Max.X && at.Z >= asset.Min.Z && at.Z <= asset.Max.Z;
    }

    protected override void OnUpdate()
    {
        if (_model is not { } model || model.Opacity == (_isShown ? 1 : 0)) return;
        var step = SPEED * (float)Game.Clock.Delta;
        model.Opacity = Math.Clamp(model.Opacity + (_isShown ? step : -step), 0, 1);
        model.Enabled = model.Opacity > 0;
    }
}

/// <summary>Hides the roofs of its map while the player's character is under one of them.</summary>
public sealed class MapRoofManager : Component
{
    enum RoofState { None, Show, Hide }

    readonly List<AI_Roof> _roofs = [];
    RoofState _currentState;

    protected override void OnCreate() => Listen(WorldManager.OnUpdateCoordinate, HandlePosition);
    protected override void OnStart() => Channels.InsideRoof.Invoke(_currentState == RoofState.Hide);

    internal void Add(AI_Roof roof)
    {
        if (!_roofs.Contains(roof)) _roofs.Add(roof);
        roof.SetEnabled(_currentState != RoofState.Hide);
    }

    void HandlePosition(Vector2 position)
    {
        var isInside = false;
        foreach (var roof in _roofs) isInside |= !roof.IsDestroyed && roof.Covers(position);
        var state = isInside ? RoofState.Hide : RoofState.Show;
        if (state == _currentState) return;
        _currentState = state;
        foreach (var roof in _roofs) roof.SetEnabled(!isInside);
        Channels.InsideRoof.Invoke(isInside);
    }
}
