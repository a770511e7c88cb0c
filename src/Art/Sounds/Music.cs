/*
 * Turns a text score into two channels of samples. The private constructor does the whole job:
 * tempo, bar length and chords fix the size of _left and _right, then accompaniment and melodies
 * are laid into them. Pad, Pattern, Beat and Melody read different text, but each hands finished
 * sounds to Add, which mixes them into the shared buffers. The echoes come last, because they are
 * computed from the complete dry mix.
 */
using System.Globalization;
using static Talveria.Art.Sounds.Synth;

namespace Talveria.Art.Sounds;

/// <summary>Renders the pieces of Music.txt, whose head explains the notation.</summary>
public sealed class Music
{
    static readonly Dictionary<string, List<string[]>> s_pieces = Source.Sections("Sounds/Music.txt");

    readonly float[] _left, _right;
    readonly double _secondsPerEighth;
    readonly int _eighthsPerBar;
    /// <summary>
    /// Keyed by frequency alone, although the gain is baked into each tone. That holds because the
    /// constructor passes the same pad gain for every bar.
    /// </summary>
    readonly Dictionary<double, Sound> _padTones = [];

    public static IEnumerable<string> Names => s_pieces.Keys;

    /// <summary>The left and right channel of a piece.</summary>
    public static float[][] Play(string name)
    {
        var piece = new Music(s_pieces[name]);
        return [piece._left, piece._right];
    }

    Music(List<string[]> lines)
    {
        // First throws if a setting such as "pace" or "chords" is missing. Only "drum" may be
        // absent or repeated, and its lines sound on top of each other.
        var words = lines.ToLookup(line => line[0], line => string.Join(' ', line[1..]));
        // The pace counts eighths per minute, so 150 gives .4 seconds for each.
        _secondsPerEighth = 60 / Number(words["pace"].First());
        _eighthsPerBar = int.Parse(words["bar"].First());
        var chords = words["chords"].First().Split([' ', '|'], StringSplitOptions.RemoveEmptyEntries).Select(Chord).ToArray();

        // In a loop, the echoes of the end continue at the start, so that the seam can't be heard.
        const double EchoSeconds = 2.4;
        var isLoop = !words.Contains("end");
        // Reverb derives its feedback from the same EchoSeconds, in which an echo falls to a
        // thousandth or less. A piece with an end therefore gets that much room after its last
        // bar.
        var secondsToRingOut = isLoop ? 0 : EchoSeconds;
        _left = new float[Sound.Count(chords.Length * _eighthsPerBar * _secondsPerEighth + secondsToRingOut)];
        _right = new float[_left.Length];

        for (var bar = 0; bar < chords.Length; bar++)
        {
            Pad(bar, chords[bar], Number(words["pad"].First()));
            Pattern(words["harp"].First(), bar, chords[bar], (i, hertz) => Pluck(1.8, hertz, .8, i + 1) * .5, .35);
            // The bass reads its digits like the harp but sounds an octave lower. A side of 0
            // keeps it in the centre, whatever sign Pattern gives it.
            Pattern(words["bass"].First(), bar, chords[bar],
                (i, hertz) => Pluck(1.6, hertz / 2, .9, i + 1) * .6 + Tone(1.2, hertz / 2, fall: 4, attack: .01) * .25, 0);
            foreach (var pattern in words["drum"])
                Beat(pattern, bar);
        }

        foreach (var line in lines)
        {
            // Voice returns null for settings such as "pace", which skips them here. A melody line
            // holds the voice, its first bar counted from 1, and then the notes.
            if (Voice(line[0]) is { } voice)
                Melody(string.Join(' ', line[2..]), int.Parse(line[1]) - 1, voice.Play, voice.Side);
        }

        // Wet returns new arrays, so the loop below can add to the dry channels in place without
        // feeding echoes back into the reverb.
        var (left, right) = Reverb.Wet(_left, _right, EchoSeconds, isLoop);
        for (var i = 0; i < _left.Length; i++)
        {
            _left[i] += left[i] * .4f;
            _right[i] += right[i] * .4f;
        }
    }

