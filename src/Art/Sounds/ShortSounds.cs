/*
 * Maps the name of each short sound to a recipe and sorts the recipes into groups with a common
 * loudness. Find looks a name up across Groups and runs its recipe, which renders the sound anew.
 * The recipes combine the generators of Synth with the small helpers at the end of this class,
 * which build on each other: Anvil on Steel and Knock, Rubble on Crunch. A group only carries its
 * Decibels, and neither Find nor the recipes apply them.
 */
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

/// <summary>Sounds of one kind that are all equally loud.</summary>
public sealed record SoundGroup(double Decibels, Dictionary<string, Func<Sound>> Sounds);

/// <summary>Every short sound, by name.</summary>
public static partial class ShortSounds
{
    /// <summary>
    /// A property rather than a static field, because the groups are initialised in several parts
    /// of the class whose order C# doesn't define. A field could pick up groups that are still
    /// null. A new group is heard of only once it is listed here.
    /// </summary>
    public static IEnumerable<SoundGroup> Groups => [s_interface, s_rewards, s_steps, s_weapons, s_magic, s_people, s_beasts, s_idleBeasts, s_things];

    /// <summary>
    /// The first group that has the name wins, so names should be unique over all groups. An
    /// unknown name throws InvalidOperationException.
    /// </summary>
    public static Sound Find(string name) => Groups.First(group => group.Sounds.ContainsKey(name)).Sounds[name]();

    /// <summary>Interface sounds: dry knocks for clicks, chimes for good news, low knocks for errors.</summary>
    static readonly SoundGroup s_interface = new(-27, new()
    {
        ["iButtonClick"] = () => Tone(.05, 1250, 900, 9) + Noise(.02).BandPass(3200) * .5,
        ["iButtonMove"] = () => Tone(.035, 1700, 1500, 9) * .7 + Noise(.015).BandPass(4500) * .4,
        ["iButtonError"] = () => Knock(330) + Knock(247).At(.11),
        ["iCreateWindow"] = () => Noise(.2, 3, .06).BandPass(700, 2200, 1) + Tone(.12, 520, 760, 6) * .25,
        ["iFLogInAlert"] = () => Chime(.5, 784, 1175),
        ["iFMailAlert"] = () => Noise(.16, 2, .03).BandPass(2500, 4000, 1) * .3 + Chime(.5, 659, 880, 1319).At(.08),
        ["iFMSGAlert"] = () => Chime(.45, 880, 1319),
        ["iWhisper"] = () => Noise(.2, 3, .05).BandPass(3800, 2600, 2) * .4 + Chime(.5, 1047).At(.05),
        ["iDuelWindow"] = () => Drum(90, .4) + Steel(.6, 1400).At(.02) * .3,
        ["iDuelStart"] = () => Drum(80, .5) + Drum(80, .5).At(.22) + Horn(.9, 196, 294).At(.42) * .7,
        ["iRepair"] = () => Anvil(1250) + (Anvil(1250) * .8).At(.24) + (Anvil(1320) * .9).At(.44),
        ["SnowMine_Attack"] = () => Chime(.8, 523, 659, 784, 1047, 1319) + Noise(.7, 3, .2).HighPass(6000) * .08,
        ["SendMine_Attack"] = () => Anvil(900) * .6 + Rubble(.3),
        ["MineFail"] = () => Knock(180) + Rubble(.5).At(.04),
        ["EatApple"] = () => Bite(1) + (Bite(2) * .8).At(.17) + (Bite(3) * .5).At(.33),
        ["DrinkPotion"] = () => Gulp(300) + Gulp(340).At(.13) + Gulp(380).At(.26),
        ["BattleSoccer_1"] = () => Whistle(.5),
        ["BattleSoccer_2"] = () => Whistle(.15) + Fanfare(392, 523).At(.2) + Noise(1.6, 2, .3).BandPass(900, 1300, 1).At(.1) * .6,
        ["BattleSoccer_3"] = () => Whistle(.2) + Whistle(.2).At(.3) + Whistle(.7).At(.6),
        ["WarHorn"] = () => Horn(1.8, 98, 147),
        ["BattleVictory"] = () => Fanfare(262, 330, 392, 523),
        ["DuelVictory"] = () => Fanfare(330, 392, 523),
        ["WarDefeat"] = () => Fanfare(262, 247, 208, 196),
        ["DuelDefeat"] = () => Fanfare(262, 233, 196),
    });

