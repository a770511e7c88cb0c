using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Plays a film once, as large as it fits. No frame waits for a picture: on a slow machine some are left out, and the sound keeps its time.</summary>
public class VideoPlayer : Stack
{
    /// <summary>The film's own sound. It plays on the master, for a game may silence all other buses during a film.</summary>
    readonly AudioSource _speaker = new() { Bus = AudioBus.Master };
    readonly Sheet _sheet = new() { OwnLayer = true, Place = Place.On(Corner.Centre), Visible = false };
    VideoClip? _clip;
    VideoReader? _reader;

    /// <summary>The picture that is being unpacked.</summary>
    Task<SKImage>? _next;

    /// <summary>When the first picture showed.</summary>
    double? _began;

    public VideoPlayer()
    {
        BlocksPointer = false;
        Node.Add(_speaker);
        Add(_sheet);
    }

    public bool Mute { get => _speaker.Mute; set => _speaker.Mute = value; }
    public bool IsPlaying => _began is not null;

    /// <summary>Seconds since the film's first picture.</summary>
    public double Time => Game.Clock.RealNow - _began ?? 0;

    /// <summary>Raised when the first picture shows.</summary>
    public Signal OnStarted { get; } = new();

    /// <summary>Raised when the film is over, or damaged from here on. Its last picture stays until <see cref="Stop"/>.</summary>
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
        _sheet.Show(null);
    }

    void End()
    {
        if (_reader is { } reader)
        {
            // A picture that is under way still needs its reader.
            var underWay = _next ?? Task.CompletedTask;
            underWay.ContinueWith(task =>
            {
                if (task is Task<SKImage> { IsCompletedSuccessfully: true } unwanted) unwanted.Result.Dispose();
                reader.Dispose();
            }, TaskContinuationOptions.ExecuteSynchronously);
        }
        _clip = null;
        _reader = null;
        _next = null;
        _began = null;
        _speaker.Clip = null;
    }

    void Fetch(int frame)
    {
        var reader = _reader!;
        _next = Background.Run(() => reader.Read(frame));
    }

    protected internal override void OnUpdate()
    {
        if (_sheet.Image is { } image) Fit(image);
        if (_clip is not { } clip) return;
        if (_next is { IsFaulted: true } || Time > clip.Length)
        {
            if (_next?.Exception is { } failure) Log.Write($"A film breaks off: {failure.InnerException!.Message}");
            End();
            OnEnded.Invoke();
            return;
        }
        if (_next is { IsCompleted: false }) return;
        if (_next is not null) Show(_next.Result);
        // A listener to the start may have stopped the film, or begun another one.
        if (_reader is null || _next is not null) return;
        var due = clip.FrameAt(Time);
        if (due > _reader.Frame) Fetch(due);
    }

    void Show(SKImage image)
    {
        _next = null;
        _sheet.Show(image);
        Fit(image);
        if (IsPlaying) return;
        _began = Game.Clock.RealNow;
        _speaker.Play();
        OnStarted.Invoke();
    }

    /// <summary>Gives the sheet's layer the film's own pixels, and lets the device stretch it to the player's size.</summary>
    void Fit(SKImage image)
    {
        var width = image.Width / Screen.Scale;
        var height = image.Height / Screen.Scale;
        _sheet.Size = (width, height);
        _sheet.Scale = Math.Min(Extent.X / width, Extent.Y / height);
    }

    protected internal override void OnDisable() => Stop();

    sealed class Sheet : Element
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
