using SkiaSharp;
using Talveria.Art.Sounds;
using Talveria.Engine;

namespace Talveria.Art.Films;

/// <summary>Adds the films: the animated logo, and the cinematic "Ebb" with its sound and subtitles.</summary>
public static class Reels
{
    const int LogoSize = 312;

    public static void AddTo(ArtBook book)
    {
        book.Add("built_in", bundle => bundle.Add("LogoFilm.webp", FilmFile.Webp(LogoSize, LogoSize, seconds: 1, frameTime: 33, quality: 92, Logo)));
        book.Add("cinematic_ebb", bundle =>
            bundle.Add("Ebb.webp", FilmFile.Webp(Ebb.Width, Ebb.Height, 4 * Ebb.Act, frameTime: 50, quality: 88, Ebb.Draw)));
        book.Add("cinematic_ebb", bundle =>
        {
            bundle.Add("Ebb.ogg", Track());
            // Subtitles: start, end, and the id of the text.
            bundle.Add("Ebb.txt", string.Concat(Enumerable.Range(0, 4).Select(act => $"{Time(act + .1)}\t{Time(act + .94)}\t{act + 1}\n")));
        });

        static string Time(double acts) => TimeSpan.FromSeconds(Math.Round(acts * Ebb.Act, 1)).ToString("c");
    }

    /// <summary>Eases from 0 to 1 between two times.</summary>
    public static float Rise(float time, float from, float to)
    {
        var part = Math.Clamp((time - from) / (to - from), 0, 1);
        return part * part * (3 - 2 * part);
    }

    /// <summary>Draws the logo, which grows and swings like the needle of a compass.</summary>
    static void Logo(Painter painter, float time) => Posters.DrawLogo(painter, SKRect.Create(LogoSize, LogoSize), .3f + .7f * Rise(time, 0, .5f),
        -2.4f * MathF.Cos(7 * time) * MathF.Pow(Math.Max(0, 1 - time / .95f), 2));

    /// <summary>The start theme, with the sound of waves until the sea has drained.</summary>
    static byte[] Track()
    {
        var music = Music.Play("StartTheme");
        var waves = Ambience.All["ShoreAir"]();
        var count = Sound.Count(4 * Ebb.Act);
        Loudness.Level(-21, music);
        Loudness.Level(-26, waves);
        return SoundFile.Ogg(Ear(0), Ear(1));

        float[] Ear(int side) => [.. Enumerable.Range(0, count).Select(i =>
        {
            var time = (float)i / Sound.Rate;
            return (music[side][i] + waves[side][i % waves[side].Length] * (1 - Rise(time, Ebb.Act, 1.7f * Ebb.Act))) * Ebb.Shown(time);
        })];
    }
}
