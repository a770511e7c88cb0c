/*
 * Keeps the client's list of combat values in step with a character by sending the values that
 * differ from those last sent. On entering, Begin stores a fresh record, describes the lines of
 * the list and calls Update, which computes the lines, compares them and sends the differences by
 * section. Deeds also lead to Update, and a check in each step catches changed buffs. When the
 * character turns magical or gains or loses a raven, the lines themselves differ, so Update goes
 * back to Begin. Records are kept by session and dropped when the player leaves.
 */
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Sends players the combat values of their characters, and updates them.</summary>
sealed class DetailAnswers : Answers
{
    /// <summary>The sections of the client's list.</summary>
    const byte MAIN = 0, FURTHER = 1, ELEMENTAL = 2, FURTHER_ELEMENTAL = 3;

    /// <summary>How a line shows its values: one whole number, two of them, or one with a fraction.</summary>
    const byte WHOLE = 0, TWO_WHOLE = 1, FRACTION = 2;

    /// <summary>Ids of the lines with special rules.</summary>
    const byte DAMAGE = 1, CRITICAL_HITS = 9, EXCELLENT_HITS = 11, RAVENS_DAMAGE = 49;

    /// <summary>The id of the text that names the damage of magical attackers.</summary>
    const byte MAGIC_DAMAGE = 6;

    /// <summary>
    /// The pattern 0.# shows at most one decimal and drops a zero: 12.34 becomes 12.3, and 12.0
    /// becomes 12.
    /// </summary>
    const string NUMBER = "{0}", PLUS = "+{0}", PERCENT = "{0:0.#} %", PLUS_PERCENT = "+{0:0.#} %";
    /// <summary>
    /// Must stay above s_lines. Static fields are initialized in the order of the text, and the
    /// lines copy this caption while they are built.
    /// </summary>
    static readonly Caption s_span = T("{0} to {1}");

    /// <param name="Id">The id of the line, and of the text that names it.</param>
    sealed record Line(byte Section, byte Id, byte Type, Caption Format,
        Func<Person, (float First, float Second)> Values, byte Color = ItemColorType.COMMON);

