/*
 * Builds the full-screen film window, a black plate with spinner, video, subtitles and two
 * buttons. Layout assigns the fields that the playback code shows, hides and listens to, so it has
 * to run before OnCreate.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Map;

partial class UICinematicManager
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Cinema() => new(window => new UICinematicManager(window))
    {
        Place = Place.Fill(), Order = Layers.Cinematic, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("film").Step(3);
        return driver.Locate();
    }

    /// <summary>
    /// Null until Layout has run; OnCreate already reads the player's signals.
    /// </summary>
    VideoPlayer _videoPlayer = null!;
    Spinner _spinner = null!;
    Label _subtitlesText = null!;
    Button _muteButton = null!, _skipButton = null!;

    /// <summary>
    /// Nothing is hidden here, because Play first calls Unload, which hides the spinner and both
    /// buttons. Skip only closes the window; HandleWindowState then unloads the film and notifies
    /// the server, as when a film ends.
    /// </summary>
    protected override Element Layout() => new Plate
    {
        Fill = Color.Black, Corner = 0, Place = Place.Fill(),
        Children =
        [
            _spinner = new Spinner { Place = Place.On(Corner.Centre) },
            _videoPlayer = new VideoPlayer { Place = Place.Fill() },
            _subtitlesText = new Label
            {
                Look = Look.Title.OnScene, TextAlign = Align.Centre, Width = 1320, OwnLayer = true, Order = 1, Place = Place.On(Corner.Bottom, 0, 48),
            },
            new Row
            {
                Gap = Theme.Gap, OwnLayer = true, Order = 1, Place = Place.On(Corner.TopRight, 24, 24),
                Children =
                [
                    _skipButton = new Button(T("Skip")) { Clicked = window.Hide },
                    _muteButton = new Button(Icon.Sound) { Kind = ButtonKind.Normal, Clicked = HandleClickMute },
                ],
            },
        ],
    };
}
