using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Gives access to the camera that shows the world.</summary>
public static class CameraManager
{
    static Camera? s_camera;

    static CameraManager() => Game.OnRestart(() => s_camera = null);

    public static Camera? Camera { get => s_camera.NullIfDestroyed(); set => s_camera = value; }
    public static Node? CameraTransform => Camera?.Node;
    public static Vector3 CameraForward => Camera?.Node.Forward ?? default;

    public static void RemoveCamera(Camera camera)
    {
        if (s_camera == camera) s_camera = null;
    }
}

/// <summary>Registers the camera on the same node as the world's camera.</summary>
public sealed class MainCamera : Component
{
    Camera _camera = null!;

    protected override void OnCreate()
    {
        CameraManager.Camera = _camera = Node.Get<Camera>()!;
        Listen(WorldManager.OnSetBackgroundColor, color => _camera.Background = color);
    }

    protected override void OnDestroy() => CameraManager.RemoveCamera(_camera);
}
