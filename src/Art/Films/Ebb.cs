/*
 * Computes each frame of the film from its time alone, so frames can be drawn in any order and on
 * several threads. Draw turns seconds into acts, and eased ranges of acts drive the mood colours,
 * the sea level, the ships and the camera pan. It then paints from back to front: sky, far ridges,
 * monster, ships with their ground and waves, wreck and foreground, and last a black fade. Ridge
 * draws both land and waves, and nearer layers take a larger share of the pan.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Engine;
using static Talveria.Art.Films.Reels;

namespace Talveria.Art.Films;

/// <summary>Draws a film in four acts: ships at sea, the sea drains away, the hulls become a town, and a monster rises behind it.</summary>
static class Ebb
{
    public const int Width = 1120, Height = 480;

    /// <summary>Seconds of an act, which is one bar of the music.</summary>
    public const float Act = 4.44f;

    /// <summary>The position, height and tilt of each ship after the sea has drained. Distant ships come first.</summary>
    static readonly (float X, float Foot, float Size, float Lean)[] s_ships =
        [(130, 362, 74, 7), (930, 358, 62, -9), (720, 392, 128, 6), (370, 428, 210, -7)];

    /// <summary>The brightness and volume, which fade in at the start and out at the end.</summary>
    public static float Shown(float time) => Rise(time, 0, .8f) * (1 - Rise(time, 4 * Act - 1, 4 * Act - .05f));

    public static void Draw(Painter painter, float time)
    {
        var acts = time / Act;
        // The three ranges don't overlap, so at most two moods are blended at any time.
        var mood = Mix(Mood.Tide, Mood.Gold, Rise(acts, .85f, 1.45f));
        mood = Mix(mood, Mood.Dusk, Rise(acts, 1.85f, 2.3f));
        mood = Mix(mood, Mood.Storm, Rise(acts, 2.7f, 3.3f));
        var ebb = Rise(acts, 1, 1.75f);
        var town = Rise(acts, 1.95f, 2.2f);
        // Drifts 12 pixels a second from -60, then sweeps 640 more as the last act begins, and
        // ends near 793.
        var pan = 12 * time + 640 * Rise(acts, 2.8f, 3.5f) - 60;
        var canvas = painter.Canvas;

        Sky(painter, mood, acts, pan);
        Ridge(painter, 335, 26, .12f * pan, Land(.3f));
        canvas.Translate(-pan, 0);
        OldTollen(painter, new(1500, 560 - 215 * Rise(acts, 3.05f, 3.6f)), Land(.86f), Rise(acts, 3.5f, 3.62f), time);
        // Ridge spans the image from x = 0 and takes the pan as a shift, so the canvas must be
        // back in place first.
        canvas.Translate(pan, 0);
        Ridge(painter, 356, 12, .5f * pan, Land(.48f));
        // The sea sinks from 322 to 512, which is below the image's height of 480.
        var sea = 322 + 190 * ebb;
        Wave(0, Color.Mix(mood.Horizon, mood.Sun, .35f));

        foreach (var (i, ship) in s_ships.Index())
        {
            var tint = Land(.62f + .1f * i);
            // 1 while the ship floats and 0 once it is aground. Nearer ships take longer to
            // settle.
            var afloat = 1 - Rise(acts, 1.05f, 1.3f + .1f * i);
            var reach = ship.Size * 5 / 6;
            var box = new SKRect(-reach, -ship.Size, reach, 0);
            canvas.Save();
            // Puts the origin at the ship's foot, so the later rotation pivots there. A floating
            // ship bobs 10 to 18 pixels above its resting place.
            canvas.Translate(ship.X - pan * (.6f + .13f * i), ship.Foot - afloat * (14 + 4 * MathF.Sin(1.7f * time + 2 * i)));
            // The lights come on ship by ship, from the farthest to the nearest.
            var lit = Rise(acts, 2.2f + .11f * i, 2.3f + .11f * i);
            painter.Glow(new(-reach, -reach - .3f * ship.Size, reach, reach - .3f * ship.Size), Theme.Amber.Fade(.3f * lit));
            Posters.DrawSkyline(painter, Skyline.Hull, box, tint.Fade(town), Land(.5f).Fade(town), Theme.Amber.Fade(lit));
            // Comes after the hull is drawn, so the town stands upright while only the masts sway
            // or lean.
            canvas.RotateDegrees(float.Lerp(ship.Lean, 2.5f * MathF.Sin(1.3f * time + i), afloat));
            Posters.DrawSkyline(painter, Skyline.Masts, box, tint.Fade(1 - town), Land(.5f).Fade(1 - town), Theme.Amber.Fade(afloat));
            canvas.Restore();
            // The first two ships share a ridge.
            if (i == 0) continue;
            // Uses the ship's own share of the pan, or the ground would slide under it. Drawn
            // after the ship, it hides the foot.
            Ridge(painter, ship.Foot - 4, 6, pan * (.6f + .13f * i) + 300 * i, Land(.5f + .11f * i));
            Wave(i, Color.Mix(mood.Horizon, mood.Top, .22f * i));
        }
        Posters.DrawSkyline(painter, Skyline.Ribs, SKRect.Create(1215 - 1.3f * pan, 290, 333, 200), Land(1), Land(1), Theme.Amber);
        Ridge(painter, 474, 12, 1.3f * pan, Land(1));
        Wave(4, Color.Mix(mood.Horizon, mood.Top, .88f));
        painter.Fill(SKRect.Create(Width, Height), Color.Black.Fade(1 - Shown(time)));

        Color Land(float part) => Color.Mix(mood.Horizon, mood.Dark, part);

        // Nearer rows lie lower, with higher and longer waves: row 3 starts at 322 + 63 + 8 = 393.
        // Even rows run left and odd rows run right.
        void Wave(int row, Color color) =>
            Ridge(painter, sea + 7 * row * row + (row > 0 ? 8 : 0), 1 + 2.2f * row, (row % 2 == 0 ? 40 : -30) * time + 90 * row, color, 9 - 1.4f * row);
    }

    static Mood Mix(Mood a, Mood b, float part) =>
        new(Color.Mix(a.Top, b.Top, part), Color.Mix(a.Horizon, b.Horizon, part), Color.Mix(a.Sun, b.Sun, part), Color.Mix(a.Dark, b.Dark, part));

    /// <summary>Draws the sun, which fades out, then stars, and a moon in the last act.</summary>
    static void Sky(Painter painter, Mood mood, float acts, float pan)
    {
        painter.Fill(SKRect.Create(Width, Height), mood.Horizon);
        painter.Fill(SKRect.Create(Width, 330), mood.Top, mood.Horizon);
        // The fixed seed gives the same stars in every frame. A changed order of the random calls
        // would move them all.
        var random = new Random(7);
        var night = Rise(acts, 2.1f, 2.8f);
        for (var i = 0; i < 90 && night > 0; i++)
        {
            var place = new Vector2(random.Next(Width + 60) - .05f * pan, random.Next(240));
            painter.Disc(place, .7f + random.NextSingle(), mood.Sun.Fade(night * (1 - place.Y / 260) * (.75f + .25f * MathF.Sin(14 * acts + i))));
        }
        // The sun is highest at act 0.8, at y = 150. By act 2.8 it has faded out and sunk to 490,
        // below the image.
        var sun = new Vector2(560 + 110 * acts, 150 + 85 * (acts - .8f) * (acts - .8f));
        painter.Rays(sun, 520, mood.Sun.Fade(1 - night));
        painter.Disc(sun, 54, mood.Sun.Fade(1 - night));
        painter.Disc(new(1130 - .5f * pan, 170), 118, mood.Sun.Fade(.85f * Rise(acts, 2.85f, 3.4f)));
    }

    static void Ridge(Painter painter, float foot, float height, float shift, Color color, float frequency = 1)
    {
        List<Vector2> points = [new(Width, Height + 200), new(0, Height + 200)];
        // Width must be a multiple of the step of 8, or the last point would miss the right edge.
        for (var x = 0; x <= Width; x += 8)
        {
            var along = (x + shift) * frequency / 170;
            points.Add(new(x, foot - height * (.6f * MathF.Sin(along) + .4f * MathF.Sin(2.3f * along + 1))));
        }
        painter.Polygon([.. points], color);
    }

    /// <summary>Draws Old Tollen, a giant crab that wears a ship's hull.</summary>
    static void OldTollen(Painter painter, Vector2 foot, Color color, float awake, float time)
    {
        foreach (var side in new[] { -1, 1 })
        {
            for (var leg = 0; leg < 3; leg++)
            {
                var knee = new Vector2(150 + 42 * leg, -105 + 24 * leg + 5 * MathF.Sin(2 * time + leg));
                Shape(side, new(70, -70), knee, new(knee.X + 46, 40), knee + new Vector2(-6, 24), new(70, -34));
            }
            // Opens and shuts the claw by moving its two tips in opposite directions. It stays
            // still until the monster wakes.
            var gape = 10 * awake * MathF.Sin(4 * time + side);
            Shape(side, new(90, -90), new(168, -150), new(158, -200), new(176 - gape, -262), new(190, -205),
                new(222 + gape, -246), new(218, -180), new(188, -134), new(96, -60));
            // Half of the shell. It starts at x = -1, so the two mirrored halves overlap and leave
            // no seam.
            Shape(side, new(-1, -20), new(96, -34), new(128, -96), new(104, -160), new(48, -204), new(9, -212), new(4, -276), new(-1, -276));
        }
        foreach (var side in new[] { -1, 1 })
        {
            var eye = foot + new Vector2(34 * side, -84);
            painter.Glow(SKRect.Create(eye.X - 50, eye.Y - 50, 100, 100), Theme.Amber.Fade(.5f * awake));
            // The upper corner rises with awake, so the eye opens as it lights up.
            painter.Polygon([eye + new Vector2(-15 * side, 4), eye + new Vector2(17 * side, -13 * awake), eye + new Vector2(11 * side, 9)],
                Theme.AmberHigh.Fade(awake));
        }

        void Shape(int side, params Vector2[] corners) => painter.Polygon([.. corners.Select(corner => foot + corner * new Vector2(side, 1))], color);
    }
}
