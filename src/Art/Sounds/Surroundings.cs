/*
 * Renders stereo background loops of 16 seconds from seeded noise and short sounds. For each ear,
 * Loop first makes a bed of wind whose end blends into its start, then scatters birds and calls
 * over both ears, and finally adds reverb to the result. Its local functions share the dice and
 * the two ear buffers, so the order of the random draws is part of the sound.
 */
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

/// <summary>What one hears all the time in a place: loops for both ears.</summary>
public static class Surroundings
{
    const double Length = 16, Overlap = 3;

    /// <summary>
    /// Each entry renders only when it is called. The first argument seeds its noise and dice.
    /// </summary>
    public static readonly Dictionary<string, Func<float[][]>> All = new()
    {
        ["TownAir"] = () => Loop(1, wind: (260, 420, .5), birds: 5, call: seed => Effects.Shelves.First().Sounds["iRepair"]().Low(1200) * .05),
        ["FieldAir"] = () => Loop(2, wind: (320, 900, .9), birds: 11),
        ["WinterAir"] = () => Loop(3, wind: (240, 620, 1.6), birds: 0),
        ["ShoreAir"] = () => Loop(4, wind: (500, 1500, .8), birds: 4, waves: 1),
        ["RoofAir"] = () => Loop(5, wind: (120, 180, .5), birds: 0, call: _ => Noise(.02, 8).Band(2300) * .4),
        ["BattleAir"] = () => Loop(6, wind: (90, 160, 1.4), birds: 0, call: seed => Tone(.9, 62, 48, 3, .02) * .8),
        ["FireAir"] = () => Loop(7, wind: (300, 500, .8), birds: 0, flutter: 9, call: seed => Noise(.03, 7, .001, seed).Band(2600) * .9),
        ["WaterAir"] = () => Loop(8, wind: (700, 1300, 1), birds: 0, flutter: 5, call: seed => Tone(.08, 420 + seed * 37 % 300, 800, 3, .01) * .12),
    };

    static float[][] Loop(int seed, (double Low, double High, double Gain) wind, int birds, double waves = 0, double flutter = 0, Func<int, Sound>? call = null)
    {
        var dice = new Dice(seed);
        // Seeds differ between the ears and between places: place 1 uses 2 and 3, place 2 uses 4
        // and 5.
        var ears = new[] { Air(seed * 2), Air(seed * 2 + 1) };
        for (var i = 0; i < birds; i++)
            Place(Bird(seed * 40 + i) * (.05 + .03 * dice.Next()));
        for (var i = 0; call is not null && i < 14; i++)
            Place(call(seed * 50 + i) * (.6 + .4 * dice.Next()));

        // Reverb comes last, so that it covers the wind and all placed sounds.
        var (left, right) = Reverb.Wet(ears[0], ears[1], 1.5, loop: true);
        for (var i = 0; i < left.Length; i++)
        {
            ears[0][i] += left[i] * .3f;
            ears[1][i] += right[i] * .3f;
        }
        return ears;

        // Wind that swells once or twice; its end is laid over its start.
        float[] Air(int part)
        {
            var raw = (Noise(Length + Overlap, 0, 0, part).Band(wind.Low, wind.High, .8).Shiver(.19, .5) + Noise(Length + Overlap, 0, 0, part + 90).Band(wind.High, wind.Low, 1.2).Shiver(.13, .8) * .6) * wind.Gain;
            if (flutter > 0)
                raw = raw.Shiver(flutter, .5);
            if (waves > 0)
                raw += Noise(Length + Overlap, 0, 0, part + 60).Low(1400).Shiver(.125, .95) * waves;
            // Sample 0 of the loop is taken wholly from raw sample 705600, the one after the
            // loop's last, so the seam is continuous. Over 132300 samples the sine and cosine then
            // lead back to the real start. Their squares add up to 1, which keeps the loudness of
            // unrelated noise even.
            var (count, over) = (Sound.Count(Length), Sound.Count(Overlap));
            var loop = raw.Samples[..count];
            for (var i = 0; i < over; i++)
            {
                var turn = Math.PI / 2 * i / over;
                loop[i] = (float)(loop[i] * Math.Sin(turn) + raw.Samples[count + i] * Math.Cos(turn));
            }
            return loop;
        }

        void Place(Sound sound)
        {
            var at = (int)((dice.Next() + 1) / 2 * (ears[0].Length - 1));
            // The side lies within -.4 to .4, so an ear gets between .1 and .9 of the sound and
            // both together get 1.
            var side = dice.Next() * .4;
            foreach (var sample in sound.Samples)
            {
                ears[0][at] += (float)(sample * (.5 - side));
                ears[1][at] += (float)(sample * (.5 + side));
                // A sound that reaches the end goes on at the start, so the loop never cuts it
                // off.
                at = at + 1 == ears[0].Length ? 0 : at + 1;
            }
        }
    }

    static Sound Bird(int seed)
    {
        var dice = new Dice(seed);
        var pitch = 2600 + 900 * dice.Next();
        // A silent sound gives the sum something to start from; adding keeps the longer length, so
        // the song grows with each note.
        var song = Noise(.01) * 0;
        // Sings two to five notes: seed 43 leaves 3, which makes five. Notes of .11 seconds start
        // every .15, so short gaps part them.
        for (var i = 0; i < 2 + seed % 4; i++)
            song += Tone(.11, pitch * (1 + .1 * dice.Next()), pitch * (1.25 + .2 * dice.Next()), 2, .02).At(i * .15);
        return song;
    }
}