    /// <summary>
    /// The chords come from the frequencies: "Jewel" strikes 2093, 2637 and 3136 Hz, a major triad,
    /// .05 seconds apart. Reverb is added to the bracketed sum, so all its layers ring in the same
    /// room.
    /// </summary>
    static readonly SoundGroup s_rewards = new(-24, new()
    {
        ["Jewel"] = () => (Bell(.7, 2093, 6) + Bell(.8, 2637, 6).At(.05) + Bell(.9, 3136, 7).At(.1)).AddReverb(.2),
        ["DropZen"] = () => Coins(4),
        ["GetItem"] = () => Noise(.09, 4, .02).BandPass(1200, 2600, 1) + Chime(.3, 988).At(.03) * .5,
        ["DropItem"] = () => Knock(210) + Noise(.08).BandPass(900) * .5,
        ["MixSuccess"] = () => (Chime(1, 587, 740, 880, 1175) + Noise(.9, 3, .3).HighPass(5000) * .1).AddReverb(.25, 1.2),
        ["MixFail01"] = () => Noise(.35, 5).BandPass(2400, 500, 1) + Steel(.4, 900) * .3,
        ["MixFail02"] = () => Tone(.6, 220, 110, 4) + Rubble(.5) * .5,
        ["AchievementUnlocked"] = () => (Fanfare(392, 523, 659) * .7 + Chime(1, 1047, 1319, 1568).At(.35) * .5).AddReverb(.25, 1.2),
        ["LevelUp"] = () => (Chime(1.2, 392, 523, 659, 784, 1047) + Horn(1, 262, 392).At(.3) * .4 + Noise(1.2, 2, .5).HighPass(5000) * .08).AddReverb(.3, 1.5),
    });

    /// <summary>Movement sounds of people and mounts.</summary>
    static readonly SoundGroup s_steps = new(-33, new()
    {
        ["pWalkGrass"] = () => Step(1400, 1, .7),
        ["pWalkSoil"] = () => Step(700, 2, .5) + Tone(.06, 95, 60, 6) * .6,
        ["pWalkSnow"] = () => Crunch(2600, .14, 3),
        ["pWStep01"] = () => Knock(150) * .6 + Step(1000, 4, .4),
        ["pWStep02"] = () => Knock(135) * .6 + Step(900, 5, .4),
        ["pSwim"] = () => Noise(.6, 2, .15, 6).BandPass(500, 1100, 1) + Gulp(260).At(.2) * .4,
        ["pHorseStep1"] = () => Hoof(190, 1),
        ["pHorseStep2"] = () => Hoof(170, 2),
        ["pHorseStep3"] = () => Hoof(205, 3),
        ["pWRun01"] = () => Paw(1),
        ["pWRun02"] = () => Paw(2),
        ["pWRun03"] = () => Paw(3),
    });