    /// <summary>
    /// Each line computes its values anew from the person, and single values leave the second at 0.
    /// The ids must be unique, as the client gets later values by id. Lines with two values belong
    /// in MAIN or ELEMENTAL, because Send leaves out the second value elsewhere.
    /// </summary>
    static readonly Line[] s_lines =
    [
        new(MAIN, DAMAGE, TWO_WHOLE, s_span, static person => (MinDamage(person), MaxDamage(person))),
        new(MAIN, RAVENS_DAMAGE, TWO_WHOLE, s_span, static person => (CombatFormulas.RavenDamage(person, luck: 0), CombatFormulas.RavenDamage(person, luck: 1))),
        new(MAIN, 2, FRACTION, PERCENT, static person => (100 - CombatFormulas.MissChance(person, Peer(person)), 0)),
        new(MAIN, 3, WHOLE, NUMBER, static person => (CombatFormulas.AttackSpeed(person), 0)),
        new(MAIN, CRITICAL_HITS, FRACTION, PERCENT, static person => (CombatFormulas.CriticalChance(person), 0), ItemColorType.OPTION),
        HitDamage(10, CombatFormulas.CRITICAL, StatBonus.Critical, ItemColorType.OPTION),
        new(MAIN, EXCELLENT_HITS, FRACTION, PERCENT, static person => (CombatFormulas.ExcellentChance(person), 0), ItemColorType.EXCELLENT),
        HitDamage(12, CombatFormulas.EXCELLENT, StatBonus.Excellent, ItemColorType.EXCELLENT),
        OfBonus(MAIN, 8, StatBonus.SkillDamage, PLUS),
        OfBonus(MAIN, 13, StatBonus.Double, PERCENT),
        OfBonus(MAIN, 14, StatBonus.Ignore, PERCENT),
        OfBonus(MAIN, 20, StatBonus.PlayerDamage, PLUS),
        OfBonus(MAIN, 41, StatBonus.PlayerHit, PLUS_PERCENT),
        OfBonus(MAIN, 43, StatBonus.LifeOfKill, PLUS),
        OfBonus(MAIN, 44, StatBonus.ManaOfKill, PLUS),
        new(FURTHER, 4, WHOLE, NUMBER, static person => (CombatFormulas.Defense(person), 0)),
        new(FURTHER, 5, FRACTION, PERCENT, static person => (CombatFormulas.MissChance(Peer(person), person), 0)),
        new(FURTHER, 18, FRACTION, PERCENT, static person => (100 * CombatFormulas.DefenseFactor(Peer(person), person), 0)),
        new(FURTHER, 33, WHOLE, NUMBER, static person => (person.MaxLife, 0)),
        new(FURTHER, 34, WHOLE, NUMBER, static person => (CharacterSheet.MaxOf(person, CharacterSheet.SHIELD), 0)),
        new(FURTHER, 35, WHOLE, NUMBER, static person => (CharacterSheet.MaxOf(person, CharacterSheet.MANA), 0)),
        new(FURTHER, 36, WHOLE, NUMBER, static person => (CharacterSheet.MaxOf(person, CharacterSheet.STAMINA), 0)),
        OfBonus(FURTHER, 15, StatBonus.LifeBack, PERCENT),
        OfBonus(FURTHER, 16, StatBonus.ManaBack, PERCENT),
        new(FURTHER, 19, FRACTION, PERCENT, static person => (CombatFormulas.Reflected(person), 0)),
        OfBonus(FURTHER, 21, StatBonus.PlayerDefense, PLUS),
        OfBonus(FURTHER, 42, StatBonus.PlayerBlock, PLUS_PERCENT),
        new(FURTHER, 23, WHOLE, PERCENT, static person => (100 + Bonuses.Of(person, StatBonus.Coins), 0)),
        new(FURTHER, 22, WHOLE, PERCENT, static person => (CombatFormulas.ExperiencePercent(person.Player), 0)),
        new(ELEMENTAL, 24, TWO_WHOLE, s_span, static person =>
            (CombatFormulas.Elemental(person, MinDamage(person)), CombatFormulas.Elemental(person, MaxDamage(person)))),
        new(ELEMENTAL, 26, FRACTION, PERCENT, static person => (100 - CombatFormulas.MissChance(person, Peer(person)), 0)),
        new(ELEMENTAL, 28, FRACTION, PERCENT, static person => (CombatFormulas.CriticalChance(person), 0), ItemColorType.OPTION),
        OfElement(37, ElementAttributeType.FIRE),
        OfElement(38, ElementAttributeType.WATER),
        OfElement(39, ElementAttributeType.EARTH),
        OfElement(40, ElementAttributeType.WIND),
        OfBonus(FURTHER_ELEMENTAL, 25, StatBonus.ElementalDefense, NUMBER),
        new(FURTHER_ELEMENTAL, 32, FRACTION, PERCENT, static person => (100 * CombatFormulas.DefenseFactor(Peer(person), person), 0)),
        OfBonus(FURTHER_ELEMENTAL, 45, StatBonus.ResistIce, PERCENT),
        OfBonus(FURTHER_ELEMENTAL, 46, StatBonus.ResistPoison, PERCENT),
        OfBonus(FURTHER_ELEMENTAL, 47, StatBonus.ResistLightning, PERCENT),
        OfBonus(FURTHER_ELEMENTAL, 48, StatBonus.ResistFire, PERCENT),
    ];

    /// <summary>The damage range of critical or excellent hits.</summary>
    static Line HitDamage(byte id, float factor, StatBonus more, byte color) => new(MAIN, id, TWO_WHOLE, s_span, person =>
        (MinDamage(person) * factor + Bonuses.Of(person, more), MaxDamage(person) * factor + Bonuses.Of(person, more)), color);

