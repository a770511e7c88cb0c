namespace Talveria.Client.Startup;

/// <summary>Shows how far the update is, where the login form will stand, or what the player has to do first.</summary>
public sealed class UpdateScreen(UICheckUpdate update) : Composite
{
    const double DOTS_INTERVAL = 0.5;

    /// <summary>Rounds of dots without a connection until the player hears of it.</summary>
    const int PATIENCE = 10;

    int _dots, _rounds;
    Label _checkingText = null!;
    Bar _loadProgressBar = null!;
    Column _updateRequiredWindow = null!;
    Label _updateRequiredText = null!;
    Button _updateRequiredButton = null!;

    protected override void OnCreate()
    {
        Listen(update.OnChange, Show);
        // Nobody knows how long the server takes to say what there is to load.
        Every(DOTS_INTERVAL, () =>
        {
            _dots = _dots % 3 + 1;
            _rounds = NetworkManagerCSS.IsConnected ? 0 : _rounds + 1;
            Show();
            return IsWaiting;
        });
    }

    bool IsWaiting => update.Progress is null && update.Required is null;

    void Show()
    {
        var status = IsWaiting && _rounds > PATIENCE ? "The server does not answer. Trying again" : update.Status;
        _checkingText.Text = status + (IsWaiting ? new string('.', _dots) : "");
        _loadProgressBar.Visible = update.Progress is not null;
        _loadProgressBar.Value = update.Progress ?? 0;
        if (update.Required is not { } demand) return;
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
            _updateRequiredWindow = new Column
            {
                Gap = Theme.Part,
                Visible = false,
                Children =
                [
                    _updateRequiredText = new Label { Look = Look.Field.OnScene },
                    _updateRequiredButton = new Button("") { Kind = ButtonKind.Primary, Large = true, Clicked = update.FollowDemand },
                ],
            },
        ],
    };
}
