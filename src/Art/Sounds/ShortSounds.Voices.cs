/*
 * Makes the sounds that come from a throat: shouts and deaths of people, cries of monsters and the
 * babble of NPCs. The monster groups are built from the keys of Creatures.Monsters when the class
 * is initialised: FightCries and IdleCries ask CryOf for the family's voice and wrap it into named
 * recipes. Those are rendered only when called. Speak stands apart: it has no entry in a group,
 * takes a speaker and a line number, and composes its syllables from seeded dice.
 */
using Talveria.Art.Figures;
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

public static partial class ShortSounds
{
    /// <summary>
    /// Higher pitches go with a size below 1 and lower ones with a size above 1, so each set has
    /// different speakers. The Blow in a death is the fall of the body, timed to land just before
    /// the voice ends: at .75 of .8 seconds in "Die01".
    /// </summary>
    static readonly SoundGroup s_people = new(-24, new()
    {
        ["Interrupt01"] = () => Voice(.2, 155, 120, "ao", fall: 3),
        ["Interrupt02"] = () => Voice(.23, 145, 105, "eo", fall: 3, seed: 2),
        ["Interrupt03"] = () => Voice(.18, 170, 130, "ae", fall: 3, seed: 3),
        ["Interrupt04"] = () => Voice(.2, 290, 235, "ae", .84, fall: 3, seed: 4),
        ["Interrupt05"] = () => Voice(.24, 120, 92, "ou", 1.08, fall: 3, seed: 5),
        ["Die01"] = () => Voice(.8, 150, 75, "aou", breath: .25, seed: 6) + Blow(60, 400, 1).At(.75) * .4,
        ["Die02"] = () => Voice(.75, 285, 160, "aeu", .84, .25, seed: 7) + Blow(70, 450, 2).At(.7) * .35,
        ["Die03"] = () => Voice(.95, 115, 60, "oau", 1.08, .25, seed: 8) + Blow(55, 400, 3).At(.9) * .4,
        ["eMonsterBoom1"] = () => (Noise(.6, 6, .002, 14).LowPass(3000, 200) * 1.6 + Tone(.5, 100, 38, 5)).Drive(1.8),
        ["eMonsterBoom2"] = () => (Noise(.7, 5, .002, 15).LowPass(2400, 150) * 1.6 + Tone(.6, 85, 35, 5) + Rubble(.5).At(.1) * .5).Drive(1.8),
    });

    /// <summary>The cries of each monster family in a fight.</summary>
    static readonly SoundGroup s_beasts = new(-24, Creatures.Monsters.Keys.SelectMany(FightCries).ToDictionary());

    /// <summary>The cries of monsters that stand around. They are as quiet as steps, because a herd cries all the time.</summary>
    static readonly SoundGroup s_idleBeasts = new(-33, Creatures.Monsters.Keys.SelectMany(IdleCries).ToDictionary());

    /// <summary>The prefix of a family's sound names: "mSandEel" for "sand-eel".</summary>
    public static string VoiceOf(string family) => "m" + string.Concat(family.Split('-').Select(word => char.ToUpperInvariant(word[0]) + word[1..]));

    /// <summary>
    /// The names must be unique over all families, because ToDictionary throws on a duplicate and
    /// the class would then fail to initialise. The arguments of a cry are seconds, start pitch,
    /// end pitch and seed. For the hound, "Die" falls from 130 * 1.2 = 156 Hz to 130 * .55 = 71.5
    /// Hz.
    /// </summary>
    static IEnumerable<KeyValuePair<string, Func<Sound>>> FightCries(string family)
    {
        var name = VoiceOf(family);
        var cry = CryOf(family);
        return
        [
            new(name + "Attack1", () => cry(.4, 1.15, .95, 3) + Swing(.25, 500, 1600, 3).At(.08) * .5),
            new(name + "Attack2", () => cry(.45, 1.05, 1.25, 4) + Swing(.28, 450, 1400, 4).At(.08) * .5),
            new(name + "Hurt", () => cry(.25, 1.4, 1.1, 5)),
            new(name + "Die", () => cry(.9, 1.2, .55, 6) + Blow(60, 400, 6).At(.6) * .4),
        ];
    }

