using Talveria.Client.Ui;

namespace Talveria.Client.Map;

/// <summary>Shows the server's films over the whole screen, and tells the server once when a film is over, however it ended.</summary>
public sealed partial class UICinematicManager(UIWindow window) : Panel
{
    const double SKIP_DELAY = 2;

    List<SubtitleData> _subtitles = [];
    string _currentCinematic = "";

    /// <summary>Counts the films that were wanted, so that one which arrives too late is recognised.</summary>
    int _request;

    bool _isMuted;

    string BundleId => AssetBundleID.CINEMATIC + _currentCinematic.ToLowerInvariant();

    protected override void OnCreate()
    {
        On(PacketCode.CINEMATIC_PLAY, packet => Play(packet.GetString()));
        // The server repeats what we tell it with this code, so there is nothing to do.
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
        // The window opens even for a film that is missing: only when it closes does the server hear that the film is over.
        window.Show();
        // The connect server is not asked for a film that nobody has announced: it may be away, and the player would wait.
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
            // This film came too late. Its bundle stays if the same film has been asked for again.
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

    // Escape is read late in the frame. Any earlier, the same stroke would also open the menu.
    // A stroke that ends the battery saver leaves the film behind it running.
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
