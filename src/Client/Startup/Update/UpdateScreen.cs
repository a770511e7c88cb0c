/*
 * Draws the state of a UICheckUpdate and keeps only the animation counters itself. Show copies
 * that state into the controls that Layout has created, so Layout must have run before the first
 * call. Two things call Show: the OnChange signal and a timer that runs while nothing is being
 * loaded and no newer program is demanded.
 */
namespace Talveria.Client.Startup;

/// <summary>Shows the progress of the update, or that a newer program must be installed.</summary>
public sealed class UpdateScreen(UICheckUpdate update) : Composite
{
    const double DOTS_INTERVAL = 0.5;

    /// <summary>How often the dots change before the player is told that the server does not answer.</summary>
    const int CHANGES_BEFORE_NOTICE = 12;

    int _dots, _changes;
    Label _checkingText = null!;
    Bar _loadProgressBar = null!;
    Label _troubleText = null!;
    Row _troubleButtons = null!;
    Button _settingsButton = null!;
    Button _quitButton = null!;
    Column _updateRequiredWindow = null!;
    Label _updateRequiredText = null!;
    Button _updateRequiredButton = null!;

    protected override void OnCreate()
    {
        Listen(update.OnChange, Show);
        // Animated dots replace the progress bar until the server has sent the list of bundles.
        Every(DOTS_INTERVAL, () =>
        {
            // Cycles through 1, 2, 3 and back to 1, so 0 dots appear only before the first tick.
            _dots = _dots % 3 + 1;
            _changes++;
            // A server that is not ready yet raises no OnChange, so only this tick brings its
            // notice to the screen.
            Show();
            return IsWaiting;
        });
    }

    /// <summary>
    /// A demand must end the wait too, because Progress can still be null then. Progress never
    /// returns to null, so the timer needs no restart.
    /// </summary>
    bool IsWaiting => update.Progress is null && update.Required is null;

    Caption Trouble
    {
        get
        {
            // With a limit of 12, the 13th change is the first to show a notice. Until then, and
            // again once the wait is over, the downloader's own trouble is shown.
            if (!IsWaiting || _changes <= CHANGES_BEFORE_NOTICE) return update.Trouble;
            if (update.IsServerUpdating) return T("The server is not ready yet. The game goes on as soon as it is.");
            return T("The server at {0} does not answer. The game keeps trying.", Address);
        }
    }

    /// <summary>The address that does not answer: the connect server's, or the launcher's before that has named one.</summary>
    static string Address =>
        NetworkManagerCSS.Address == "" && Uri.TryCreate(ConnectServerService.LauncherUrl, UriKind.Absolute, out var launcher)
            ? launcher.Authority
            : NetworkManagerCSS.Address;

    void Show()
    {
        _troubleText.Caption = Trouble;
        _troubleText.Visible = _troubleButtons.Visible = !Trouble.IsEmpty;
        // The second tick, for example, gives "Fetching updates..".
        _checkingText.Text = update.Status + (IsWaiting ? new string('.', _dots) : "");
        _loadProgressBar.Visible = update.Progress is not null;
        _loadProgressBar.Value = update.Progress ?? 0;
        if (update.Required is not { } demand) return;
        // Must follow the lines above, which show the bar again on each call if a download had
        // begun before the demand came.
        _checkingText.Visible = _loadProgressBar.Visible = false;
        _updateRequiredWindow.Visible = true;
        _updateRequiredText.Text = demand.Message;
        _updateRequiredButton.Text = demand.Button;
    }

    protected override Element Layout() => new Column
    {
        Width = 396,
        Gap = Theme.Gap,
        Children =
        [
            _checkingText = new Label { Look = Look.Field.OnScene },
            _loadProgressBar = new Bar(BarFill.Progress),
            _troubleText = new Label { Look = Look.Text.OnScene, Visible = false },
            _troubleButtons = new Row
            {
                Gap = 12,
                Padding = (0, 12, 0, 0),
                Visible = false,
                Children =
                [
                    _settingsButton = new Button(Icon.Gear, T("Settings"))
                    {
                        Large = true, Grow = 1, Clicked = static () => Channels.SettingsDisplay.Invoke(true),
                    },
                    _quitButton = new Button(Icon.Power, T("Quit")) { Large = true, Grow = 1, Clicked = AppHelper.Quit },
                ],
            },
            _updateRequiredWindow = new Column
            {
                Gap = Theme.SectionGap,
                Visible = false,
                Children =
                [
                    _updateRequiredText = new Label { Look = Look.Field.OnScene },
                    _updateRequiredButton = new Button("") { Kind = ButtonKind.Primary, Large = true, Clicked = update.OpenDownloadPage },
                ],
            },
        ],
    };
}
