using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>A dark gradient at the top or bottom of the screen, which makes the HUD easier to read.</summary>
sealed class Vignette : Element
{
    [InGameplayScene(Dock.Hud)] static Vignette Upper() => new(Corner.Top);
    [InGameplayScene(Dock.Hud)] static Vignette Lower() => new(Corner.Bottom);

    readonly Color _top, _bottom;

    public Vignette(Corner side)
    {
        var isUpper = side == Corner.Top;
        Height = isUpper ? 150 : 240;
        _top = isUpper ? Theme.Shade.Fade(.42f) : Theme.Shade.Transparent();
        _bottom = isUpper ? Theme.Shade.Transparent() : Theme.Shade.Fade(.46f);
        Place = Place.Along(side);
        BlocksPointer = false;
        // Drawn below the name plates.
        Order = -200;
    }

    protected override void Draw(Painter painter) => painter.Fill(Box, _top, _bottom);
}
