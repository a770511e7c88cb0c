using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>
/// So many deeds of a kind, for whoever asks for them: quests, tasks of the day, achievements, the season pass. The asker keeps
/// the amount: <c>Done((player, deed) => amount = goal.Count(amount, deed))</c>.
/// </summary>
/// <param name="Ids">The creatures, items or maps that count; with none, all do. The sentence names the first.</param>
/// <param name="Sentence">The id of a sentence of its own, in place of the one that <c>Goals.txt</c> has for its kind.</param>
public sealed record Goal(string Kind, int[] Ids, int Needed, ushort Sentence = 0)
{
    /// <summary>A row of Goals.txt: the sentences for a kind of deed.</summary>
    /// <param name="Names">What the ids stand for, as in <see cref="ObjectiveParam"/>; 0 for a sentence that names nothing.</param>
    /// <param name="Id">The only id that has these sentences; none if all have them.</param>
    sealed record Wording(string Kind, byte Names, int? Id, ushort Objective, ushort Condition);

    static readonly List<Wording> s_wordings = Catalogue.Read<Wording>("Goals");

    /// <summary>The amount after a deed. Levels are reached and not added up; where any item counts, a pile counts as one.</summary>
    public int Count(int amount, Deed deed)
    {
        if (deed.Kind != Kind) return amount;
        // Taking a piece of gear off is a WEAR, too.
        if (deed.Id < 0) return amount;
        if (Kind == Deed.LEVEL) return Math.Clamp(deed.Id, Math.Min(amount, Needed), Needed);
        if (Ids.Length > 0 && !Ids.Contains(deed.Id)) return amount;
        var countsPiles = Ids.Length == 0 && Kind is Deed.LOOT or Deed.BUY or Deed.SELL;
        return (int)Math.Min(Needed, amount + (countsPiles ? 1 : deed.Count));
    }

    /// <summary>Writes the record that the game makes a sentence of.</summary>
    /// <param name="amount">None for a packet that has none.</param>
    /// <param name="isObjective">Words it as quests do; else as achievements, tasks of the day and the season pass do.</param>
    public OutPacket Write(OutPacket packet, int? amount, bool isObjective = false)
    {
        var wording = s_wordings.Find(Fits);
        var usual = isObjective ? wording?.Objective : wording?.Condition;
        var sentence = Sentence > 0 ? Sentence : usual;
        packet.AddUInt16(sentence ?? throw new KeyNotFoundException($"Goals.txt has no sentence for this goal of \"{Kind}\"."));
        // The game finds the name by the id, so the last value, which would hold it, stays empty.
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
