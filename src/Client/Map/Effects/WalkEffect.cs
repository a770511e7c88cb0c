using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>The marker where the player clicked to walk.</summary>
public static class WalkEffect
{
    /// <summary>The result of <see cref="GetDistance"/> before the first click. It is short, so that a held button soon repeats the click.</summary>
    const float NEAR = 0.7f;

    static Vector3? s_position;

    static WalkEffect() => Game.OnRestart(() => s_position = null);

    public static void CreateMoveTarget(Vector3 point)
    {
        s_position = point;
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.EFFECT, "MoveTargetEffect", new AsyncData { Position = WorldManager.GetHeight(point) });
    }

    /// <summary>The distance of a position from the last marker.</summary>
    public static float GetDistance(Vector3 position) => s_position is { } marker ? WorldData.Distance2(position, marker) : NEAR;
}
