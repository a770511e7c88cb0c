using Talveria.Client.Map;

namespace Talveria.Client.Ui;

// Loads the content: panels send their requests when the window opens.
partial class UIWindow
{
    static readonly HashSet<UIWindow> s_unanswered = [];

    bool _isFilling;

    /// <summary>Whether a panel sent a request while the window loaded its content.</summary>
    bool _hasAskedToFill;

    /// <summary>After a reconnect, reloads the open windows whose requests were lost.</summary>
    [RunAtStart]
    static void ListenToLosses()
    {
        Game.OnRestart(s_unanswered.Clear);
        Request.OnUnanswered.AddPermanentListener(static asker => asker.Node.GetAbove<UIWindow>()?.HandleLostAnswer());
        WorldManager.OnSceneSafeLoad.AddPermanentListener(static () =>
        {
            var open = s_unanswered.Where(static window => window is { IsOpen: true, IsDestroyed: false }).ToArray();
            foreach (var window in open) window.ReloadContent();
            s_unanswered.Clear();
        });
    }

    /// <summary>
    /// Handles a request without an answer. If the connection is lost, the window reloads after the reconnect. Otherwise the player can repeat
    /// the request with another click on the selected row.
    /// </summary>
    void HandleLostAnswer()
    {
        if (!NetworkManager.IsConnected)
        {
            if (_hasAskedToFill) s_unanswered.Add(this);
            return;
        }
        foreach (var choice in Node.All<Toggle>()) choice.IsUnanswered = choice.Value;
        // A picker may show the details of a row selected in its owner, so that row must also repeat the request.
        Owner?.HandleLostAnswer();
    }

    /// <summary>Called when a panel of the window sends a request.</summary>
    internal void NoteRequest() => _hasAskedToFill |= _isFilling;

    /// <summary>Reloads the content, as if the window was closed and opened again.</summary>
    internal void ReloadContent()
    {
        OnStateChangeEvent.Invoke(false);
        Visible = false;
        Fill(() => Visible = true);
    }

    void Fill(Action appear)
    {
        _isFilling = true;
        _hasAskedToFill = false;
        try
        {
            appear();
            OnStateChangeEvent.Invoke(true);
        }
        finally { _isFilling = false; }
    }
}