    /// <summary>A line that shows a single bonus.</summary>
    static Line OfBonus(byte section, byte id, StatBonus bonus, string format) => new(section, id, FRACTION, format, person => (Bonuses.Of(person, bonus), 0));
    /// <summary>
    /// Elemental bonuses are chosen by element through Bonuses.ForElement, and then shown like
    /// other single bonuses.
    /// </summary>
    static Line OfElement(byte id, byte element) => OfBonus(ELEMENTAL, id, Bonuses.ForElement(element), PLUS);

    /// <summary>The values that were last sent to a player.</summary>
    sealed class SentDetails(Person person)
    {
        public Person Person => person;
        /// <summary>
        /// This and HasRaven are fixed when the record is created. Update compares them with the
        /// present state to notice that the list itself is out of date.
        /// </summary>
        public bool IsMagical { get; } = CombatFormulas.IsMagical(person);
        public bool HasRaven { get; } = CombatFormulas.HasRaven(person);
        /// <summary>
        /// Built once, on first use, so places stay valid for the life of the record. Only the line
        /// for the raven's damage can be missing.
        /// </summary>
        public Line[] Lines => field ??= [.. s_lines.Where(line => line.Id != RAVENS_DAMAGE || HasRaven)];
        /// <summary>
        /// Indexed by place in Lines, not by line id. It is sized for the full list, so one entry
        /// stays unused without a raven. The values start at 0, which means that lines at 0 are not
        /// sent by the first update.
        /// </summary>
        public (float, float)[] Values { get; } = new (float, float)[s_lines.Length];
        /// <summary>
        /// Starts at -1 so that a first result of 0 still counts as a change, and the client gets
        /// the empty packet that clears an earlier transfer.
        /// </summary>
        public int Transfer { get; set; } = -1;
        public HashSet<ushort> Buffs { get; set; } = [];
    }

    /// <summary>
    /// Holds a record from a player's entry until the player leaves. Begin replaces the record, so
    /// values sent for an earlier Person are not compared with those of a new one.
    /// </summary>
    readonly Dictionary<Session, SentDetails> _sent = [];