    /// <summary>
    /// Kept apart from the fight cries because loudness belongs to a whole group. The seeds 1 and 2
    /// are not used by the fight cries, which take 3 to 6.
    /// </summary>
    static IEnumerable<KeyValuePair<string, Func<Sound>>> IdleCries(string family)
    {
        var name = VoiceOf(family);
        var cry = CryOf(family);
        return
        [
            new(name + "Idle1", () => cry(.5, 1, .92, 1)),
            new(name + "Idle2", () => cry(.6, .95, 1.08, 2)),
        ];
    }

    /// <summary>
    /// Picks the voice once, and the returned function renders a cry at each call. The order of the
    /// last two cases matters: a family without its own case creaks if its "moves" setting is
    /// exactly "still", and otherwise gets the plain voice. A family that has neither its own case
    /// nor an entry in Monsters throws here. Families stretch the given seconds: the warden turns
    /// .4 into .72.
    /// </summary>
    static Func<double, double, double, int, Sound> CryOf(string family) => family switch
    {
        // from, to: pitch at the start and the end, relative to the monster's own
        "burr" => (seconds, from, to, seed) => Voice(seconds * .5, 340 * from, 340 * to, "ui", .6, .2, seed: seed).Tremolo(28, .5),
        "crab" => (seconds, from, to, seed) => Clicks(seconds, 1500 * from, 9, seed) + Noise(seconds, 3, .02, seed).BandPass(2500, 0, 2) * .3,
        "glider" => (seconds, from, to, seed) =>
            Voice(seconds, 620 * from, 620 * to, "iei", .7, .35, seed: seed).Tremolo(19, .4) + Noise(seconds, 2, .1, seed).BandPass(900, 1800, 2) * .3,
        "hound" => (seconds, from, to, seed) => (Voice(seconds * .8, 130 * from, 130 * to, "oa", 1.1, .5, seed: seed).Tremolo(36, .6) * 1.2).Drive(1.8),
        "wrecker" => (seconds, from, to, seed) =>
            (Voice(seconds * 1.2, 85 * from, 85 * to, "uou", 1.25, .6, seed: seed) + Gulp(150).At(seconds * .4) * .4).Drive(1.4),
        "jelly" => (seconds, from, to, seed) =>
            (Tone(seconds * 1.4, 440 * from, 440 * to, 2, .1).Tremolo(7, .6) + Tone(seconds * 1.4, 663 * from, 655 * to, 2.5, .15) * .5).AddReverb(.4, 1.2),
        "golem" => (seconds, from, to, seed) =>
            Rumble(seconds * 1.2, 70 * from) + Rubble(seconds) * .8 + Voice(seconds * 1.2, 60 * from, 60 * to, "uo", 1.9, .3, seed: seed) * .7,
        "warden" => (seconds, from, to, seed) =>
            (Voice(seconds * 1.8, 52 * from, 52 * to, "oau", 2.4, .5, seed: seed) * 1.4
                + Creak(seconds * 1.6, 60 * from, 80 * to) * .5 + Clicks(seconds, 500, 6, seed) * .4).Drive(1.5).AddReverb(.3, 1.4),
        "mudstilt" => (seconds, from, to, seed) =>
            (Reed(seconds * .7, 230 * from, 230 * to, 2).Tremolo(33, .8) + Clicks(seconds * .5, 900, 4, seed) * .5).BandPass(900, 1300, .8),
        "sand-eel" => (seconds, from, to, seed) =>
            Noise(seconds, 2, .08, seed).BandPass(3200 * from, 1500 * to, 2) + Voice(seconds, 105 * from, 105 * to, "im", 1.1, .9, seed: seed) * .6,
        "angler" => (seconds, from, to, seed) =>
            Gulp(140 * from) + Gulp(170 * to).At(seconds * .3) + Voice(seconds, 95 * from, 95 * to, "umo", 1.4, .3, seed: seed) * .8
                + Tone(seconds, 880 * from, 870, 3, .05) * .06,
        "mossback" => (seconds, from, to, seed) =>
            (Voice(seconds * 1.5, 68 * from, 68 * to, "ouo", 1.7, .5, seed: seed) + Creak(seconds, 80, 110) * .3).Drive(1.3),
        "drowned" => (seconds, from, to, seed) => Voice(seconds * 1.1, 112 * from, 112 * to, "aou", 1.05, .8, seed: seed)
            + Gulp(210).At(seconds * .3) * .5 + Gulp(260).At(seconds * .5) * .4,
        "figurehead" => (seconds, from, to, seed) =>
            (Voice(seconds * 1.3, 330 * from, 330 * to, "aio", .85, .2, seed: seed) + Creak(seconds, 190, 240) * .3).AddReverb(.4, 1.3),
        "strider" => (seconds, from, to, seed) => Voice(seconds, 260 * from, 260 * to, "iea", 1, .5, seed: seed).Tremolo(24, .7),
        _ when Creatures.Monsters[family].Settings.GetValueOrDefault("moves") is ["still"] =>
            (seconds, from, to, seed) => Creak(seconds, 90 * from, 110 * to) * .5 + Rubble(seconds) * .6,
        _ => (seconds, from, to, seed) => Voice(seconds, 160 * from, 160 * to, "aou", 1.2, .4, seed: seed),
    };