    /// <summary>
    /// A positive side lies to the right. Bells and lute ignore the length of the note and ring for
    /// a fixed time.
    /// </summary>
    static (Func<double, double, Sound> Play, double Side)? Voice(string name) => name switch
    {
        "flute" => ((seconds, hertz) => Woodwind(seconds, hertz, .12, .06) * .34, .2),
        "reed" => ((seconds, hertz) => Woodwind(seconds, hertz, .5, .03) * .26, -.2),
        "horn" => ((seconds, hertz) => (Reed(seconds + .1, hertz, fall: 1, attack: .04) * .2).LowPass(1100, 900), -.15),
        "bells" => ((_, hertz) => Bell(2.2, hertz, 5) * .13, .4),
        "lute" => ((_, hertz) => Pluck(1.8, hertz, .6, 7) * .6, .15),
        _ => null,
    };

    void Melody(string notes, int bar, Func<double, double, Sound> play, double side)
    {
        foreach (var measure in notes.Split('|'))
        {
            var at = 0;
            foreach (var note in measure.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            {
                // Each dash adds an eighth, so "c5--" lasts three. A rest is a lone dot, and a
                // longer one takes several dots.
                var length = 1 + note.Count(letter => letter == '-');
                if (note != ".")
                    Add(play(length * _secondsPerEighth, Hertz(note.TrimEnd('-'))), bar * _eighthsPerBar + at, side);
                at += length;
            }
            // A bar of the wrong length would shift its notes against the chords, so it stops the
            // rendering.
            if (at != _eighthsPerBar)
                throw new FormatException($"the bar \"{measure.Trim()}\" has {at} eighths instead of {_eighthsPerBar}");
            bar++;
        }
    }

    void Beat(string pattern, int bar)
    {
        for (var i = 0; i < _eighthsPerBar; i++)
        {
            // The pattern needs a character for each eighth of the bar, or the index runs out of
            // range. An "x" is a strong beat, and other characters except the dot are weak ones.
            if (pattern[i] == '.')
                continue;
            var drum = Tone(.35, 130, 72, 6) + Noise(.04, seed: i + 1).LowPass(1300) * .5;
            Add(drum * (pattern[i] == 'x' ? .6 : .3), bar * _eighthsPerBar + i, .1);
        }
    }

    // Each digit is an index into the chord's tones, from the lowest up. Digits beyond the last tone continue an octave higher.
    void Pattern(string pattern, int bar, double[] chord, Func<int, double, Sound> play, double side)
    {
        for (var i = 0; i < _eighthsPerBar; i++)
        {
            if (pattern[i] == '.')
                continue;
            // With three tones, digit 4 gives index 1 and a shift by 1: the middle tone, an octave
            // up.
            var tone = pattern[i] - '0';
            // Even eighths go to one side and odd ones to the other, so a harp with side .35
            // starts at -.35, on the left.
            Add(play(i, chord[tone % chord.Length] * (1 << tone / chord.Length)), bar * _eighthsPerBar + i, side * (i % 2 * 2 - 1));
        }
    }

    // Adds a chord of strings that fades in and overlaps with the next bar.
    void Pad(int bar, double[] chord, double gain)
    {
        // The extra quarter of a bar is the overlap in which this chord fades out under the next.
        var seconds = _eighthsPerBar * _secondsPerEighth * 1.25;
        foreach (var (i, hertz) in chord.Index())
        {
            // Two slightly detuned copies beat against the main wave. At 220 Hz they are .88 Hz
            // above and .77 Hz below it.
            if (!_padTones.TryGetValue(hertz, out var tone))
                _padTones[hertz] = tone = (Saw(seconds, hertz) + Saw(seconds, hertz * 1.004) * .5 + Saw(seconds, hertz * .9965) * .4)
                    .LowPass(460, 600).Envelope((0, 0), (.25, 1), (.75, 1), (1, 0)) * (gain * .09);
            Add(tone, bar * _eighthsPerBar, i * .5 - .5);
        }
    }

    static Sound Saw(double seconds, double hertz)
    {
        var samples = new float[Sound.Count(seconds)];
        var step = hertz / Sound.Rate;
        // The wave is zero at phase .5, so the tone starts without a click.
        var phase = .5;
        for (var i = 0; i < samples.Length; i++)
        {
            samples[i] = (float)(2 * phase - 1 + Smoothing(phase));
            phase = phase + step >= 1 ? phase + step - 1 : phase + step;
        }
        return new(samples);

        // Smooths the jump of the wave over one sample on each side (PolyBLEP), to avoid aliasing.
        double Smoothing(double at)
        {
            // Just after the jump the wave is -1 and this adds 1. Just before it the wave is 1 and
            // the other branch subtracts 1, so both sides meet at zero.
            var behind = 1 - at / step;
            if (at < step) return behind * behind;
            var before = (at - 1) / step + 1;
            return at > 1 - step ? -before * before : 0;
        }
    }

    // A flute or reed with a soft attack, some breath noise, and vibrato on long notes.
    static Sound Woodwind(double seconds, double hertz, double edge, double breath)
    {
        // The added .12 seconds hold most of the .14 second fade-out, so a note overlaps the next
        // one.
        var samples = new float[Sound.Count(seconds + .12)];
        double phase = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            var time = i / (double)Sound.Rate;
            // The phase is summed step by step because the vibrato changes the frequency.
            // Multiplying time by the current frequency would make the wave jump.
            phase += hertz * (1 + .004 * Math.Min(1, time / .6) * Math.Sin(2 * Math.PI * 5.1 * time)) / Sound.Rate;
            var turn = 2 * Math.PI * phase;
            samples[i] = (float)((Math.Sin(turn) + edge * .6 * Math.Sin(2 * turn) + edge * .5 * Math.Sin(3 * turn))
                * Math.Min(1, time / .07) * Math.Min(1, (samples.Length - i) / (Sound.Rate * .14)));
        }
        return new Sound(samples) + Noise(seconds, 1, .05).BandPass(hertz * 2, 0, 3) * breath;
    }

