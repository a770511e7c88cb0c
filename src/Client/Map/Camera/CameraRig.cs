using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Creates the world's camera on a rig. It looks down at the player's character, always from the same direction.</summary>
public static class CameraRig
{
    /// <summary>Fields of view in degrees.</summary>
    const float NEAREST = 26, USUAL = 38, WIDEST = 46;

    public static Node Create()
    {
        var camera = new Camera { Near = 0.5f, Far = GameDefines.CAMERA_FAR };
        var rig = new Node("CameraRig", new CameraFollow(camera));
        rig.Add(new Node("Camera", camera, new MainCamera(), new CameraShake(), new CameraBeat(camera, USUAL),
            new CameraZoom(camera) { MinFOV = NEAREST, AppliedZoom = USUAL, MaxFOV = WIDEST }));
        return rig;
    }
}

/// <summary>Moves the rig with the player's character.</summary>
public sealed class CameraFollow(Camera camera) : Component
{
    static readonly Vector3 s_offset = new(10, 14, -10), s_chest = new(0, 1.1f, 0);

    Node? _follow;

    protected override void OnCreate()
    {
        Listen(Channels.CreateMe, me => _follow = me.Node);
        Node.LocalRotation = Quaternion.CreateFromYawPitchRoll(-MathF.PI / 4, MathF.PI / 4, 0);
    }

    protected override void OnLateUpdate()
    {
        if (_follow.NullIfDestroyed() is not { } target) return;
        Node.LocalPosition = target.Position + s_offset;
        // Scenery in front of these two points is drawn half transparent.
        camera.Reveal = target.Position + s_chest;
        camera.Glimpse = ViewportManager.FindUnit(ViewportManager.Target)?.Position + s_chest;
    }
}

/// <summary>Zooms with the mouse wheel, by changing the field of view.</summary>
public sealed class CameraZoom(Camera camera) : Component
{
    /// <summary>Degrees per notch of the wheel.</summary>
    const float NOTCH = 6;

    /// <summary>How quickly the view follows the wheel.</summary>
    const float SPEED = 10;

    bool _isEnabled = true;

    public required float MinFOV { get; init; }
    public required float MaxFOV { get; init; }

    /// <summary>The field of view that the player has chosen. The camera approaches it smoothly.</summary>
    public required float AppliedZoom { get; set; }

    protected override void OnCreate()
    {
        this.Follow(SettingId.ZoomEnabled, true, value => _isEnabled = value);
        camera.Field = AppliedZoom;
    }

    protected override void OnUpdate()
    {
        // By the rules of the game, zooming is disabled while the player moves by the stick or holds an attack button.
        if (!_isEnabled || StickController.IsMoving || AttackManager.IsAttackButton) return;
        var wheel = Game.Input.Wheel;
        if (wheel != 0 && WorldCallbacks.IsAllowedToClickObject()) AppliedZoom = Math.Clamp(AppliedZoom - NOTCH * wheel, MinFOV, MaxFOV);
        camera.Field = float.Lerp(AppliedZoom, camera.Field, MathF.Exp(-SPEED * (float)Game.Clock.Delta));
    }
}

/// <summary>Pulses the field of view slightly, like a heartbeat.</summary>
public sealed class CameraBeat(Camera camera, float usual) : Component
{
    /// <summary>Degrees by which the field of view changes in a step.</summary>
    const float DEPTH = 0.1f;

    /// <summary>The steps of a pulse that is not continuous.</summary>
    const int STEPS = 8;

    /// <summary>Steps whose number is a multiple of this are pauses.</summary>
    const int PAUSE_EVERY = 4;

    Routine? _beat;

    protected override void OnCreate() => Listen(ViewportManager.BeatCamera, Beat);

    public void Beat(bool continuous, bool cancel)
    {
        if (cancel)
        {
            if (_beat is { IsRunning: true }) camera.Field = usual;
            _beat?.Stop();
        }
        else if (_beat is not { IsRunning: true }) _beat = Run(Pulse(continuous));
    }

    IEnumerator<Wait> Pulse(bool continuous)
    {
        for (var n = 0; continuous || n < STEPS; n++)
        {
            if (n > 0 && n % PAUSE_EVERY == 0)
            {
                yield return Wait.Seconds(1);
                continue;
            }
            camera.Field += n % 2 == 0 ? DEPTH : -DEPTH;
            yield return Wait.Seconds(0.25);
        }
        // By the rules of the game. CameraZoom returns to the player's zoom from here.
        camera.Field = usual;
    }
}

/// <summary>Shakes the camera for a moment.</summary>
public sealed class CameraShake : Component
{
    const double DURATION = 0.5;

    /// <summary>The greatest movement in a step, in cells along each axis.</summary>
    const float STRENGTH = 0.05f;

    /// <summary>Seconds per step.</summary>
    const double STEP = 0.005;

    double _end;

    protected override void OnCreate() => Listen(ViewportManager.ShakeCamera, Shake);

    public void Shake() => _end = Game.Clock.Now + DURATION;

    protected override void OnLateUpdate()
    {
        if (_end == 0) return;
        if (Game.Clock.Now >= _end)
        {
            _end = 0;
            Node.LocalPosition = default;
            return;
        }
        // A frame may span several random steps. These partly cancel out, so the distance grows with the square root of their number.
        var reach = STRENGTH * MathF.Sqrt((float)Math.Max(1, Game.Clock.Delta / STEP));
        Node.LocalPosition = new Vector3(ObjectUtil.RandomWithin(reach), ObjectUtil.RandomWithin(reach), 0);
    }
}
