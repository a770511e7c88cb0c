using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Shows players the numbers by which their characters fight, and keeps them up to date.</summary>
sealed class DetailAnswers : Answers
{
    /// <summary>The sections of the window.</summary>
    const byte MAIN = 0, FURTHER = 1, ELEMENTAL = 2, FURTHER_ELEMENTAL = 3;

    /// <summary>What a line shows.</summary>
    const byte WHOLE = 0, TWO_WHOLE = 1, FRACTION = 2;

    /// <summary>Lines that are treated apart from the others.</summary>
    const byte DAMAGE = 1, CRITICAL_HITS = 9, EXCELLENT_HITS = 11, RAVENS_DAMAGE = 49;

    /// <summary>The text that names the damage of those who strike by magic.</summary>
    const byte MAGIC_DAMAGE = 6;

    const string NUMBER = "{0}", BONUS = "+{0}", PERCENT = "{0:0.#} %", MORE = "+{0:0.#} %";
    static readonly Caption s_span = T("{0} to {1}");

    /// <param name="Id">The number of the line, and of the text that names it.</param>
    sealed record Line(byte Section, byte Id, byte Type, Caption Format,
        Func<Person, (float First, float Second)> Values, byte Color = ItemColorType.COMMON);

    static readonly Line[] s_lines =
    [
        new(MAIN, DAMAGE, TWO_WHOLE, s_span, static person => (Least(person), Most(person))),
        new(MAIN, RAVENS_DAMAGE, TWO_WHOLE, s_span, static person => (Might.Peck(person, luck: 0), Might.Peck(person, luck: 1))),
        new(MAIN, 2, FRACTION, PERCENT, static person => (100 - Might.MissChance(person, Peer(person)), 0)),
        new(MAIN, 3, WHOLE, NUMBER, static person => (Might.AttackSpeed(person), 0)),
        new(MAIN, CRITICAL_HITS, FRACTION, PERCENT, static person => (Might.CriticalChance(person), 0), ItemColorType.OPTION),
        Heavy(10, Might.CRITICAL, Gift.Critical, ItemColorType.OPTION),
        new(MAIN, EXCELLENT_HITS, FRACTION, PERCENT, static person => (Might.ExcellentChance(person), 0), ItemColorType.EXCELLENT),
        Heavy(12, Might.EXCELLENT, Gift.Excellent, ItemColorType.EXCELLENT),
        Grown(MAIN, 8, Gift.SkillDamage, BONUS),
        Grown(MAIN, 13, Gift.Double, PERCENT),
        Grown(MAIN, 14, Gift.Ignore, PERCENT),
        Grown(MAIN, 20, Gift.PlayerDamage, BONUS),
        Grown(MAIN, 41, Gift.PlayerHit, MORE),
        Grown(MAIN, 43, Gift.LifeOfKill, BONUS),
        Grown(MAIN, 44, Gift.ManaOfKill, BONUS),
        new(FURTHER, 4, WHOLE, NUMBER, static person => (Might.Defense(person), 0)),
        new(FURTHER, 5, FRACTION, PERCENT, static person => (Might.MissChance(Peer(person), person), 0)),
        new(FURTHER, 18, FRACTION, PERCENT, static person => (100 * Might.Through(Peer(person), person), 0)),
        new(FURTHER, 33, WHOLE, NUMBER, static person => (person.MaxLife, 0)),
        new(FURTHER, 34, WHOLE, NUMBER, static person => (Sheet.Most(person, Sheet.SHIELD), 0)),
        new(FURTHER, 35, WHOLE, NUMBER, static person => (Sheet.Most(person, Sheet.MANA), 0)),
        new(FURTHER, 36, WHOLE, NUMBER, static person => (Sheet.Most(person, Sheet.STAMINA), 0)),
        Grown(FURTHER, 15, Gift.LifeBack, PERCENT),
        Grown(FURTHER, 16, Gift.ManaBack, PERCENT),
        new(FURTHER, 19, FRACTION, PERCENT, static person => (Might.Reflected(person), 0)),
        Grown(FURTHER, 21, Gift.PlayerDefense, BONUS),
        Grown(FURTHER, 42, Gift.PlayerBlock, MORE),
        new(FURTHER, 23, WHOLE, PERCENT, static person => (100 + Growth.Of(person, Gift.Coins), 0)),
        new(FURTHER, 22, WHOLE, PERCENT, static person => (Might.Learning(person.Player), 0)),
        new(ELEMENTAL, 24, TWO_WHOLE, s_span, static person => (Might.Elemental(person, Least(person)), Might.Elemental(person, Most(person)))),
        new(ELEMENTAL, 26, FRACTION, PERCENT, static person => (100 - Might.MissChance(person, Peer(person)), 0)),
        new(ELEMENTAL, 28, FRACTION, PERCENT, static person => (Might.CriticalChance(person), 0), ItemColorType.OPTION),
        OfElement(37, ElementAttributeType.FIRE),
        OfElement(38, ElementAttributeType.WATER),
        OfElement(39, ElementAttributeType.EARTH),
        OfElement(40, ElementAttributeType.WIND),
        Grown(FURTHER_ELEMENTAL, 25, Gift.ElementalDefense, NUMBER),
        new(FURTHER_ELEMENTAL, 32, FRACTION, PERCENT, static person => (100 * Might.Through(Peer(person), person), 0)),
        Grown(FURTHER_ELEMENTAL, 45, Gift.ResistIce, PERCENT),
        Grown(FURTHER_ELEMENTAL, 46, Gift.ResistPoison, PERCENT),
        Grown(FURTHER_ELEMENTAL, 47, Gift.ResistLightning, PERCENT),
        Grown(FURTHER_ELEMENTAL, 48, Gift.ResistFire, PERCENT),
    ];

