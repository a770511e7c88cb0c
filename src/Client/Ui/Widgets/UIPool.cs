namespace Talveria.Client.Ui;

/// <summary>Keeps elements that come and go often, hidden until the next use.</summary>
public sealed class UIPool<T>(Func<T> template) where T : Element
{
    readonly Queue<T> _pool = [];

    /// <summary>An idle element or a new one, shown as the last child of its new parent.</summary>
    public T Get(Element parent)
    {
        // A pool may outlive a restart of the game, which destroys its idle elements.
        while (_pool.TryDequeue(out var idle))
            if (!idle.IsDestroyed)
            {
                parent.Add(idle);
                idle.Visible = true;
                return idle;
            }
        var element = template();
        element.Node.Add(new Origin(this));
        return parent.Add(element);
    }

    /// <summary>Takes an element back; one that is here already stays once.</summary>
    public void Add(T? element)
    {
        if (element.Live() is null || _pool.Contains(element!)) return;
        element!.Visible = false;
        PoolManager.Attic.Add(element.Node);
        _pool.Enqueue(element);
    }

    /// <summary>Takes back all elements of this kind in a parent.</summary>
    public void AddAll(Element? parent)
    {
        foreach (var node in parent?.Node.Children.ToArray() ?? []) Add(node.Get<T>());
    }

    /// <summary>Lets <see cref="PoolManager.Despawn(Node, double)"/> find the way back.</summary>
    sealed class Origin(UIPool<T> pool) : Component, IPooled
    {
        public void Despawn(double time)
        {
            if (time > 0) Later(time, Return, evenHidden: true);
            else Return();
        }

        void Return() => pool.Add(Node.Get<T>());
    }
}
