namespace Talveria.Realm;

/// <summary>Keeps each player's buff bar true to what lies on the character, whoever put it there.</summary>
sealed class BuffAnswers : Answers
{
    /// <summary>The flag for a buff that ends.</summary>
    const uint DURATION = 2;

    const double LASTING = double.PositiveInfinity;
    const bool IS_OVER = true, IS_ON = false;

    /// <summary>What each bar shows, and when it ends.</summary>
    readonly Dictionary<Session, Dictionary<ushort, double>> _shown = [];

    public BuffAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(ShowChanges);
        Entered(player =>
        {
            var person = player.Person!;
            var shown = person.Buffs.Union(person.Spells.Keys).ToDictionary(static id => id, id => EndOf(person, id));
            _shown[player] = shown;
            player.Send(PacketCode.BUFF_LIST, packet => packet.AddList([.. shown], buff => Write(packet.AddUInt16(buff.Key), buff.Value)));
        });
        Left(player => _shown.Remove(player));
    }

    static double EndOf(Person person, ushort id) => person.Buffs.Contains(id) ? LASTING : person.Spells[id].End;

    void ShowChanges()
    {
        foreach (var (player, shown) in _shown)
        {
            if (player.Person is not { } person) continue;
            foreach (var id in person.Buffs) Show(player, shown, id, LASTING);
            foreach (var id in person.Spells.Keys) Show(player, shown, id, EndOf(person, id));
            // A dictionary may lose entries while it is gone through.
            foreach (var id in shown.Keys)
            {
                if (person.HasBuff(id)) continue;
                shown.Remove(id);
                player.Send(OutPacket.Create(PacketCode.BUFF_UPDATE).AddUInt16(id).AddBool(IS_OVER));
            }
        }
    }

    void Show(Session player, Dictionary<ushort, double> shown, ushort id, double end)
    {
        if (shown.TryGetValue(id, out var known) && known == end) return;
        shown[id] = end;
        player.Send(Write(OutPacket.Create(PacketCode.BUFF_UPDATE).AddUInt16(id).AddBool(IS_ON), end));
    }

    /// <summary>Writes when a buff ends. The game has words and pictures for all buffs, so no attributes and no values are told.</summary>
    OutPacket Write(OutPacket packet, double end)
    {
        var record = new FlaggedRecord();
        if (record.Has(DURATION, end != LASTING)) record.Body.AddInt64((long)Math.Ceiling(end - Realm.Now));
        record.Write(packet);
        // The counts of attributes and of values.
        return packet.AddUInt8(0).AddUInt8(0);
    }
}
