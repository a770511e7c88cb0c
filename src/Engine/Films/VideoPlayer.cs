using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// Plays a film once, as large as it fits. Its frames are decoded in the background. A slow machine skips some, to stay in time with
/// the sound.
/// </summary>
public class VideoPlayer : Stack
{
    /// <summary>The film's sound track. It uses the master bus, because the client mutes all other buses during a film.</summary>
    readonly AudioSource _speaker = new() { Bus = AudioBus.Master };
    readonly FrameView _frameView = new() { OwnLayer = true, Place = Place.On(Corner.Centre), Visible = false };
    VideoClip? _clip;
    VideoReader? _reader;

    /// <summary>The frame that is being decoded.</summary>
    Task<SKImage>? _next;

    /// <summary>When the first frame was shown; null before that.</summary>
    double? _startTime;

    public VideoPlayer()
    {
        BlocksPointer = false;
        Node.Add(_speaker);
        Add(_frameView);
    }

    public bool Mute { get => _speaker.Mute; set => _speaker.Mute = value; }
    public bool IsPlaying => _startTime is not null;

    /// <summary>Seconds since the film's first frame.</summary>
    public double Time => Game.Clock.RealNow - _startTime ?? 0;

    /// <summary>Raised when the first frame is shown.</summary>
    public Signal OnStarted { get; } = new();

    /// <summary>Raised at the end of the film, or at a damaged frame. The last frame stays visible until <see cref="Stop"/>.</summary>
    public Signal OnEnded { get; } = new();

    public void Play(VideoClip clip)
    {
        Stop();
        _clip = clip;
        _reader = new(clip);
        _speaker.Clip = clip.Track;
        Fetch(0);
    }

    public void Stop()
    {
        End();
        _frameView.Show(null);
    }

    void End()
    {
        if (_reader is { } reader)
        {
            // The reader may still be decoding a frame, so it is disposed after that.
            var decoding = _next ?? Task.CompletedTask;
            decoding.ContinueWith(task =>
            {
                if (task is Task<SKImage> { IsCompletedSuccessfully: true } unwanted) unwanted.Result.Dispose();
                reader.Dispose();
            }, TaskContinuationOptions.ExecuteSynchronously);
        }
        _clip = null;
        _reader = null;
        _next = null;
        _startTime = null;
        _speaker.Clip = null;
    }

    void Fetch(int frame)
    {
        var reader = _reader!;
        _next = Background.Run(() => reader.Read(frame));
    }

    protected internal override void OnUpdate()
    {
        if (_frameView.Image is { } image) Fit(image);
        if (_clip is not { } clip) return;
        if (_next is { IsFaulted: true } || Time > clip.Length)
        {
            if (_next?.Exception is { } failure) Log.Write($"A film stopped early: {failure.InnerException!.Message}");
            End();
            OnEnded.Invoke();
            return;
        }
        if (_next is { IsCompleted: false }) return;
        if (_next is not null) Show(_next.Result);
        // A listener of OnStarted may have stopped the film or started another one.
        if (_reader is null || _next is not null) return;
        var due = clip.FrameAt(Time);
        if (due > _reader.Frame) Fetch(due);
    }

    void Show(SKImage image)
    {
        _next = null;
        _frameView.Show(image);
        Fit(image);
        if (IsPlaying) return;
        _startTime = Game.Clock.RealNow;
        _speaker.Play();
        OnStarted.Invoke();
    }

    /// <summary>Gives the view's layer the film's own resolution. The GPU then scales it to fit this element.</summary>
    void Fit(SKImage image)
    {
        var width = image.Width / Screen.Scale;
        var height = image.Height / Screen.Scale;
        _frameView.Size = (width, height);
        _frameView.Scale = Math.Min(Extent.X / width, Extent.Y / height);
    }

    protected internal override void OnDisable() => Stop();

    sealed class FrameView : Element
    {
        public SKImage? Image { get; private set; }

        public void Show(SKImage? image)
        {
            Image?.Dispose();
            Image = image;
            Visible = image is not null;
            Redraw();
        }

        protected override void Draw(Painter painter)
        {
            if (Image is not null) painter.Canvas.DrawImage(Image, painter.Round(Box.Left), painter.Round(Box.Top), SKSamplingOptions.Default);
        }
    }
}
