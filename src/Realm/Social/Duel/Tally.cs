namespace Talveria.Realm;

/// <summary>The results of a character or simulated player in the <see cref="RingFights"/>.</summary>
sealed class Tally
{
    public sealed class OfTown
    {
        public Dictionary<string, Tally> ByName { get; set; } = [];
    }

    public int Bouts { get; set; }
    public int Wins { get; set; }
    public int Cups { get; set; }

    /// <summary>The tally of a character or, without one, of the simulated player with this name.</summary>
    public static Tally Of(PracticeRealm realm, Character? character, string name)
    {
        if (character is not null) return character.GetSaved<Tally>();
        var all = realm.GetSaved<OfTown>().ByName;
        return all.TryGetValue(name, out var tally) ? tally : all[name] = new();
    }

    public void Count(bool isWon)
    {
        Bouts++;
        if (isWon) Wins++;
    }
}