    public DetailAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(FollowBuffs);
        OnEntered(Begin);
        OnLeft(player => _sent.Remove(player));
        OnDeed((player, _) => Update(player));
    }

    /// <summary>Updates players whose buffs have changed. No deed reports that.</summary>
    void FollowBuffs()
    {
        // Update may replace values of _sent during this loop, but adds no keys.
        foreach (var (player, sent) in _sent)
            if (!HasSameBuffs(sent)) Update(player);

        // SetEquals would allocate, and this runs in each step.
        static bool HasSameBuffs(SentDetails sent)
        {
            // With equal counts, one direction of comparison is enough, because ids are unique on
            // both sides. If 5 and 7 were sent and 5 and 9 are active, the counts match, but 9 is
            // missing from the sent ones.
            if (sent.Buffs.Count != sent.Person.TemporaryBuffs.Count) return false;
            foreach (var id in sent.Person.TemporaryBuffs.Keys)
                if (!sent.Buffs.Contains(id)) return false;
            return true;
        }
    }

    /// <summary>
    /// The opponent for all chances: a monster of the character's level. With the character itself as the opponent, its gear would count on both
    /// sides.
    /// </summary>
    static Creature Peer(Person person) => new(0, person.Map, default, 0, WorldObjectType.Creature) { Level = person.Level };

    /// <summary>
    /// The cast cuts off the fraction, so 90.9 becomes 90. The lines for critical and excellent
    /// hits multiply this whole number, not the exact attack.
    /// </summary>
    static int MinDamage(Person person) => (int)(CombatFormulas.Attack(person) * (1 - CombatFormulas.DAMAGE_VARIATION));
    static int MaxDamage(Person person) => (int)(CombatFormulas.Attack(person) * (1 + CombatFormulas.DAMAGE_VARIATION));

    void Begin(Session player)
    {
        // Needs a Person. Update makes sure of one before it calls this method.
        var sent = new SentDetails(player.Person!);
        // Stored before the call of Update below, which looks the record up and does nothing
        // without it.
        _sent[player] = sent;
        player.Send(PacketCode.CHARACTER_STATS_LIST, packet =>
        {
            packet.AddUInt8((byte)sent.Lines.Length);
            foreach (var line in sent.Lines)
            {
                // The first number is the id of the text, the second that of the line. For magical
                // attackers only the text changes, so later values still find the line under
                // DAMAGE.
                packet.AddInt32(line.Id == DAMAGE && sent.IsMagical ? MAGIC_DAMAGE : line.Id).AddUInt8(line.Section).AddUInt8(line.Id);
                packet.AddUInt8(ItemColorType.COMMON).AddUInt8(line.Type).AddUInt8(line.Color).AddString(line.Format);
            }
        });
        Update(player);
    }

    /// <summary>Sends the values that have changed.</summary>
    public void Update(Session player)
    {
        // There is no Person during a map change. All values are sent again on arrival.
        if (player.Person is null || !_sent.TryGetValue(player, out var sent)) return;
        // Begin calls Update again, but this does not loop: the new record holds the present
        // state, so the second call passes this test.
        if ((sent.IsMagical, sent.HasRaven) != (CombatFormulas.IsMagical(sent.Person), CombatFormulas.HasRaven(sent.Person)))
        {
            Begin(player);
            return;
        }
        var changed = new List<(Line Line, (float, float) Values)>();
        foreach (var (place, line) in sent.Lines.Index())
        {
            var values = line.Values(sent.Person);
            // An exact comparison of both values. Even a change too small to show in the client's
            // format is sent.
            if (values == sent.Values[place]) continue;
            sent.Values[place] = values;
            changed.Add((line, values));
        }
        // One packet per section, since the section decides the packet's code and layout. Sections
        // without changes send nothing.
        foreach (var section in changed.GroupBy(static change => change.Line.Section)) Send(player, section.Key, section);
        // Stored even when no value has changed. Otherwise a buff without effect on the list would
        // make FollowBuffs call Update in each step.
        sent.Buffs = [.. sent.Person.TemporaryBuffs.Keys];
        // The damage of skills depends on the same values.
        SkillAnswers.SendIfDamageChanged(player);

        var transfer = CombatFormulas.ExcellentByAgility(sent.Person);
        // Leaves the method, so work that must happen on each update belongs above this line.
        if (transfer == sent.Transfer) return;
        sent.Transfer = transfer;
        player.Send(PacketCode.STAT_TRANSFER_DATA, packet =>
        {
            // An empty packet clears the last transfer.
            if (transfer == 0) return;
            packet.AddUInt8(MAIN).AddUInt8(CRITICAL_HITS).AddUInt8(EXCELLENT_HITS)
                .AddFloat(CombatFormulas.MAX_CRITICAL_CHANCE).AddFloat(CombatFormulas.EXCELLENT_SHARE).AddFloat(transfer);
        });
    }

    static void Send(Session player, byte section, IEnumerable<(Line Line, (float, float) Values)> changed)
    {
        // Four sections share three codes. The two elemental ones use the same code, and a leading
        // flag tells them apart.
        var packet = section switch
        {
            MAIN => OutPacket.Create(PacketCode.CHARACTER_STATS),
            FURTHER => OutPacket.Create(PacketCode.CHARACTER_DETAILED_STATS),
            _ => OutPacket.Create(PacketCode.CHARACTER_ELEMENTAL_STATS).AddBool(section == FURTHER_ELEMENTAL),
        };
        foreach (var (line, (first, second)) in changed)
        {
            packet.AddUInt8(line.Id).AddFloat(first);
            // The second value depends on the section, not on the line's type: in MAIN and
            // ELEMENTAL, single values are followed by a 0. The client's reading position would
            // slip if a line left it out.
            if (section is MAIN or ELEMENTAL) packet.AddFloat(second);
        }
        player.Send(packet);
    }
}