    /// <summary>
    /// Variants such as "MeleeHit1" to "MeleeHit5" differ in pitch, edge and seed, so that repeated
    /// hits don't sound alike. Shots delay their Swing by .02 seconds, so the string is heard
    /// before the flight.
    /// </summary>
    static readonly SoundGroup s_weapons = new(-23, new()
    {
        ["Skill_Weapon01"] = () => Swing(.22, 700, 2300, 1),
        ["Skill_Weapon02"] = () => Swing(.23, 600, 1900, 2),
        ["eSwingLightSword"] = () => Swing(.23, 900, 3000, 3) + Tone(.23, 420, 700, 3, .06).Tremolo(40, .5) * .3,
        ["MeleeHit1"] = () => Blow(110, 1600, 1),
        ["MeleeHit2"] = () => Blow(95, 1300, 2),
        ["MeleeHit3"] = () => Blow(125, 2100, 3) + Steel(.2, 1700) * .12,
        ["MeleeHit4"] = () => Blow(88, 1000, 4),
        ["MeleeHit5"] = () => Blow(105, 1800, 5) + Steel(.25, 1300) * .15,
        ["Bow"] = () => Pluck(.25, 130, .6) + Swing(.22, 1500, 3500, 4).At(.02) * .5,
        ["Crossbow"] = () => Knock(240) + Pluck(.2, 165, .4) + Swing(.2, 1800, 4000, 5).At(.02) * .5,
        ["Gun_Attack_MagicGun"] = () => (Noise(.35, 9).LowPass(5000, 500) * 1.4 + Tone(.25, 190, 45, 6)).Drive(2),
        ["ArrowHit"] = () => Knock(320) * .7 + Noise(.05).BandPass(2200) * .6,
        ["ShieldBlock"] = () => Steel(.45, 620) + Blow(120, 900, 6) * .6,
    });

    /// <summary>
    /// The offsets in At follow from the lengths of the layers before them. "DoorClose" creaks for
    /// .4 seconds and hits at .38, and "GateClose" rumbles for .9 and hits at .85. Change such
    /// pairs together, or the impact comes loose from the movement.
    /// </summary>
    static readonly SoundGroup s_things = new(-25, new()
    {
        ["DoorOpen"] = () => Creak(.8, 170, 260) + Knock(140),
        ["DoorClose"] = () => Creak(.4, 240, 180) * .6 + Blow(75, 500, 1).At(.38),
        ["GateOpen"] = () => Rumble(1.6, 90) + Creak(1.3, 90, 130) * .5 + Chain(1.2) * .5,
        ["GateClose"] = () => Chain(.8) * .5 + Rumble(.9, 80) + Blow(55, 400, 2).At(.85),
        ["eDownGate"] = () => Rumble(1.2, 70) + Blow(50, 600, 3).At(1) * 1.3 + Rubble(.8).At(1.02),
        ["ChaosCastleWall"] = () => Rumble(1.4, 60) + Rubble(1.2).At(.2),
        ["eLightning01"] = () => Thunder(1),
        ["eLightning02"] = () => Thunder(2),
        ["ChestOpen"] = () => Creak(.5, 260, 380) * .7 + Knock(180) + Coins(3).At(.4) * .4,
        ["Portal"] = () => (Tone(1.4, 150, 420, 2, .3).Tremolo(9, .5) + Noise(1.4, 2, .4).BandPass(600, 3000, 2) * .7).AddReverb(.4, 1.5),
        ["Firework"] = () => Swing(.6, 800, 2600, 7) * .4 + (Noise(.8, 6).LowPass(6000, 900) + Noise(.9, 4, .1).HighPass(5000).Tremolo(23, .9) * .4).At(.6),
    });

    /// <summary>
    /// The other layers follow the pitch: Knock(330) adds an overtone at 891 Hz and a click of
    /// noise around 1980 Hz.
    /// </summary>
    static Sound Knock(double hertz) => Tone(.11, hertz, hertz * .92, 7) + Tone(.06, hertz * 2.7, fall: 8) * .35 + Noise(.012).BandPass(hertz * 6) * .5;

    /// <summary>
    /// Notes start .075 seconds apart and each lasts the given time, so a chime of two notes over
    /// .5 seconds ends at .575. The overtones are shorter than the note, which makes it bright only
    /// at the start.
    /// </summary>
    static Sound Chime(double seconds, params double[] notes) =>
        notes.Select((note, i) => (Tone(seconds, note, fall: 6) + Tone(seconds * .6, note * 3, fall: 8) * .15
            + Tone(seconds * .3, note * 5.4, fall: 8) * .05).At(i * .075)).Mix();

