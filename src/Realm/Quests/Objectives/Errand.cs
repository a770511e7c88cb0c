using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>A step of a quest: a row of <c>QuestSteps.txt</c>, with the map mark where it can be done.</summary>
/// <param name="Material">An item that the player needs for the step.</param>
/// <param name="Source">The mark in town where the material is sold. Without a material, where the player can enter the step's map.</param>
sealed record QuestStep(int Quest, string Deed, int[] Ids, int Needed, ushort? Map = null, string Mark = "", ushort Sentence = 0,
    Thing? Material = null, string Source = "")
{
    public static ILookup<int, QuestStep> ByQuest { get; } = Catalogue.Read<QuestStep>("QuestSteps").ToLookup(static step => step.Quest);

    public Goal Goal { get; } = new(Deed, Ids, Needed, Sentence);

    /// <summary>Where the player must go next for this step.</summary>
    public (ushort? Map, string Mark) NextPlaceFor(Session player)
    {
        if (Goal.Kind == Realm.Deed.CHEST) return player.Server.Realm.Get<ChestAnswers>().FindFull(player, Map, Mark);
        var isLetIn = Source == "" || player.Character.World == Map;
        var isReady = Material is null ? isLetIn : player.Bags.Has(Material);
        return isReady ? (Map, Mark) : (World.TOWN, Source);
    }
}

/// <summary>A character's progress in a quest or in a task of the tutorial.</summary>
sealed class Errand(int quest)
{
    public int Quest { get; } = quest;
    public QuestState State { get; set; }

    /// <summary>The amount done of each step, by its index in the quest.</summary>
    public Dictionary<int, int> Amounts { get; init; } = [];

    IEnumerable<(int Place, QuestStep Step, int Amount)> Lines =>
        QuestStep.ByQuest[Quest].Select((step, place) => (place, step, Amounts.GetValueOrDefault(place)));

    /// <summary>The first unfinished step, or null.</summary>
    public QuestStep? CurrentStep() => Lines.FirstOrDefault(static line => line.Amount < line.Step.Needed).Step;

    /// <summary>
    /// Counts a deed. Returns a packet writer for each step with new progress. A talk only counts once all steps before it are done,
    /// because the talk reports them.
    /// </summary>
    public List<Action<OutPacket>> Count(Deed deed)
    {
        List<Action<OutPacket>> news = [];
        foreach (var (place, step, before) in Lines)
        {
            var amount = step.Goal.Count(before, deed);
            if (amount == before) continue;
            if (deed.Kind == Deed.TALK && CurrentStep() != step) continue;
            Amounts[place] = amount;
            news.Add(packet => packet.AddInt32(place).AddInt32(amount).AddUInt8(step.Goal.StateAt(amount)));
        }
        return news;
    }

    public void Write(OutPacket packet) => packet.AddList(Lines, line =>
        line.Step.Goal.Write(packet.AddInt32(line.Place), line.Amount, isObjective: true).AddUInt8(line.Step.Goal.StateAt(line.Amount)));
}
