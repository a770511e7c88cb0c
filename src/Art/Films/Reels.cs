using SkiaSharp;
using Talveria.Art.Sounds;
using Talveria.Engine;

namespace Talveria.Art.Films;

/// <summary>The films: the mark that opens at the start, and the tale of the ebb.</summary>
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
            // Subtitles: from, to, and the number of the text.
            bundle.Add("Ebb.txt", string.Concat(Enumerable.Range(0, 4).Select(act => $"{Time(act + .1)}\t{Time(act + .94)}\t{act + 1}\n")));
        });

        static string Time(double acts) => TimeSpan.FromSeconds(Math.Round(acts * Ebb.Act, 1)).ToString("c");
    }

    /// <summary>From 0 to 1 between two seconds, gently at both ends.</summary>
    public static float Rise(float time, float from, float to)
    {
        var part = Math.Clamp((time - from) / (to - from), 0, 1);
        return part * part * (3 - 2 * part);
    }

    /// <summary>The star swings in like the needle of a compass.</summary>
    static void Logo(Painter painter, float time) => Posters.Mark(painter, SKRect.Create(LogoSize, LogoSize), .3f + .7f * Rise(time, 0, .5f),
        -2.4f * MathF.Cos(7 * time) * MathF.Pow(Math.Max(0, 1 - time / .95f), 2));

    /// <summary>A bar of the theme for each act, over waves that fall silent with the ebb.</summary>
    static byte[] Track()
    {
        var music = Music.Play("StartTheme");
        var waves = Surroundings.All["ShoreAir"]();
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
