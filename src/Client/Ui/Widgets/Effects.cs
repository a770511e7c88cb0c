namespace Talveria.Client.Ui;

/// <summary>A band of light that repeatedly passes over the elements below. Only the gallery uses it.</summary>
public sealed class UiShineShaderEffect : Element
{
    double _began = double.NegativeInfinity;

    /// <summary>Seconds between two shines.</summary>
    public double Delay { get; init; } = 2;

    /// <summary>Seconds that a shine takes.</summary>
    public double Duration { get; init; } = 0.7;
    public Color Color { get; init; } = Theme.Bone.Fade(.35f);

    public UiShineShaderEffect() => BlocksPointer = false;

    protected override void OnEnable() => Run(Shine());

    IEnumerator<Wait> Shine()
    {
        while (true)
        {
            yield return Wait.Seconds(Delay);
            _began = Game.Clock.Now;
            Motion.RedrawFor(this, Duration);
            yield return Wait.Seconds(Duration);
        }
    }

    protected override void Draw(Painter painter)
    {
        var part = (float)((Game.Clock.Now - _began) / Duration);
        if (part is < 0 or > 1) return;
        var width = Box.Width / 3;
        var x = Box.Left - width + (Box.Width + width) * part;
        var saved = painter.Canvas.Save();
        painter.Canvas.ClipRect(painter.Pixels(Box));
        painter.Fill(new(x, Box.Top, x + width / 2, Box.Bottom), Color.Transparent(), Color, across: true);
        painter.Fill(new(x + width / 2, Box.Top, x + width, Box.Bottom), Color, Color.Transparent(), across: true);
        painter.Canvas.RestoreToCount(saved);
    }
}

/// <summary>The frames of a short animation.</summary>
public sealed record SpriteAnimation(int FPS, bool Loop, IReadOnlyList<Sprite> Sprites)
{
    /// <summary>The index and the sprite of a frame. Past the end, a loop returns its first sprite, and any other animation null.</summary>
    public (int Index, Sprite? Sprite) GetFrame(int frameId)
    {
        if (frameId < 0) return (0, null);
        if (frameId < Sprites.Count) return (frameId, Sprites[frameId]);
        return (0, Loop ? Sprites.FirstOrDefault() : null);
    }
}

/// <summary>Plays an animation in the picture on its node, then hides the picture. No window uses it.</summary>
public sealed class SpriteAnimator(SpriteAnimation animation) : ElementComponent<Picture>
{
    SpriteAnimation _animation = animation;
    double? _began;

    public bool AutoStart { get; init; } = true;
    public bool DisableOnEnd { get; init; }

    public void SetAnimation(SpriteAnimation value) => _animation = value;

    public void Play()
    {
        _began = Game.Clock.Now;
        Element.Sprite = _animation.GetFrame(0).Sprite;
        Element.Alpha = 1;
    }

    protected override void OnEnable()
    {
        if (AutoStart) Play();
    }

    protected override void OnDisable() => _began = null;

    protected override void OnUpdate()
    {
        if (_began is not { } began) return;
        var frame = (int)((Game.Clock.Now - began) * _animation.FPS);
        if (_animation.Loop) frame %= Math.Max(1, _animation.Sprites.Count);
        if (_animation.GetFrame(frame).Sprite is { } sprite)
        {
            Element.Sprite = sprite;
            return;
        }
        _began = null;
        Element.Alpha = 0;
        if (DisableOnEnd) Node.Active = false;
    }
}
