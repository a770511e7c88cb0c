using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>The loading screen of a map, with its progress and tips.</summary>
public sealed class WorldLoading : Composite
{
    /// <summary>The steps of a map change: the last map is unloaded, the next one is loaded.</summary>
    const int STEPS = 2;

    /// <summary>The longest wait for the server to send the characters on the map, in seconds.</summary>
    const double MAX_WAIT = 2;

    /// <summary>Seconds for which a tip is shown.</summary>
    const double TIP_TIME = 5;

    /// <summary>Raised with true when the screen covers the game, and with false when it has gone.</summary>
    public static Signal<bool> OnCover { get; } = new();

    Canvas _canvas = null!;
    Column _lines = null!;
    Label _text = null!;
    Label _tip = null!;
    Label _troubleText = null!;
    Button _backButton = null!;
    Bar _progressBar = null!;
    int _finishedSteps;
    bool _hasCharacter;
    Routine? _reveal, _tips;

    // Message boxes stay above this screen.
    public WorldLoading() => Order = Layers.PopUps - 1;

    protected override Element Layout() => _canvas = new Canvas
    {
        Visible = false,
        Children =
        [
            new Plate { Fill = Theme.Void, TakesPointer = true, Place = Place.Fill() },
            _lines = new Column
            {
                Width = 624,
                Gap = 18,
                AlignChildren = Align.Stretch,
                Place = Place.OnScreen(Corner.Bottom, 648, 822),
                Children =
                [
                    _text = new Label("") { Look = Look.Name, TextAlign = Align.Centre },
                    _progressBar = new Bar(BarFill.Progress),
                    _tip = new Label("") { Look = Look.Quiet, TextAlign = Align.Centre },
                    _troubleText = new Label("") { TextAlign = Align.Centre, Visible = false },
                    _backButton = new Button(Icon.Exit, T("Back to the login"))
                    {
                        Large = true, Align = Align.Centre, Visible = false, Clicked = SceneLoader.LoadLogin,
                    },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(WorldManager.OnDisplayLoading, Show);
        // On another channel, the world loads again, even if the map stays the same.
        Listen(NetworkManager.OnBeginMove, () => Show(true));
        Listen(WorldManager.OnUpdateLoadingStep, () =>
        {
            _finishedSteps++;
            ShowTrouble(default);
            SetProgress(0);
        });
        Listen(AssetBundleDownloader.OnRetry, ShowTrouble);
        Listen(WorldManager.OnUpdateDownload, SetProgress);
        Listen(WorldManager.OnUpdateLoadingText, text => _text.Text = text);
        // The server sends everyone nearby right after the player's character.
        Listen(ViewportManager.OnAddUnit, unit => _hasCharacter |= unit.IsMe);
    }

    void Show(bool isLoading)
    {
        _reveal?.Stop();
        if (isLoading)
        {
            _finishedSteps = 0;
            SetProgress(0);
            _text.Text = "";
            ShowTrouble(default);
            _canvas.Visible = _lines.Visible = true;
            OnCover.Invoke(true);
            _tips?.Stop();
            _tips = Every(TIP_TIME, () =>
            {
                _tip.Text = LanguageManager.GetRandomText(LanguageFile.Tips) ?? "";
                return _canvas.Visible;
            });
            // This also stops a running fade.
            _canvas.FadeTo(1, 0);
        }
        else if (_canvas.Visible)
        {
            // If the map has stayed the same, there was only one step.
            _progressBar.Value = 1;
            // WorldLoader has just added the player's character itself. Only the server's packet counts.
            _hasCharacter = false;
            _reveal = Run(Reveal());
        }
    }

    void ShowTrouble(Caption trouble)
    {
        _troubleText.Caption = trouble;
        _troubleText.Visible = _backButton.Visible = !trouble.IsEmpty;
        _tip.Visible = trouble.IsEmpty;
    }

    IEnumerator<Wait> Reveal()
    {
        var end = Game.Clock.RealNow + MAX_WAIT;
        yield return Wait.Until(() => _hasCharacter || Game.Clock.RealNow >= end);
        // The first frames of a map are slow, so they stay covered.
        for (var i = 0; i < 3; i++) yield return Wait.Frame;
        // These texts would overlap those of the game during the fade.
        _lines.Visible = false;
        yield return Wait.End(_canvas.FadeTo(0, 0.25));
        _canvas.Visible = false;
        OnCover.Invoke(false);
    }

    void SetProgress(float download) => _progressBar.Value = Math.Min(1, (_finishedSteps + download) / STEPS);
}
