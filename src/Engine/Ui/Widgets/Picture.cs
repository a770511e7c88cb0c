using System.Numerics;

namespace Talveria.Engine;

/// <summary>Shows a sprite.</summary>
public class Picture : Element
{
    public Picture(Sprite? sprite = null) => Sprite = sprite;

    public Sprite? Sprite
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Relayout();
            Redraw();
            SpriteChanged?.Invoke();
        }
    }

    /// <summary>Raised when the sprite changes, for example after its download.</summary>
    public Action? SpriteChanged { get; set; }

    /// <summary>The colour by which the sprite is multiplied.</summary>
    public Color Color { get; set => Change(ref field, value); } = Color.White;

    public bool KeepsAspectRatio { get; set => Change(ref field, value); } = true;
    public bool FlipX { get; set => Change(ref field, value); }

    /// <summary>Whether enlarged pixels keep hard edges, as in guild emblems.</summary>
    public bool IsPixelArt { get; set => Change(ref field, value); }
    public bool IsGrey { get; set => Change(ref field, value); }
    public float Corner { get; set => Change(ref field, value); }

    protected override Vector2 MeasureContent(Vector2 room) => Sprite is null ? Vector2.Zero : new(Sprite.Width, Sprite.Height);

    protected override void Draw(Painter painter)
    {
        if (Sprite is null) return;
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        if (Corner > 0) painter.ClipTo(Box, Corner);
        painter.Sprite(Sprite, Box, Color, KeepsAspectRatio, FlipX, IsPixelArt, IsGrey);
        canvas.RestoreToCount(saved);
    }
}

/// <summary>An icon in one colour.</summary>
public class Glyph : Element
{
    public Glyph(Icon icon, float size = 24)
    {
        Icon = icon;
        Size = (size, size);
    }

    public Icon Icon { get; set => Change(ref field, value); }
    public Color Color { get; set => Change(ref field, value); } = Theme.Ash;

    protected override void Draw(Painter painter) => painter.DrawIcon(Icon, Box, Color);
}

/// <summary>Shows the image of its own camera. This is a separate layer, so it covers everything that the parent layer draws.</summary>
public class CameraView : Element
{
    public CameraView() => OwnLayer = true;

    public CameraPicture? Picture { get; set; }
}