    /// <summary>The damage of hits that multiply a plain blow.</summary>
    static Line Heavy(byte id, float factor, Gift more, byte color) => new(MAIN, id, TWO_WHOLE, s_span, person =>
        (Least(person) * factor + Growth.Of(person, more), Most(person) * factor + Growth.Of(person, more)), color);

    /// <summary>A line that only shows a gift.</summary>
    static Line Grown(byte section, byte id, Gift gift, string format) => new(section, id, FRACTION, format, person => (Growth.Of(person, gift), 0));
    static Line OfElement(byte id, byte element) => Grown(ELEMENTAL, id, Growth.OfElement(element), BONUS);

    /// <summary>What a player was told last.</summary>
    sealed class Told(Person person)
    {
        public Person Person => person;
        public bool IsMagical { get; } = Might.IsMagical(person);
        public bool HasRaven { get; } = Might.HasRaven(person);
        public Line[] Lines => field ??= [.. s_lines.Where(line => line.Id != RAVENS_DAMAGE || HasRaven)];
        public (float, float)[] Values { get; } = new (float, float)[s_lines.Length];
        public int Transfer { get; set; } = -1;
        public int Spells { get; set; }
    }

    readonly Dictionary<Session, Told> _told = [];

    public DetailAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(WatchSpells);
        Entered(Begin);
        Left(player => _told.Remove(player));
        Done((player, _) => Update(player));
    }

    /// <summary>Buffs come and go without any deed.</summary>
    void WatchSpells()
    {
        foreach (var (player, told) in _told)
            if (told.Spells != told.Person.Spells.Count) Update(player);
    }

    /// <summary>
    /// The opponent in the chances that are shown: a beast of the character's level. If it were the character itself, its gear would count on
    /// both sides.
    /// </summary>
    static Creature Peer(Person person) => new(0, person.Map, default, 0, WorldObjectType.Creature) { Level = person.Level };

    static int Least(Person person) => (int)(Might.Attack(person) * (1 - Might.SCATTER));
    static int Most(Person person) => (int)(Might.Attack(person) * (1 + Might.SCATTER));

    void Begin(Session player)
    {
        var told = new Told(player.Person!);
        _told[player] = told;
        player.Send(PacketCode.CHARACTER_STATS_LIST, packet =>
        {
            packet.AddUInt8((byte)told.Lines.Length);
            foreach (var line in told.Lines)
            {
                packet.AddInt32(line.Id == DAMAGE && told.IsMagical ? MAGIC_DAMAGE : line.Id).AddUInt8(line.Section).AddUInt8(line.Id);
                packet.AddUInt8(ItemColorType.COMMON).AddUInt8(line.Type).AddUInt8(line.Color).AddString(line.Format);
            }
        });
        Update(player);
    }

    /// <summary>Sends what has changed, if anything has.</summary>
    public void Update(Session player)
    {
        // On the way to another map the character has no figure. The player is told everything anew on arrival.
        if (player.Person is null || !_told.TryGetValue(player, out var told)) return;
        if ((told.IsMagical, told.HasRaven) != (Might.IsMagical(told.Person), Might.HasRaven(told.Person)))
        {
            Begin(player);
            return;
        }
        var news = new List<(Line Line, (float, float) Values)>();
        foreach (var (place, line) in told.Lines.Index())
        {
            var values = line.Values(told.Person);
            if (values == told.Values[place]) continue;
            told.Values[place] = values;
            news.Add((line, values));
        }
        foreach (var section in news.GroupBy(static one => one.Line.Section)) Send(player, section.Key, section);
        told.Spells = told.Person.Spells.Count;
        // What changes these numbers changes the damage of skills, too.
        SkillAnswers.Follow(player);

        var transfer = Might.ExcellentByAgility(told.Person);
        if (transfer == told.Transfer) return;
        told.Transfer = transfer;
        player.Send(PacketCode.STAT_TRANSFER_DATA, packet =>
        {
            // An empty packet takes the last transfer back.
            if (transfer == 0) return;
            packet.AddUInt8(MAIN).AddUInt8(CRITICAL_HITS).AddUInt8(EXCELLENT_HITS)
                .AddFloat(Might.MOST_CRITICAL).AddFloat(Might.EXCELLENT_SHARE).AddFloat(transfer);
        });
    }

    static void Send(Session player, byte section, IEnumerable<(Line Line, (float, float) Values)> news)
    {
        var packet = section switch
        {
            MAIN => OutPacket.Create(PacketCode.CHARACTER_STATS),
            FURTHER => OutPacket.Create(PacketCode.CHARACTER_DETAILED_STATS),
            _ => OutPacket.Create(PacketCode.CHARACTER_ELEMENTAL_STATS).AddBool(section == FURTHER_ELEMENTAL),
        };
        foreach (var (line, (first, second)) in news)
        {
            packet.AddUInt8(line.Id).AddFloat(first);
            if (section is MAIN or ELEMENTAL) packet.AddFloat(second);
        }
        player.Send(packet);
    }
}
