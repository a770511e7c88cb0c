using Talveria.Client.Map;

namespace Talveria.Client.Ui;

// How a window fills itself: by what its panels do and ask when it opens.
partial class UIWindow
{
    static readonly HashSet<UIWindow> s_lacking = [];

    bool _isFilling;

    /// <summary>Whether a panel of the window asked the server for something while the window filled.</summary>
    bool _asksToFill;

    /// <summary>An open window whose answers are lost with the link asks again when the player is back in the world.</summary>
    [Wakes]
    static void ListenToLosses()
    {
        Game.OnRestart(s_lacking.Clear);
        Request.OnLost.Bind(static asker => asker.Node.GetAbove<UIWindow>()?.MissAnswer());
        WorldManager.OnSceneSafeLoad.Bind(static () =>
        {
            var open = s_lacking.Where(static window => window is { IsOpen: true, IsDestroyed: false }).ToArray();
            foreach (var window in open) window.FillAnew();
            s_lacking.Clear();
        });
    }

    /// <summary>
    /// Makes up for an answer that has not come. After a broken link the window asks again by itself. When the server only stays silent, the player
    /// can ask again with another click on what is chosen.
    /// </summary>
    void MissAnswer()
    {
        if (!NetworkManager.IsConnected)
        {
            if (_asksToFill) s_lacking.Add(this);
            return;
        }
        foreach (var choice in Node.All<Toggle>()) choice.IsUnanswered = choice.Value;
        // A picker shows what was chosen in the window that has opened it, so that window lacks the answer, too.
        Owner?.MissAnswer();
    }

    /// <summary>Called when a panel of the window asks the server for something.</summary>
    internal void NoteRequest() => _asksToFill |= _isFilling;

    /// <summary>Fills the content anew, as if the window had closed and opened: what the player has set there takes effect, too.</summary>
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
