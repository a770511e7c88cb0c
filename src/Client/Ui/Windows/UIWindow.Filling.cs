using Talveria.Client.Map;

namespace Talveria.Client.Ui;

// How a window fills itself: by what its panels do and ask when it opens.
partial class UIWindow
{
    static readonly HashSet<UIWindow> s_lacking = [];

    bool _isFilling, _asksToFill;

    /// <summary>An open window whose answers are lost with the link asks again when the player is back in the world.</summary>
    [Wakes]
    static void ListenToLosses()
    {
        Game.OnRestart(s_lacking.Clear);
        Request.OnLost.Bind(static asker => asker.Node.GetAbove<UIWindow>()?.MissAnswer());
        WorldManager.OnSceneSafeLoad.Bind(static () =>
        {
            foreach (var window in s_lacking.Where(static window => window is { IsOpen: true, IsDestroyed: false }).ToArray()) window.FillAnew();
            s_lacking.Clear();
        });
    }

    /// <summary>After a broken link the window asks again by itself. Of a silent server the player can ask again, by another click on what is chosen.</summary>
    void MissAnswer()
    {
        if (!NetworkManager.IsConnected)
        {
            if (_asksToFill) s_lacking.Add(this);
            return;
        }
        foreach (var choice in Node.All<Toggle>()) choice.IsLacking = choice.Value;
        // What a picker shows was chosen in the window that has opened it.
        Owner?.MissAnswer();
    }

    /// <summary>A panel in it has asked the server for something.</summary>
    internal void NoteRequest() => _asksToFill |= _isFilling;

    /// <summary>Does what closing and opening it does to its content. What the player has set in it counts from when it closes.</summary>
    internal void FillAnew()
    {
        OnStateChangeEvent.Invoke(false);
        Visible = false;
        Fill(() => Visible = true);
    }

    void Fill(Action appear)
    {
        _isFilling = true;
        _asksToFill = false;
        try
        {
            appear();
            OnStateChangeEvent.Invoke(true);
        }
        finally { _isFilling = false; }
    }
}
