namespace Talveria.Art.Sounds;

/// <summary>Adds all sounds to bundles. The first two letters of a sound name its bundle.</summary>
public static class SoundBundles
{
    // Loudness in decibels.
    const double MusicLevel = -21, AirLevel = -33, SpeechLevel = -26;

    public static void AddTo(ArtBook book)
    {
        foreach (var group in ShortSounds.Groups)
            foreach (var (name, make) in group.Sounds)
                book.Add(BundleOf(name), bundle => bundle.Add($"Sound/{name}.wav", SoundFile.Wav(Short(make, group.Decibels))));

        foreach (var voice in Source.Rows("Texts/tables/NpcDialogLink.txt").Where(row => row[0][0] != '#').Select(row => row[1]))
        {
            // "vSmith2" is the smith's second line.
            var speaker = voice[1..^1];
            var line = voice[^1] - '0';
            book.Add($"npc_dialog_{voice[..2].ToLowerInvariant()}", bundle =>
                bundle.Add($"Sound/NPCDialog/{voice}.wav", SoundFile.Wav(Short(() => ShortSounds.Speak(speaker, line), SpeechLevel))));
        }

        foreach (var name in Music.Names)
            book.Add(BundleOf(name), bundle => AddLong(bundle, name, Music.Play(name), MusicLevel));

        foreach (var (name, make) in Ambience.All)
            book.Add(BundleOf(name), bundle => AddLong(bundle, name, make(), AirLevel));
    }

    /// <summary>Renders a short sound at a loudness. Fades of a millisecond avoid clicks.</summary>
    public static float[] Short(Func<Sound> make, double decibels)
    {
        var samples = CutEnd(make().Samples);
        var fade = Sound.Rate / 1000;
        for (var i = 0; i < fade; i++)
        {
            samples[i] *= i / (float)fade;
            samples[^(i + 1)] *= i / (float)fade;
        }
        Loudness.Level(decibels, samples);
        return samples;
    }

    /// <summary>Removes the part at the end that is too quiet to hear, because the game does not restart a sound that still plays.</summary>
    static float[] CutEnd(float[] samples)
    {
        var audible = samples.Max(Math.Abs) / 50;
        return samples[..(Array.FindLastIndex(samples, sample => Math.Abs(sample) > audible) + 1)];
    }

    static string BundleOf(string sound) => $"sound_{sound[..2].ToLowerInvariant()}";

    static void AddLong(Bundle bundle, string name, float[][] channels, double decibels)
    {
        Loudness.Level(decibels, channels);
        bundle.Add($"Sound/{name}.ogg", SoundFile.Ogg(channels[0], channels[1]));
    }
}
