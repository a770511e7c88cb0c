using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>The camera of the world on its rig: it looks down on the own character from one corner of the map, always at the same angle.</summary>
public static class CameraRig
{
    /// <summary>Fields of view in degrees. The usual one shows about fourteen cells.</summary>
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

/// <summary>Keeps the rig over the own character, and the character in sight.</summary>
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
        if (_follow.Live() is not { } target) return;
        Node.LocalPosition = target.Position + s_offset;
        // Still things in front of these two places turn half clear.
        camera.Reveal = target.Position + s_chest;
        camera.Glimpse = ViewportManager.FindUnit(ViewportManager.Target)?.Position + s_chest;
    }
}

/// <summary>The wheel widens the view and narrows it; the camera itself stays where it is.</summary>
public sealed class CameraZoom(Camera camera) : Component
{
    /// <summary>Degrees that a notch of the wheel changes.</summary>
    const float NOTCH = 6;

    /// <summary>How quickly the view follows the wheel.</summary>
    const float SPEED = 10;

    bool _isEnabled = true;

    public required float MinFOV { get; init; }
    public required float MaxFOV { get; init; }

    /// <summary>The field of view that the player has chosen by the wheel, and that the camera is on its way to.</summary>
    public required float AppliedZoom { get; set; }

    protected override void OnCreate()
    {
        this.Follow(SettingId.ZoomEnabled, true, value => _isEnabled = value);
        camera.Field = AppliedZoom;
    }

    protected override void OnUpdate()
    {
        // By the rules of the game, the view keeps still while the player steers by the stick or holds an attack button.
        if (!_isEnabled || StickController.IsMoving || AttackManager.IsAttackButton) return;
        var wheel = Game.Input.Wheel;
        if (wheel != 0 && WorldQuestions.IsAllowedToClickObject()) AppliedZoom = Math.Clamp(AppliedZoom - NOTCH * wheel, MinFOV, MaxFOV);
        camera.Field = float.Lerp(AppliedZoom, camera.Field, MathF.Exp(-SPEED * (float)Game.Clock.Delta));
    }
}

/// <summary>A heartbeat: the view widens and narrows a little.</summary>
public sealed class CameraBeat(Camera camera, float usual) : Component
{
    /// <summary>Degrees by which the view changes in a turn.</summary>
    const float DEPTH = 0.1f;

    /// <summary>The number of turns after which a heartbeat ends, unless it goes on for ever.</summary>
    const int TURNS = 8;

    /// <summary>The view rests in every fourth turn.</summary>
    const int TURNS_TO_REST = 4;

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
        for (var n = 0; continuous || n < TURNS; n++)
        {
            if (n > 0 && n % TURNS_TO_REST == 0)
            {
                yield return Wait.Seconds(1);
                continue;
            }
            camera.Field += n % 2 == 0 ? DEPTH : -DEPTH;
            yield return Wait.Seconds(0.25);
        }
        camera.Field = usual;
    }
}

/// <summary>Shakes the camera on its rig for a moment.</summary>
public sealed class CameraShake : Component
{
    const double DURATION = 0.5;

    /// <summary>How far the camera moves in a step.</summary>
    const float STRENGTH = 0.05f;

    /// <summary>Seconds that a step takes.</summary>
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
        // A long frame stands for several steps. As these go in all directions, they lead only as far as the root of their number.
        var reach = STRENGTH * MathF.Sqrt((float)Math.Max(1, Game.Clock.Delta / STEP));
        Node.LocalPosition = new Vector3(ObjectUtil.Within(reach), ObjectUtil.Within(reach), 0);
    }
}
