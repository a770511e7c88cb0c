namespace Talveria.Client.Ui;

/// <summary>Reuses elements that are shown and removed often.</summary>
public sealed class UIPool<T>(Func<T> template) where T : Element
{
    readonly Queue<T> _pool = [];

    /// <summary>Shows an idle element, or a new one, as the last child of a parent.</summary>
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

    /// <summary>Returns an element to the pool, unless it is already there.</summary>
    public void Add(T? element)
    {
        if (element.NullIfDestroyed() is null || _pool.Contains(element!)) return;
        element!.Visible = false;
        PoolManager.IdleElements.Add(element.Node);
        _pool.Enqueue(element);
    }

    /// <summary>Returns all elements of this type in a parent.</summary>
    public void AddAll(Element? parent)
    {
        foreach (var node in parent?.Node.Children.ToArray() ?? []) Add(node.Get<T>());
    }

    /// <summary>Tells <see cref="PoolManager.Despawn(Node, double)"/> which pool the element belongs to.</summary>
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
