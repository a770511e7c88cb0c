using Talveria.Client.Ui;

namespace Talveria.Client.Map;

/// <summary>Plays the server's films in full screen. When a film is over, skipped or missing, the server is notified once.</summary>
public sealed partial class UICinematicManager(UIWindow window) : Panel
{
    const double SKIP_DELAY = 2;

    List<SubtitleData> _subtitles = [];
    string _currentCinematic = "";

    /// <summary>Increased with each film, so that one that loads too late can be recognised.</summary>
    int _request;

    bool _isMuted;

    string BundleId => AssetBundleID.CINEMATIC + _currentCinematic.ToLowerInvariant();

    protected override void OnCreate()
    {
        On(PacketCode.CINEMATIC_PLAY, packet => Play(packet.GetString()));
        // The server echoes this packet, which needs no reaction.
        On(PacketCode.CINEMATIC_RECEIVED, static _ => { });
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(_videoPlayer.OnStarted, HandleStarted);
        Listen(_videoPlayer.OnEnded, window.Hide);
        Listen(Window.OnFocus, _ => ApplyMute());
    }

    void Play(string name)
    {
        if (name == _currentCinematic) return;
        Unload();
        _spinner.Visible = true;
        _currentCinematic = name;
        OutPacket.SendSimple(PacketCode.CINEMATIC_RECEIVED);
        // The window opens even if the film is missing, because closing it notifies the server.
        window.Show();
        // Loading a bundle that was never announced would make the player wait for an answer of the connect server.
        if (!AssetBundleManager.IsData(BundleId))
        {
            window.Hide();
            return;
        }
        var request = _request;
        var bundleId = BundleId;
        AssetLoader.Load<VideoClip>(bundleId, name, clip =>
        {
            if (request == _request) Begin(clip);
            // The film loaded too late. Its bundle is kept if the same film has been requested again.
            else if (bundleId != BundleId) AssetManager.UnloadAssetBundle(bundleId);
        });
    }

    void Begin(VideoClip? clip)
    {
        if (clip is null)
        {
            window.Hide();
            return;
        }
        _videoPlayer.Play(clip);
        try { _subtitles = SubtitleData.Read(AssetManager.LoadText(BundleId, _currentCinematic) ?? ""); }
        catch (InvalidDataException e) { Log.Write($"The subtitles are damaged: {e.Message}"); }
    }

    void HandleStarted()
    {
        _spinner.Visible = false;
        _muteButton.Visible = true;
        ApplyMute();
        Later(SKIP_DELAY, () => _skipButton.Visible = true);
        Run(ShowSubtitles());
    }

    IEnumerator<Wait> ShowSubtitles()
    {
        foreach (var subtitle in _subtitles)
        {
            yield return Wait.Until(() => _videoPlayer.Time >= subtitle.StartTime);
            if (_videoPlayer.Time <= subtitle.EndTime) _subtitlesText.Text = LanguageManager.GetText(LanguageFile.Subtitles, subtitle.TextId);
            yield return Wait.Until(() => _videoPlayer.Time > subtitle.EndTime);
            _subtitlesText.Text = "";
        }
    }

    void HandleWindowState(bool isOpen)
    {
        Channels.CinematicState.Invoke(isOpen);
        if (isOpen)
        {
            Focus.Set(null);
            return;
        }
        Unload();
        OutPacket.SendSimple(PacketCode.CINEMATIC_SKIP);
    }

    void Unload()
    {
        StopRoutines();
        _videoPlayer.Stop();
        if (_currentCinematic != "") AssetManager.UnloadAssetBundle(BundleId);
        _request++;
        _currentCinematic = "";
        _subtitles = [];
        _subtitlesText.Text = "";
        _spinner.Visible = false;
        _skipButton.Visible = false;
        _muteButton.Visible = false;
    }

    void HandleClickMute()
    {
        _isMuted = !_isMuted;
        _muteButton.Icon = _isMuted ? Icon.Muted : Icon.Sound;
        ApplyMute();
    }

    void ApplyMute() => _videoPlayer.Mute = _isMuted || !Window.HasFocus;

    // Escape is handled in OnLateUpdate, because otherwise the same key press would also open the menu.
    // A key press that ends the battery saver must not skip the film.
    protected override void OnLateUpdate()
    {
        if (Game.Input.WasPressed(Key.Escape) && !UIManager.BatterySaverTakesKeys) window.Hide();
    }

    protected override void OnDestroy()
    {
        if (!window.IsOpen) return;
        _request++;
        AssetManager.UnloadAssetBundle(BundleId);
        Channels.CinematicState.Invoke(false);
    }
}
