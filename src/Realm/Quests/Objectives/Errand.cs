using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>An objective of a quest, with the map mark where it can be done.</summary>
/// <param name="Material">An item that the player needs for the chore.</param>
/// <param name="Source">The mark in town where the material is sold. Without a material, where the player can enter the chore's map.</param>
sealed record QuestStep(int Quest, string Deed, int[] Ids, int Needed, ushort? Map = null, string Mark = "", ushort Sentence = 0,
    Thing? Material = null, string Source = "")
{
    public static ILookup<int, QuestStep> ByQuest { get; } = Catalogue.Read<QuestStep>("Chores").ToLookup(static chore => chore.Quest);

    public Goal Goal { get; } = new(Deed, Ids, Needed, Sentence);

    /// <summary>Where the player must go next for this chore.</summary>
    public (ushort? Map, string Mark) NextPlaceFor(Session player)
    {
        if (Goal.Kind == Realm.Deed.CHEST) return player.Server.Realm.Get<ChestAnswers>().FindFull(player, Map, Mark);
        var isLetIn = Source == "" || player.Character.World == Map;
        var isReady = Material is null ? isLetIn : player.Bags.Has(Material);
        return isReady ? (Map, Mark) : (World.TOWN, Source);
    }
}

/// <summary>A character's progress in a quest or in a step of the tutorial.</summary>
sealed class Errand(int quest)
{
    public int Quest { get; } = quest;
    public QuestState State { get; set; }

    /// <summary>The amount done of each chore, by its index in the quest.</summary>
    public Dictionary<int, int> Amounts { get; init; } = [];

    IEnumerable<(int Place, QuestStep Chore, int Amount)> Lines =>
        QuestStep.ByQuest[Quest].Select((chore, place) => (place, chore, Amounts.GetValueOrDefault(place)));

    /// <summary>The first unfinished chore, or null.</summary>
    public QuestStep? CurrentStep() => Lines.FirstOrDefault(static line => line.Amount < line.Chore.Needed).Chore;

    /// <summary>
    /// Counts a deed. Returns a packet writer for each chore with new progress. A talk only counts once all chores before it are done,
    /// because the player reports them with it.
    /// </summary>
    public List<Action<OutPacket>> Count(Deed deed)
    {
        List<Action<OutPacket>> news = [];
        foreach (var (place, chore, before) in Lines)
        {
            var amount = chore.Goal.Count(before, deed);
            if (amount == before) continue;
            if (deed.Kind == Deed.TALK && CurrentStep() != chore) continue;
            Amounts[place] = amount;
            news.Add(packet => packet.AddInt32(place).AddInt32(amount).AddUInt8(chore.Goal.StateAt(amount)));
        }
        return news;
    }

    public void Write(OutPacket packet) => packet.AddList(Lines, line =>
        line.Chore.Goal.Write(packet.AddInt32(line.Place), line.Amount, isObjective: true).AddUInt8(line.Chore.Goal.StateAt(line.Amount)));
}
