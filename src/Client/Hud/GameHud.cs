namespace Talveria.Client.Hud;

/// <summary>
/// Everything that always lies over the world. Each part stands directly on the screen, which gives it a layer of its own;
/// the places are those of a screen of 1920 × 1080.
/// </summary>
public sealed class GameHud : Component
{
    protected override void OnBuild()
    {
        foreach (var part in Parts()) Node.Add(part);
    }

    static Element[] Parts() =>
    [
        new Vignette(Corner.Top),
        new Vignette(Corner.Bottom),
        new MapSign { Place = Place.OnScreen(Corner.Top, 480, 222) },
        new DeathSign { Place = Place.OnScreen(Corner.Top, 480, 222) },
        new Column
        {
            Name = "Side",
            Place = Place.OnScreen(Corner.TopRight, 1656, 24),
            Width = 240,
            Gap = 12,
            Children = [new UIMiniMap(), new UIMapBoss()],
        },
        new UIPlayerFrame { Place = Place.OnScreen(Corner.Bottom, 492, 894) },
        new UIStick { Place = Place.OnScreen(Corner.BottomRight, 1692, 762) },
        new UIExperience { Place = Place.Along(Corner.Bottom) },
    ];
}
