namespace Talveria.Client.Assets;

/// <summary>Moves its node along with another one, and despawns it when the other is destroyed or hidden.</summary>
public sealed class Follow : Component
{
    public Node? ToFollow { get; set; }

    /// <summary>Start following <see cref="ToFollow"/> whenever the node is enabled.</summary>
    public bool AutoSet { get; set; }

    /// <summary>Also copy the other node's rotation.</summary>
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
        if (ToFollow.NullIfDestroyed() is not { ActiveInTree: true } target)
        {
            PoolManager.Despawn(Node);
            return;
        }
        Node.Position = target.Position;
        if (Rotate) Node.Rotation = target.Rotation;
    }
}
