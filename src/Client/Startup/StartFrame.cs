/*
 * Paints the decoration of the start screens. StartFrame arranges two gradients, the logo and the
 * title; Shade and GameTitle override Draw to add their effects, and GameLogo switches from a
 * still picture to a video once that is running.
 */
using SkiaSharp;
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>The shading, logo and title that the start screens share.</summary>
public sealed class StartFrame : Composite
{
    /// <summary>
    /// The canvas lets the pointer through, so that it does not take clicks meant for the controls
    /// of the screen it decorates.
    /// </summary>
    protected override Element Layout() => new Canvas
    {
        BlocksPointer = false,
        Children =
        [
            new Shade(Theme.Dusk.Fade(.84f), Theme.Dusk.Transparent(), across: true) { Width = 960, Place = Place.Along(Corner.Left) },
            new Shade(Theme.Dusk.Transparent(), Theme.Dusk.Fade(.50f)) { Height = 210, Place = Place.Along(Corner.Bottom) },
            new GameLogo { Size = (78, 78), Place = Place.OnScreen(Corner.Left, 150, 144) },
            new GameTitle(Edition.ProductName) { Place = Place.OnScreen(Corner.Left, 147, 237) },
        ],
    };
}

/// <summary>A colour gradient that keeps text legible over the scene.</summary>
public sealed class Shade(Color first, Color last, bool across = false) : Element
{
    protected override void Draw(Painter painter) => painter.Fill(Box, first, last, across: across);
}

/// <summary>The name of the game, large and with a soft shadow.</summary>
public sealed class GameTitle : Label
{
    public GameTitle(string name) : base(name) => Look = Look.GameTitle;

    /// <summary>
    /// Room for the shadow outside the label's box. A blur of 8 fades out after about 3 × 8 = 24,
    /// and the downward offset of 3 makes that 27, which fits into 36.
    /// </summary>
    protected override float DrawOverflow => 36;

    protected override void Draw(Painter painter)
    {
        var scale = painter.Scale;
        using var shadow = SKImageFilter.CreateDropShadow(0, 3 * scale, 8 * scale, 8 * scale, Theme.Void.Fade(.75f));
        using var paint = new SKPaint { ImageFilter = shadow };
        // The text goes into a layer of its own, and the shadow is made from the finished layer
        // when RestoreToCount closes it. Filter and paint must therefore live until then, which
        // the using declarations ensure.
        var saved = painter.Canvas.SaveLayer(paint);
        base.Draw(painter);
        painter.Canvas.RestoreToCount(saved);
    }
}

public sealed class GameLogo : Stack
{
    [Gallery] static GameLogo Sample() => new() { UseAnim = true, Size = (156, 156) };

    /// <summary>
    /// Stays false until the video reports its start, so the still logo is drawn while the video
    /// loads, and also if it never starts.
    /// </summary>
    bool _isVideo;

    /// <summary>Replaces the image by a video if there is one.</summary>
    public bool UseAnim { get; init; }

    protected override void OnCreate()
    {
        if (!UseAnim) return;
        var video = Add(new StreamVideo(AssetBundleID.BUILT_IN, SceneLoader.TenantDatabase.LogoVideoClip));
        Listen(video.OnStarted, () => Change(ref _isVideo, true));
    }

    protected override void Draw(Painter painter)
    {
        if (!_isVideo) Posters.DrawLogo(painter, Box);
    }
}