    static Sound Steel(double seconds, double hertz) => Bell(seconds, hertz, 6) + Bell(seconds, hertz * 1.34, 7) * .6 + Noise(.02).HighPass(4000) * .3;

    /// <summary>
    /// Two tones 40 Hz apart at the start and 35 Hz at the end beat against each other, which gives
    /// the trill. Halving keeps their sum in the range of a single tone.
    /// </summary>
    static Sound Whistle(double seconds) => (Tone(seconds, 2350, 2300, 1, .02) + Tone(seconds, 2390, 2335, 1, .02)) * .5;

    static Sound Anvil(double hertz) => Steel(.3, hertz) * .6 + Knock(hertz / 5) * .5;

    /// <summary>
    /// The pitch drops from 1.6 times the given one, so Drum(90, .4) falls from 144 to 90 Hz like a
    /// struck skin.
    /// </summary>
    static Sound Drum(double hertz, double seconds) => Tone(seconds, hertz * 1.6, hertz, 6) + Noise(.03).LowPass(1500) * .5;

    /// <summary>
    /// The second note enters at .3 of the length, while the first lasts until .35, so they are
    /// tied. The whole runs to 1.05 of the given seconds, before the reverb.
    /// </summary>
    static Sound Horn(double seconds, double first, double last) =>
        (Reed(seconds * .35, first, fall: 1, attack: .05) + Reed(seconds * .75, last, fall: 1.5, attack: .05).At(seconds * .3))
            .LowPass(900, 1600).AddReverb(.35, 1.4);

    /// <summary>
    /// Notes start every .19 seconds and last .26, so they overlap. The last is held for a second:
    /// with four notes it sounds from .57 to 1.57.
    /// </summary>
    static Sound Fanfare(params double[] notes) =>
        notes.Select((note, i) => Reed(i == notes.Length - 1 ? 1 : .26, note, fall: 1.5, attack: .02).At(i * .19))
            .Mix().LowPass(1400, 2200).AddReverb(.3, 1.3);

    /// <summary>
    /// The remainder cycles through 3100, 3520 and 3940 Hz. The gain falls by .15 per coin and
    /// would turn negative from the eighth on, so the count should stay at 7 or below.
    /// </summary>
    static Sound Coins(int count) =>
        Enumerable.Range(0, count).Select(i => (Bell(.22, 3100 + i * 37 % 3 * 420, 8) * (1 - i * .15)).At(i * .055)).Mix();

    static Sound Bite(int seed) => Noise(.1, 6, seed: seed).BandPass(2600, 1500, 1) + Noise(.07, 5, seed: seed + 9).BandPass(900).At(.03);

    /// <summary>
    /// The quick rise to 1.9 times the pitch makes the sound of a bubble: Gulp(300) climbs to 570
    /// Hz in a tenth of a second.
    /// </summary>
    static Sound Gulp(double hertz) => Tone(.1, hertz, hertz * 1.9, 3, .02) + Noise(.06, 4, .02).BandPass(hertz * 3) * .15;

    // The heel, then the toe.
    static Sound Step(double hertz, int seed, double toeGain) =>
        Noise(.09, 5, .008, seed).BandPass(hertz, hertz * .7, 1) + (Noise(.08, 5, .01, seed + 20).BandPass(hertz * 1.3, 0, 1) * toeGain).At(.055);

    // Many short bursts of noise, one after the other.
    static Sound Crunch(double hertz, double seconds, int seed)
    {
        // Each burst draws its pitch, gain and delay in this order. With dice from -1 to 1 the
        // gain lies between .2 and 1 and the delay between 0 and .008 seconds. The sum starts from
        // a bed of low noise that fills the gaps.
        var dice = new Dice(seed);
        return Enumerable.Range(0, 14)
            .Select(i => (Noise(.025, 6, .001, seed + i).BandPass(hertz * (1 + dice.Next() * .4), 0, 1.5) * (.6 + dice.Next() * .4))
                .At(seconds * i / 14 + .004 * (1 + dice.Next())))
            .Aggregate(Noise(seconds, 3, .02, seed).LowPass(500) * .5, (sum, next) => sum + next);
    }