    void Add(Sound sound, int eighth, double side)
    {
        // The squares of both gains add up to 1, so a sound keeps its power wherever it is placed.
        // The side must stay between -1 and 1, or a root becomes NaN.
        var left = (float)Math.Sqrt(.5 - side / 2);
        var right = (float)Math.Sqrt(.5 + side / 2);
        // Computed from the start of the piece each time, so rounding errors don't add up over the
        // bars.
        var at = Sound.Count(eighth * _secondsPerEighth);
        foreach (var sample in sound.Samples)
        {
            // Tails that pass the end continue at the start. This also applies to a piece with an
            // end, so its last sounds must fit into the room left for the echoes.
            at = at >= _left.Length ? at - _left.Length : at;
            _left[at] += sample * left;
            _right[at++] += sample * right;
        }
    }

    /// <summary>The frequencies of a chord such as "Dm" or "G/B", from the lowest up. Its bass lies in octave 3.</summary>
    static double[] Chord(string name)
    {
        var parts = name.Split('/');
        var minor = parts[0].EndsWith('m');
        var root = Key(parts[0].TrimEnd('m') + "3");
        int[] keys = [root, root + (minor ? 3 : 4), root + 7];
        var bass = parts.Length > 1 ? Key(parts[1] + "3") : root;
        // Moves each tone into the octave that starts at the bass. For "G/B" the keys 55, 59 and
        // 62 with bass 59 become 67, 59 and 62, sorted to 59, 62, 67.
        return [.. keys.Select(key => bass + (key - bass + 12) % 12).Order().Select(Pitch)];
    }

    static double Hertz(string note) => Pitch(Key(note));

    /// <summary>
    /// Key 69 is the A of 440 Hz and 12 keys make an octave, so key 57 gives 220 Hz.
    /// </summary>
    static double Pitch(int key) => 440 * Math.Pow(2, (key - 69) / 12.0);

    // The MIDI number of a note such as "c#5" or "bb4". The index of a letter in the string is its distance from C in semitones.
    static int Key(string note) =>
        "c d ef g a b".IndexOf(char.ToLowerInvariant(note[0])) + (note[1..^1] switch { "#" => 1, "b" => -1, _ => 0 }) + 12 * (note[^1] - '0' + 1);

    static double Number(string text) => double.Parse(text, CultureInfo.InvariantCulture);
}
