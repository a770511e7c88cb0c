namespace Talveria.Realm;

/// <summary>Sends each player the changes of the character's buffs, whatever caused them.</summary>
sealed class BuffAnswers : Answers
{
    /// <summary>The flag for a buff with a limited duration.</summary>
    const uint DURATION = 2;

    const double PERMANENT = double.PositiveInfinity;
    const bool IS_OVER = true, IS_ON = false;

    /// <summary>The buffs that each player's client shows, and when they end.</summary>
    readonly Dictionary<Session, Dictionary<ushort, double>> _shown = [];

    public BuffAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(ShowChanges);
        OnEntered(player =>
        {
            var person = player.Person!;
            var shown = person.Buffs.Union(person.TemporaryBuffs.Keys).ToDictionary(static id => id, id => EndOf(person, id));
            _shown[player] = shown;
            player.Send(PacketCode.BUFF_LIST, packet => packet.AddList([.. shown], buff => Write(packet.AddUInt16(buff.Key), buff.Value)));
        });
        OnLeft(player => _shown.Remove(player));
    }

    static double EndOf(Person person, ushort id) => person.Buffs.Contains(id) ? PERMANENT : person.TemporaryBuffs[id].End;

    void ShowChanges()
    {
        foreach (var (player, shown) in _shown)
        {
            if (player.Person is not { } person) continue;
            foreach (var id in person.Buffs) Show(player, shown, id, PERMANENT);
            foreach (var id in person.TemporaryBuffs.Keys) Show(player, shown, id, EndOf(person, id));
            // Removing entries from a dictionary is allowed during enumeration.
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

    /// <summary>Writes a buff's remaining time. The client has texts and icons for all buffs, so no attributes or parameters are sent.</summary>
    OutPacket Write(OutPacket packet, double end)
    {
        var record = new FlaggedRecord();
        if (record.SetIf(DURATION, end != PERMANENT)) record.Body.AddInt64((long)Math.Ceiling(end - Realm.Now));
        record.Write(packet);
        // The counts of attributes and of parameters.
        return packet.AddUInt8(0).AddUInt8(0);
    }
}
