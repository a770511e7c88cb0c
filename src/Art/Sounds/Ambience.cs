/*
 * Renders stereo background loops by laying short sounds over filtered noise. Each entry of the
 * table passes its settings to one shared routine, which builds a noise channel per side, mixes
 * bird songs and calls into both at drawn positions, and adds reverb last so that it covers
 * everything. Fixed seeds drive the noise and the draws. Noise and placed sounds are both joined
 * across the end of the loop.
 */
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

/// <summary>The background sounds of places, as stereo loops.</summary>
public static class Ambience
{
    // Seconds of a loop, and of the crossfade from its end to its start.
    const double Length = 16, Overlap = 3;

    /// <summary>
    /// The entries are functions, so a lookup alone renders nothing. A call gets seed * 50 + i: in
    /// TownAir these are 50 to 63, of which the five multiples of 3 play the repair sound and the
    /// other nine a low tone.
    /// </summary>
    public static readonly Dictionary<string, Func<float[][]>> All = new()
    {
        // A smith works in the distance.
        ["TownAir"] = () => Loop(1, wind: (240, 420, .6), birds: 6,
            call: seed => seed % 3 == 0 ? ShortSounds.Find("iRepair").LowPass(1500).AddReverb(.6, 1.2) * .35 : Tone(.25, 190, 170, 6) * .12),
        ["FieldAir"] = () => Loop(2, wind: (300, 700, .8), birds: 13),
        ["WinterAir"] = () => Loop(3, wind: (260, 560, 1.6), birds: 0, call: seed => Tone(1.6, 620 + seed * 29 % 90, 700, 1, .7) * .03),
        ["ShoreAir"] = () => Loop(4, wind: (350, 800, .5), birds: 5, waves: 1),
        ["RoofAir"] = () => Loop(5, wind: (120, 180, .5), birds: 0, call: seed => Noise(.02, 8, .001, seed).BandPass(2300) * .9),
        ["BattleAir"] = () => Loop(6, wind: (90, 160, 1.2), birds: 0, call: seed => Tone(.9, 66, 48, 3, .02) * .7),
        ["FireAir"] = () => Loop(7, wind: (180, 420, .9), birds: 0, flutter: 9, calls: 90,
            call: seed => Noise(.02 + seed % 5 * .006, 7, .001, seed).BandPass(1700 + seed * 211 % 1900) * 1.6),
        ["WaterAir"] = () => Loop(8, wind: (500, 900, .7), birds: 0, flutter: 5, calls: 120,
            call: seed => Tone(.07, 380 + seed * 37 % 420, 900 + seed * 53 % 500, 3, .01) * .16),
    };

    static float[][] Loop(int seed, (double Low, double High, double Gain) wind, int birds, double waves = 0,
        double flutter = 0, int calls = 14, Func<int, Sound>? call = null)
    {
        // Birds draw from this sequence first and calls after them, so another number of birds
        // also changes the place and volume of the calls.
        var dice = new Dice(seed);
        var channels = new[] { Air(seed * 2), Air(seed * 2 + 1) };
        for (var i = 0; i < birds; i++)
            Place(Bird(seed * 40 + i) * (.16 + .09 * dice.Next()));
        for (var i = 0; call is not null && i < calls; i++)
            Place(call(seed * 50 + i) * (.6 + .4 * dice.Next()));

        var (left, right) = Reverb.Wet(channels[0], channels[1], 1.5, loop: true);
        for (var i = 0; i < left.Length; i++)
        {
            channels[0][i] += left[i] * .3f;
            channels[1][i] += right[i] * .3f;
        }
        return channels;

        // One channel of wind, and of waves if there are any.
        float[] Air(int noiseSeed)
        {
            var raw = (Gust(noiseSeed, wind.Low, wind.High, .19) + Gust(noiseSeed + 90, wind.High, wind.Low, .13)) * wind.Gain;
            if (flutter > 0)
                raw = raw.Tremolo(flutter, .5);
            if (waves > 0)
                raw += Noise(Length + Overlap, 0, 0, noiseSeed + 60).LowPass(1400).Tremolo(.125, .95) * waves;
            var count = Sound.Count(Length);
            var over = Sound.Count(Overlap);
            var loop = raw.Samples[..count];
            for (var i = 0; i < over; i++)
            {
                // At i = 0 the loop takes the sample that follows its last one, so the jump back
                // is not heard. Sine and cosine keep the power of the two unrelated stretches of
                // noise even, where a linear fade would dip in the middle.
                var turn = Math.PI / 2 * i / over;
                loop[i] = (float)(loop[i] * Math.Sin(turn) + raw.Samples[count + i] * Math.Cos(turn));
            }
            return loop;
        }

        void Place(Sound sound)
        {
            var at = (int)((dice.Next() + 1) / 2 * (channels[0].Length - 1));
            var side = dice.Next() * .4;
            foreach (var sample in sound.Samples)
            {
                channels[0][at] += (float)(sample * (.5 - side));
                channels[1][at] += (float)(sample * (.5 + side));
                // A sound that runs past the end continues at the start of the loop.
                at = at + 1 == channels[0].Length ? 0 : at + 1;
            }
        }
    }

    static Sound Gust(int seed, double from, double to, double pace) =>
        Noise(Length + Overlap, 0, 0, seed).BandPass(from, to, 1.6).LowPass(Math.Max(from, to) * 1.5).Tremolo(pace, .75);

    static Sound Bird(int seed)
    {
        var dice = new Dice(seed);
        var pitch = 2600 + 900 * dice.Next();
        var song = new Sound([]);
        // Two to five notes, for example five for seed 43. They start .15 s apart and last .11 s,
        // which leaves short gaps.
        for (var i = 0; i < 2 + seed % 4; i++)
            song += Tone(.11, pitch * (1 + .1 * dice.Next()), pitch * (1.25 + .2 * dice.Next()), 2, .02).At(i * .15);
        return song;
    }
}
