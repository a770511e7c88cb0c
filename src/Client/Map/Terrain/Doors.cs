using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A door that swings open when the player's character comes near, and closes behind it.</summary>
public sealed class AI_SimpleDoor : Component
{
    // The leaf slows down towards the end, so the last half degree is skipped.
    const float ARRIVED = 0.99999f;

    enum Action { Closed, Opened, Closing, Opening }

    Quaternion _closed, _rotation;
    Action _currentAction;

    /// <summary>The part that turns; null for the whole node.</summary>
    public Node? ToRotate { get; set; }
    public float Distance { get; set; } = 3;
    public float Speed { get; set; } = 4;
    public string OpenAudioAsset { get; set; } = "";

    Node Leaf => ToRotate ?? Node;

    protected override void OnCreate()
    {
        _closed = Leaf.LocalRotation;
        Listen(WorldManager.OnUpdateCoordinate, HandlePosition);
    }

    void HandlePosition(Vector2 position)
    {
        if (!Node.ActiveInTree) return;
        var isNear = Vector2.Distance(WorldData.Vector3toVector2(Node.Position), position) <= Distance;
        if (isNear && _currentAction == Action.Closed)
        {
            // The yaw of the door's own node decides the direction, even if only a child of it turns.
            var openYaw = YawOf(Node.LocalRotation) > 0 ? 90 : -90;
            _rotation = ObjectUtil.YawRotation(openYaw - YawOf(_closed)) * _closed;
            _currentAction = Action.Opening;
            AudioManager.PlayClip(OpenAudioAsset);
        }
        else if (!isNear && _currentAction == Action.Opened)
        {
            _currentAction = Action.Closing;
            _rotation = _closed;
        }
    }

    /// <summary>The rounded yaw of a rotation in degrees. It is never -180, because its sign decides in which direction a door opens.</summary>
    static float YawOf(Quaternion rotation)
    {
        var forward = Vector3.Transform(Vector3.UnitZ, rotation);
        var yaw = MathF.Round(Node.YawOf(forward), 2);
        return yaw == -180 ? 180 : yaw;
    }

    protected override void OnUpdate()
    {
        if (_currentAction is Action.Closed or Action.Opened) return;
        if (MathF.Abs(Quaternion.Dot(Leaf.LocalRotation, _rotation)) < ARRIVED)
        {
            Leaf.LocalRotation = Quaternion.Slerp(Leaf.LocalRotation, _rotation, Math.Min(1, (float)Game.Clock.Delta * Speed));
            return;
        }
        Leaf.LocalRotation = _rotation;
        _currentAction = _currentAction == Action.Opening ? Action.Opened : Action.Closed;
    }
}

/// <summary>A wing of a gate that slides aside while the player's character is near.</summary>
public sealed class AI_GateDoor : Component
{
    /// <summary>The wing's closed position, and its current target.</summary>
    Vector3 _closed, _need;
    Vector2 _oneEnd, _otherEnd;

    /// <summary>The part that slides; null for the whole node.</summary>
    public Node? ToMove { get; set; }
    public float Distance { get; set; } = 4;
    public float Speed { get; set; } = 5;

    /// <summary>How far the wing slides, towards lower x.</summary>
    public float TranslateX { get; set; } = 3;

    Node Wing => ToMove ?? Node;

    protected override void OnCreate()
    {
        _closed = _need = Wing.LocalPosition;
        var model = Node.GetBelow<Model>()?.Asset;
        _oneEnd = EndOf(model?.Min ?? default);
        _otherEnd = EndOf(model?.Max ?? default);
        Listen(WorldManager.OnUpdateCoordinate, HandlePosition);
    }

    Vector2 EndOf(Vector3 corner) => WorldData.Vector3toVector2(Vector3.Transform(corner, Node.World));

    void HandlePosition(Vector2 position)
    {
        var isNear = Math.Min(Vector2.Distance(position, _oneEnd), Vector2.Distance(position, _otherEnd)) <= Distance;
        _need.X = isNear ? _closed.X - TranslateX : _closed.X;
    }

    protected override void OnUpdate()
    {
        var offset = _need - Wing.LocalPosition;
        if (offset == default) return;
        var step = Speed * (float)Game.Clock.Delta;
        Wing.LocalPosition = offset.Length() <= step ? _need : Wing.LocalPosition + Vector3.Normalize(offset) * step;
    }
}

/// <summary>A gate whose model has animations for opening and closing.</summary>
public sealed class AI_AnimatedGate : Component
{
    static readonly int s_open = AnimationState.HashOf("Open"), s_close = AnimationState.HashOf("Close");

    bool _closed = true;

    public Animator? Animator { get; set; }
    public float Distance { get; set; } = 3;
    public string OpenAudioAsset { get; set; } = "";
    public string CloseAudioAsset { get; set; } = "";

    protected override void OnCreate() => Listen(WorldManager.OnUpdateCoordinate, HandlePosition);

    protected override void OnEnable()
    {
        // Skips to the end of the animation, so that the gate is closed when the player arrives.
        _closed = true;
        (Animator ??= Node.GetBelow<Animator>())?.Play(s_close, time: 1);
    }

    void HandlePosition(Vector2 position)
    {
        var isFar = Vector2.Distance(WorldData.Vector3toVector2(Node.Position), position) > Distance;
        if (isFar == _closed || !IsOn) return;
        _closed = isFar;
        Animator?.Play(isFar ? s_close : s_open);
        AudioManager.PlayClip(isFar ? CloseAudioAsset : OpenAudioAsset);
    }
}
