using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>
/// A number of deeds of one kind, as required by quests, daily tasks, achievements and the season pass. The caller stores the
/// amount: <c>OnDeed((player, deed) => amount = goal.Count(amount, deed))</c>.
/// </summary>
/// <param name="Ids">The creatures, items or maps that count. Empty for all. The sentence names the first.</param>
/// <param name="Sentence">The id of a sentence that replaces the default one from <c>Goals.txt</c>.</param>
public sealed record Goal(string Kind, int[] Ids, int Needed, ushort Sentence = 0)
{
    /// <summary>A row of Goals.txt: the sentences for a kind of deed.</summary>
    /// <param name="Names">The type of the ids, as in <see cref="ObjectiveParam"/>, or 0 for a sentence without a name.</param>
    /// <param name="Id">The only id with these sentences, or null for all ids.</param>
    sealed record Wording(string Kind, byte Names, int? Id, ushort Objective, ushort Condition);

    static readonly List<Wording> s_wordings = Catalogue.Read<Wording>("Goals");

    /// <summary>Returns the amount after a deed. For levels this is the level itself, not a sum. If any item counts, a stack counts as one.</summary>
    public int Count(int amount, Deed deed)
    {
        if (deed.Kind != Kind) return amount;
        // Taking equipment off is a WEAR with a negative id.
        if (deed.Id < 0) return amount;
        if (Kind == Deed.LEVEL) return Math.Clamp(deed.Id, Math.Min(amount, Needed), Needed);
        if (Ids.Length > 0 && !Ids.Contains(deed.Id)) return amount;
        var countsStacks = Ids.Length == 0 && Kind is Deed.LOOT or Deed.BUY or Deed.SELL;
        return (int)Math.Min(Needed, amount + (countsStacks ? 1 : deed.Count));
    }

    /// <summary>Writes the objective, from which the client builds a sentence.</summary>
    /// <param name="amount">Null for packets without an amount.</param>
    /// <param name="isObjective">True for the sentence of quests, false for that of achievements, daily tasks and the season pass.</param>
    public OutPacket Write(OutPacket packet, int? amount, bool isObjective = false)
    {
        var wording = s_wordings.Find(Fits);
        var usual = isObjective ? wording?.Objective : wording?.Condition;
        var sentence = Sentence > 0 ? Sentence : usual;
        packet.AddUInt16(sentence ?? throw new KeyNotFoundException($"Goals.txt has no sentence for this goal of \"{Kind}\"."));
        // The name is empty, because the client looks it up by the id.
        packet.AddList(Ids.Take(1), id => packet.AddInt32(id).AddUInt8(wording?.Names ?? 0).AddString(""));
        if (amount is { } known) packet.AddInt32(Math.Min(known, Needed));
        return packet.AddInt32(Needed);
    }

    bool Fits(Wording wording)
    {
        if (wording.Kind != Kind) return false;
        if (Ids is []) return wording.Names == 0;
        return wording.Id == Ids[0] || wording is { Id: null, Names: > 0 };
    }

    public byte StateAt(int amount) => amount >= Needed ? ObjectiveData.DONE : ObjectiveData.OPEN;
}
