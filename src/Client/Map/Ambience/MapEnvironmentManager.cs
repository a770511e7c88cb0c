/*
 * Builds the weather nodes from Prefabs under one parent node, then only moves or hides that
 * parent as position, roof and setting events arrive.
 */
using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>The weather effects of a map. They move with the player's character and are hidden under roofs.</summary>
public sealed class MapEnvironmentManager : Component
{
    readonly Node _effects = new("Weather");
    bool _isEnabled = true, _isInsideRoof;

    public Func<Node>[] Prefabs { get; set; } = [];

    protected override void OnBuild()
    {
        foreach (var prefab in Prefabs) _effects.Add(prefab());
        Node.Add(_effects);
    }

    protected override void OnCreate()
    {
        // The second map coordinate becomes Z, and the height stays 0.
        Listen(WorldManager.OnUpdateCoordinate, position => _effects.Position = new Vector3(position.X, 0, position.Y));
        Listen(Channels.InsideRoof, isInside =>
        {
            _isInsideRoof = isInside;
            Show();
        });
        this.Follow(SettingId.MapEnvironmentDisplay, true, value =>
        {
            _isEnabled = value;
            Show();
        });
    }

    /// <summary>
    /// Combines both flags on every change, so leaving a roof does not bring back weather that the
    /// setting turned off.
    /// </summary>
    void Show() => _effects.Active = _isEnabled && !_isInsideRoof;
}
