/*
 * Holds the recipes for spells, magical hits and the reaper, as one group that ShortSounds.Groups
 * passes on. Each recipe is a function that layers noise, tones and voices, and nothing is
 * rendered until it is called. Roar and Glass build the textures that several recipes share, and
 * the other helpers, such as Blow, Gulp and Rubble, belong to the same partial class.
 */
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

public static partial class ShortSounds
{
    /// <summary>
    /// Brackets decide what an effect covers: in "FireBurst", Drive acts on the noise and the tone,
    /// while the Roar is added after it. "Poison" scatters its bubbles with a remainder: i * 67 % 5
    /// runs 0, 2, 4, 1, 3, so the pitches are 210, 300, 390, 255, 345 and then repeat.
    /// </summary>
    static readonly SoundGroup s_magic = new(-23, new()
    {
        ["Fire"] = () => Roar(.45, 1),
        ["FireBurst"] = () => (Noise(.5, 6, .004, 2).LowPass(4000, 300) * 1.6 + Tone(.35, 120, 50, 5)).Drive(1.5) + Roar(.7, 3) * .4,
        ["Iceblast"] = () => (Glass(.7, 1) + Noise(.5, 4, .02, 4).HighPass(3500) * .4 + Tone(.3, 300, 90) * .4).AddReverb(.25),
        ["Ice"] = () => (Glass(.5, 2) + Noise(.35, 3, .05, 5).BandPass(5000, 2500, 1) * .4).AddReverb(.2),
        ["Lightning"] = () =>
            (Noise(.3, 4, .001, 6).HighPass(1800).Tremolo(61, .8) + Reed(.25, 95, 60, 4, .002) * .5 + Noise(.5, 4, .03, 7).LowPass(700, 150)).Drive(1.6),
        ["Poison"] = () => Enumerable.Range(0, 7).Select(i => Gulp(210 + i * 67 % 5 * 45).At(i * .085)).Mix()
            + Noise(.7, 2, .1, 8).BandPass(900, 500, 1) * .4,
        ["Wind"] = () => Noise(.9, 0, .1, 9).BandPass(400, 1700, 2.5).Envelope((0, 0), (.6, 1), (1, 0)).Tremolo(6, .3),
        ["Water"] = () => Noise(.8, 2, .08, 10).BandPass(1600, 500, 1) + Gulp(200).At(.25) + Gulp(260).At(.4) * .7,
        ["Earth"] = () => Rumble(.9, 75) + Rubble(.7).At(.08) + Blow(55, 500, 9),
        ["Dark"] = () =>
            (Tone(1, 140, 70, 2, .15).Tremolo(17, .6) + Voice(.9, 90, 70, "uo", 1.6, .5) * .6 + Noise(.9, 2, .2, 11).BandPass(700, 300, 2) * .5)
                .AddReverb(.35, 1.4),
        ["Heal"] = () => (Chime(1, 523, 784, 1047) * .7 + Tone(1, 262, 392, 2, .2) * .3 + Noise(.9, 2, .3, 12).HighPass(5500) * .08).AddReverb(.35, 1.4),
        ["Buff"] = () => (Tone(.7, 294, 440, 2, .1) + Tone(.7, 441, 660, 2, .15) * .6 + Chime(.6, 880).At(.3) * .4).AddReverb(.3),
        ["Curse"] = () => Tone(.55, 311, 185, 2, .08).Tremolo(11, .6) + Tone(.55, 330, 196, 2, .08) * .6,
        ["Teleport"] = () => (Tone(.5, 300, 1600, 2, .05) * .5 + Noise(.5, 2, .15, 13).BandPass(800, 6000, 2)).AddReverb(.35, 1.2),
        ["Summon"] = () => (Voice(.9, 130, 195, "oua", 1.2, .4) * .5 + Tone(1, 98, 147, 2, .3) + Chime(.8, 587, 880).At(.5) * .4).AddReverb(.4, 1.5),
        ["MagicShot"] = () => Tone(.28, 900, 300, 4) * .6 + Swing(.25, 1200, 2600, 8) * .6,
        ["MagicHit"] = () => Blow(130, 2400, 10) * .7 + Glass(.3, 3) * .3,
        ["Rage_Buff_1"] = () => (Voice(.7, 120, 95, "aoa", 1.4, .3) + Drum(70, .5) * .7).Drive(1.6),
        ["Rage_Buff_2"] = () => (Voice(.9, 135, 100, "oao", 1.5, .35, seed: 2) + Drum(65, .6) * .7).Drive(1.7),
        ["ReaperAppear"] = () => (Tone(1.3, 60, 110, 1.5, .4) + Voice(1.2, 75, 95, "uou", 1.8, .7) * .7 + Steel(.9, 700).At(.8) * .2).AddReverb(.45, 1.8),
        ["Reaperdisappear"] = () => (Tone(1.1, 110, 50, 2, .1) + Voice(1, 95, 65, "ou", 1.8, .8) * .7).AddReverb(.45, 1.8),
        ["ReaperAttack1"] = () => Swing(.4, 350, 1500, 11) + Steel(.4, 520).At(.15) * .2,
        ["ReaperAttack2"] = () => Swing(.45, 300, 1300, 12) + Steel(.4, 480).At(.18) * .2,
        ["ReaperAttack3"] = () => Swing(.5, 280, 1700, 13) + Blow(70, 900, 12).At(.25),
    });

    /// <summary>
    /// The seed is shifted by 30 for the second noise, so that the two layers don't share one. The
    /// faster tremolo on the higher band makes the flicker above the slow, deep layer.
    /// </summary>
    static Sound Roar(double seconds, int seed) =>
        Noise(seconds, 1.5, .08, seed).LowPass(900, 500, 1).Tremolo(9, .4) * 1.6
            + Noise(seconds, 1.5, .05, seed + 30).BandPass(1800, 1200, 1).Tremolo(27, .8) * .5 + Crunch(3200, seconds * .9, seed) * .35;

    /// <summary>
    /// The remainder keeps the pitches from 1900 to below 4500 Hz in a scattered order: seed 1
    /// starts with 2171, 2784, 3397, 4010, 2023. The ninth splinter starts at .36 of the length and
    /// rings for .6, so the bells end within the given seconds.
    /// </summary>
    static Sound Glass(double seconds, int seed) =>
        Enumerable.Range(0, 9).Select(i => (Bell(seconds * .6, 1900 + (i * 613 + seed * 271) % 2600, 8) * (.7 - i * .05)).At(i * seconds * .045))
            .Mix();
}