    /// <summary>
    /// The seeds are fixed, so stones of the same length fall alike. The second layer is an octave
    /// deeper, shorter and louder.
    /// </summary>
    static Sound Rubble(double seconds) => Crunch(700, seconds, 11) + Crunch(350, seconds * .8, 12) * 1.2;

    static Sound Hoof(double hertz, int seed) => Tone(.07, hertz * 2, hertz, 6) + Noise(.05, 6, .001, seed).BandPass(1100) * .8 + Tone(.05, 75, 55) * .6;

    static Sound Paw(int seed) => Tone(.07, 110 + seed * 8, 70, 5) + Noise(.08, 5, .006, seed).BandPass(800 + seed * 90, 0, 1) * .7;

    /// <summary>
    /// The loudness peaks at .55 of the length while the band sweeps. A quieter layer follows about
    /// an octave below: for 700 to 2300 Hz it moves from 350 to 1035.
    /// </summary>
    static Sound Swing(double seconds, double low, double high, int seed) =>
        Noise(seconds, 0, .01, seed).BandPass(low, high, 2.2).Envelope((0, 0), (.55, 1), (1, 0))
            + Noise(seconds, 0, .01, seed + 5).BandPass(low * .5, high * .45, 1.5).Envelope((0, 0), (.5, .5), (1, 0));

    /// <summary>
    /// Drive acts on the sum, so the thump, the edge and the dull body are distorted together as
    /// one impact.
    /// </summary>
    static Sound Blow(double hertz, double edge, int seed) =>
        (Tone(.16, hertz * 2.2, hertz, 6, .001) * 1.2 + Noise(.07, 6, .001, seed).BandPass(edge, edge * .5, .9)
            + Noise(.12, 6, .002, seed + 7).LowPass(400) * .8).Drive(1.5);

    /// <summary>
    /// The second reed starts 3 percent sharp and ends 2 percent flat, so the two cross on the way.
    /// With different tremolo rates, this gives an irregular scrape.
    /// </summary>
    static Sound Creak(double seconds, double from, double to) =>
        Reed(seconds, from, to, 1, .05).Tremolo(31, .8).BandPass(from * 6, to * 7, 3)
            + Reed(seconds, from * 1.03, to * .98, 1, .08).Tremolo(47, .7).BandPass(from * 4, to * 4, 4) * .7;

    static Sound Rumble(double seconds, double hertz) => Noise(seconds, 1.2, .15, 8).LowPass(hertz * 2.5, 0, 1.2).Tremolo(13, .4) * 3;

    /// <summary>
    /// The number of links is rounded down: 1.2 seconds give 16. The remainder visits all seven
    /// pitches from 1500 to 2280 Hz before it repeats. The divisor is 14.0 because a division of
    /// integers would put the first 14 links at zero.
    /// </summary>
    static Sound Chain(double seconds) =>
        Enumerable.Range(0, (int)(seconds * 14)).Select(i => (Bell(.1, 1500 + i * 53 % 7 * 130, 8) * .5).At(i / 14.0)).Mix();

    /// <summary>
    /// A sharp crack comes first and the long roll .05 seconds later. The seed also sets how fast
    /// the roll wavers, 8 times a second for seed 1 and 9 for seed 2.
    /// </summary>
    static Sound Thunder(int seed) =>
        (Noise(.25, 7, .001, seed).HighPass(1200) + (Noise(2.2, 3, .05, seed + 3).LowPass(900, 90) * 2.2).Tremolo(7 + seed, .5).At(.05)).AddReverb(.3, 1.8);
}
