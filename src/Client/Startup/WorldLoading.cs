using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>Covers the game while another map is fetched, and says how far that is.</summary>
public sealed class WorldLoading : Composite
{
    /// <summary>A change of maps tells of so many steps: the last map is gone, the next one is there.</summary>
    const int STEPS = 2;

    /// <summary>Seconds for which the map stays covered while the server has not yet shown who and what is there.</summary>
    const double PATIENCE = 2;

    /// <summary>Seconds to read a tip.</summary>
    const double TIP_TIME = 5;

    /// <summary>The game below is covered, or in sight again.</summary>
    public static Signal<bool> OnCover { get; } = new();

    Canvas _canvas = null!;
    Column _lines = null!;
    Label _text = null!;
    Label _tip = null!;
    Label _troubleText = null!;
    Button _backButton = null!;
    Bar _progressBar = null!;
    int _finished;
    bool _isPeopled;
    Routine? _reveal, _tips;

    // Questions may still be asked over this screen.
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
        // On another channel the world stands anew, though the map stays.
        Listen(NetworkManager.OnBeginMove, () => Show(true));
        Listen(WorldManager.OnUpdateLoadingStep, () =>
        {
            _finished++;
            ShowTrouble(default);
            SetProgress(0);
        });
        Listen(AssetBundleDownloader.OnTrouble, ShowTrouble);
        Listen(WorldManager.OnUpdateDownload, SetProgress);
        Listen(WorldManager.OnUpdateLoadingText, text => _text.Text = text);
        // Whoever is around appears right after the own character.
        Listen(ViewportManager.OnAddUnit, unit => _isPeopled |= unit.IsMe);
    }

    void Show(bool isLoading)
    {
        _reveal?.Stop();
        _isPeopled = false;
        if (isLoading)
        {
            _finished = 0;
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
            // This also ends a fade that is under way.
            _canvas.FadeTo(1, 0);
        }
        else if (_canvas.Visible)
        {
            // A map that stays, as on another channel, takes only one of the steps.
            _progressBar.Value = 1;
            _reveal = Run(Reveal());
        }
    }

    void ShowTrouble(Caption trouble)
    {
        _troubleText.Text = trouble;
        _troubleText.Visible = _backButton.Visible = !trouble.IsEmpty;
        _tip.Visible = trouble.IsEmpty;
    }

    IEnumerator<Wait> Reveal()
    {
        var end = Game.Clock.RealNow + PATIENCE;
        yield return Wait.Until(() => _isPeopled || Game.Clock.RealNow >= end);
        // The first frames of a map build what comes into view; they stay covered.
        for (var i = 0; i < 3; i++) yield return Wait.Frame;
        // The game below has words in the same place.
        _lines.Visible = false;
        yield return Wait.End(_canvas.FadeTo(0, 0.25));
        _canvas.Visible = false;
        OnCover.Invoke(false);
    }

    void SetProgress(float download) => _progressBar.Value = Math.Min(1, (_finished + download) / STEPS);
}
