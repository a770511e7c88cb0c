namespace Talveria.Client.Assets;

/// <summary>Keeps its node at the place of another, and goes back to its pool when that one is gone or hidden.</summary>
public sealed class Follow : Component
{
    public Node? ToFollow { get; set; }

    /// <summary>Begin with <see cref="ToFollow"/> whenever the node shows.</summary>
    public bool AutoSet { get; set; }

    /// <summary>Turn with the other node too.</summary>
    public bool Rotate { get; set; } = true;

    public bool Following { get; private set; }

    public void SetFollowing(Node? target)
    {
        ToFollow = target;
        Following = true;
        Move();
    }

    protected override void OnEnable()
    {
        if (AutoSet) SetFollowing(ToFollow);
    }

    protected override void OnLateUpdate()
    {
        if (Following) Move();
    }

    protected override void OnDisable()
    {
        if (!AutoSet)
        {
            ToFollow = null;
            Following = false;
        }
    }

    void Move()
    {
        if (ToFollow.Live() is not { ActiveInTree: true } target)
        {
            PoolManager.Despawn(Node);
            return;
        }
        Node.Position = target.Position;
        if (Rotate) Node.Rotation = target.Rotation;
    }
}
