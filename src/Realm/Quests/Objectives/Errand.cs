using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>One of the things that a quest asks for, and the mark of a map at which it is done.</summary>
/// <param name="Material">A thing without which the chore cannot be done.</param>
/// <param name="Source">The mark in town where the material is sold, or else where the player is let in to the map of the chore.</param>
sealed record Chore(int Quest, string Deed, int[] Ids, int Needed, ushort? Map = null, string Mark = "", ushort Sentence = 0,
    Thing? Material = null, string Source = "")
{
    public static ILookup<int, Chore> ByQuest { get; } = Catalogue.Read<Chore>("Chores").ToLookup(static chore => chore.Quest);

    public Goal Goal { get; } = new(Deed, Ids, Needed, Sentence);

    /// <summary>Where the next step can be taken.</summary>
    public (ushort? Map, string Mark) PlaceFor(Session player)
    {
        if (Goal.Kind == Realm.Deed.CHEST) return player.Server.Realm.Get<ChestAnswers>().Full(player, Map, Mark);
        var isLetIn = Source == "" || player.Character.World == Map;
        var isReady = Material is null ? isLetIn : player.Bags.Has(Material);
        return isReady ? (Map, Mark) : (World.TOWN, Source);
    }
}

/// <summary>How far a character has come with a quest, or with one of the first steps.</summary>
sealed class Errand(int quest)
{
    public int Quest { get; } = quest;
    public QuestState State { get; set; }

    /// <summary>How much of each chore is done, by its place in the quest.</summary>
    public Dictionary<int, int> Amounts { get; init; } = [];

    IEnumerable<(int Place, Chore Chore, int Amount)> Lines =>
        Chore.ByQuest[Quest].Select((chore, place) => (place, chore, Amounts.GetValueOrDefault(place)));

    /// <summary>The first thing that is still to do.</summary>
    public Chore? Next() => Lines.FirstOrDefault(static line => line.Amount < line.Chore.Needed).Chore;

    /// <summary>
    /// Counts a deed. Returns a writer of the news for each chore that has come further. A talk counts only when its turn has come, because
    /// it reports what was done before.
    /// </summary>
    public List<Action<OutPacket>> Count(Deed deed)
    {
        List<Action<OutPacket>> news = [];
        foreach (var (place, chore, before) in Lines)
        {
            var amount = chore.Goal.Count(before, deed);
            if (amount == before) continue;
            if (deed.Kind == Deed.TALK && Next() != chore) continue;
            Amounts[place] = amount;
            news.Add(packet => packet.AddInt32(place).AddInt32(amount).AddUInt8(chore.Goal.StateAt(amount)));
        }
        return news;
    }

    public void Write(OutPacket packet) => packet.AddList(Lines, line =>
        line.Chore.Goal.Write(packet.AddInt32(line.Place), line.Amount, isObjective: true).AddUInt8(line.Chore.Goal.StateAt(line.Amount)));
}
