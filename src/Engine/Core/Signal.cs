namespace Talveria.Engine;

/// <summary>
/// A list of callbacks. Raising it calls the listeners of that moment, in the order in which they came. If one throws, those after it
/// are not called. Bindings, such as those of managers, go first and stay when the listeners are cleared. Any thread may join, as
/// static state does when it is first used there.
/// </summary>
public abstract class SignalBase<THandler> where THandler : Delegate
{
    THandler[] _handlers = [];
    int _bindings;

    /// <summary>The callbacks of this moment; the array is never changed, only replaced.</summary>
    protected THandler[] Handlers => _handlers;

    public int Count => _handlers.Length;

    public void AddListener(THandler handler)
    {
        lock (this) _handlers = [.. _handlers, handler];
    }

    public void Bind(THandler handler)
    {
        lock (this)
        {
            _handlers = [.. _handlers[.._bindings], handler, .. _handlers[_bindings..]];
            _bindings++;
        }
    }

    /// <summary>Removes a listener; if it was added several times, only once.</summary>
    public void RemoveListener(THandler handler)
    {
        lock (this)
        {
            var place = Array.LastIndexOf(_handlers, handler);
            if (place < 0) return;
            if (place < _bindings) _bindings--;
            _handlers = [.. _handlers[..place], .. _handlers[(place + 1)..]];
        }
    }

    public void RemoveAllListeners()
    {
        lock (this) _handlers = _handlers[.._bindings];
    }

    /// <summary>Adds a listener that ends when the returned thing is disposed.</summary>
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
