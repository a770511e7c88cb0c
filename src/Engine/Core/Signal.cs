namespace Talveria.Engine;

/// <summary>
/// A list of callbacks, which are called in the order in which they were added. If one throws, the rest are not called. Changes to the
/// list during a call take effect with the next one. Callbacks added by <see cref="AddPermanentListener"/> are called first, and
/// <see cref="RemoveAllListeners"/> keeps them. Any thread may add callbacks, as static constructors do.
/// </summary>
public abstract class SignalBase<THandler> where THandler : Delegate
{
    THandler[] _handlers = [];
    int _permanentCount;

    /// <summary>The array is never changed, only replaced, so it is safe to iterate.</summary>
    protected THandler[] Handlers => _handlers;

    public int Count => _handlers.Length;

    public void AddListener(THandler handler)
    {
        lock (this) _handlers = [.. _handlers, handler];
    }

    public void AddPermanentListener(THandler handler)
    {
        lock (this)
        {
            _handlers = [.. _handlers[.._permanentCount], handler, .. _handlers[_permanentCount..]];
            _permanentCount++;
        }
    }

    /// <summary>Removes a listener. If it was added several times, only the last one is removed.</summary>
    public void RemoveListener(THandler handler)
    {
        lock (this)
        {
            var index = Array.LastIndexOf(_handlers, handler);
            if (index < 0) return;
            if (index < _permanentCount) _permanentCount--;
            _handlers = [.. _handlers[..index], .. _handlers[(index + 1)..]];
        }
    }

    public void RemoveAllListeners()
    {
        lock (this) _handlers = _handlers[.._permanentCount];
    }

    /// <summary>Adds a listener, which is removed when the returned object is disposed.</summary>
    public IDisposable Listen(THandler handler)
    {
        AddListener(handler);
        return new Subscription(this, handler);
    }

    sealed class Subscription(SignalBase<THandler> signal, THandler handler) : IDisposable
    {
        SignalBase<THandler>? _signal = signal;

        public void Dispose()
        {
            _signal?.RemoveListener(handler);
            _signal = null;
        }
    }
}

public sealed class Signal : SignalBase<Action>
{
    public void Invoke()
    {
        foreach (var handler in Handlers) handler();
    }
}

public sealed class Signal<T> : SignalBase<Action<T>>
{
    public void Invoke(T value)
    {
        foreach (var handler in Handlers) handler(value);
    }
}

public sealed class Signal<T1, T2> : SignalBase<Action<T1, T2>>
{
    public void Invoke(T1 first, T2 second)
    {
        foreach (var handler in Handlers) handler(first, second);
    }
}

public sealed class Signal<T1, T2, T3> : SignalBase<Action<T1, T2, T3>>
{
    public void Invoke(T1 first, T2 second, T3 third)
    {
        foreach (var handler in Handlers) handler(first, second, third);
    }
}