    /// <summary>
    /// Each click has its own slot of seconds / count and starts within the first .6 of it, since
    /// the dice give -1 to 1. The clicks are therefore uneven but keep their order. The pitch
    /// varies by up to 15 percent.
    /// </summary>
    static Sound Clicks(double seconds, double hertz, int count, int seed)
    {
        var dice = new Dice(seed);
        return Enumerable.Range(0, count)
            .Select(i => (Tone(.03, hertz * (1 + dice.Next() * .15), fall: 8, attack: .001) + Noise(.012, seed: seed + i).BandPass(hertz * 2) * .7)
                .At(seconds * (i + dice.Next() * .3 + .3) / count))
            .Mix();
    }

    /// <summary>A line of meaningless syllables in the voice of an NPC.</summary>
    public static Sound Speak(string speaker, int line)
    {
        // The pitch in hertz, the size of the speaker and the basic seconds per syllable. An
        // unlisted speaker gets the last voice, but the name still changes the dice.
        var (hertz, size, pace) = speaker switch
        {
            "Smith" => (98, 1.1, .17),
            "Healer" => (215, .86, .15),
            "Trader" => (135, 1.02, .13),
            "Keeper" => (110, 1.06, .19),
            "Teacher" => (190, .9, .18),
            "Guard" => (120, 1.04, .15),
            "Ferryman" => (92, 1.1, .22),
            "Tinker" => (225, .84, .14),
            "Friend" => (150, .98, .14),
            "Clerk" => (205, .87, .12),
            "Cutter" => (140, 1, .18),
            "Innkeeper" => (180, .9, .16),
            _ => (200, .88, .2),
        };
        var dice = new Dice(speaker.Sum(letter => letter) * 31 + line);
        var speech = new Sound([]);
        var at = 0.0;
        // The product is taken before the remainder, so even lines have 5 syllables and odd ones
        // 7.
        var count = 5 + line * 2 % 4;
        for (var i = 0; i < count; i++)
        {
            // The dice are drawn in a fixed order: three letters, the length, the pitch. Another
            // draw in between would change the rest of the line.
            var vowels = $"{OneOf("maeo")}{OneOf("aeiou")}{OneOf("mueo")}";
            var length = pace * (1.1 + dice.Next() * .3) * (i == count - 1 ? 1.7 : 1);

            // The pitch falls through a sentence, and most on its last syllable.
            var pitch = hertz * (1.06 - .16 * i / count + dice.Next() * .06);
            // A line has at most 7 syllables, so i + line * 7 gives each one a seed of its own.
            speech += Voice(length, pitch, pitch * (i == count - 1 ? .82 : 1.02), vowels, size, .12, seed: i + line * 7).At(at);
            // Syllables overlap by 8 percent, except after the middle one, where a short breath
            // follows. With a length of .18 the next starts .2556 seconds later, which leaves a
            // gap of about .08.
            at += length * .92 + (i == count / 2 ? .09 : 0);
        }
        return speech.LowPass(3600).AddReverb(.08, .5);

        // Dice.Next can return exactly 1, so the factor is a little below the length.
        char OneOf(string letters) => letters[(int)((dice.Next() + 1) / 2 * (letters.Length - .02))];
    }
}
