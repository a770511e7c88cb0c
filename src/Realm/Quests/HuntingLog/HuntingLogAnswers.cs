using System.Runtime.CompilerServices;
using static Talveria.Client.Quests.UIHuntingLog;

namespace Talveria.Realm;

/// <summary>Records the hunting results of players for the current month. Simulated players have generated logs.</summary>
sealed class HuntingLogAnswers : Answers
{
    const byte SHOWN = 0, CLOSED = 1;

    /// <summary>Seconds without a hit after which a hunt is over.</summary>
    const double PAUSE = 10;

    public sealed class Day(ushort map, DateOnly date)
    {
        public ushort Map { get; } = map;
        public DateOnly Date { get; } = date;
        public int Level { get; set; }
        public double Seconds { get; set; }

        /// <summary>Indexed by <see cref="GraphTypeData"/>.</summary>
        public long[] Totals { get; init; } = new long[5];
    }

    public sealed class Book
    {
        public bool IsOpen { get; set; } = true;
        public List<Day> Days { get; init; } = [];
    }

    readonly ConditionalWeakTable<Person, StrongBox<double>> _lastHits = [];

    public HuntingLogAnswers(PracticeRealm realm) : base(realm)
    {
        OnMonsterKilled((player, monster) => RecordHit(player.Person, monster, GraphTypeData.MONSTERS_KILLS, 1));
        On(PacketCode.HUNTING_LOG, (player, packet) => Open(player, World.Find(packet.GetUInt32()) as Person));
        On(PacketCode.HUNTING_LOG_PRIVACY, static (player, packet) => player.Character.GetSaved<Book>().IsOpen = packet.GetBool());
        On(PacketCode.HUNTING_LOG_GET_MAP, (player, packet) => SendMap(player, World.Find(packet.GetUInt32()) as Person, packet.GetUInt16()));
        OnRequest(PacketCode.HUNTING_LOG_MAPS, (_, _, answer) =>
            answer.AddListWithInt32Count(World.MapNumbers.Where(static map => map != World.TOWN).Order(),
                map => answer.AddUInt16(map).AddString(World.NameOf(map))));
        Command("log", T("name: shows somebody's hunting log"), (player, words) => Open(player, World.Find(words.Word(0))));
    }

    /// <summary>Records a hit on a monster, which starts or continues a hunt. Hits of a summoned creature count for its master.</summary>
    public void RecordHit(Being? by, Being victim, GraphTypeData what, long amount)
    {
        var hunter = by as Person ?? (by as Creature)?.Master;
        if (hunter?.Player is null || !AttackResolver.IsMonster(victim)) return;
        // The first hit of a hunt counts as one second.
        DayOf(hunter).Seconds += SecondsSinceHit(hunter) is <= PAUSE and var gap ? gap : 1;
        _lastHits.GetOrCreateValue(hunter).Value = Realm.Now;
        RecordAmount(hunter, what, amount);
    }

    /// <summary>Adds to a player's totals of the day, but only during a hunt.</summary>
    public void RecordAmount(Being? being, GraphTypeData what, long amount)
    {
        if (being is Person hunter && SecondsSinceHit(hunter) <= PAUSE) DayOf(hunter).Totals[(int)what] += amount;
    }

    /// <summary>Adds the results of the hunt manager while the player was offline.</summary>
    public void RecordManagerHunt(Person hunter, long minutes, long kills, long experience)
    {
        var day = DayOf(hunter);
        day.Seconds += 60 * minutes;
        day.Totals[(int)GraphTypeData.MONSTERS_KILLS] += kills;
        day.Totals[(int)GraphTypeData.EXP_GAINED] += experience;
    }

    double? SecondsSinceHit(Person hunter) => _lastHits.TryGetValue(hunter, out var last) ? Realm.Now - last.Value : null;

    /// <summary>Returns today's entry for a hunter's map. It moves to the end of the list, because a log opens with its last entry.</summary>
    static Day DayOf(Person hunter)
    {
        var days = BookOf(hunter).Days;
        var today = RealTime.Date;
        var found = days.Find(day => day.Map == hunter.Map.Number && day.Date == today) ?? new(hunter.Map.Number, today);
        if (found != days.LastOrDefault())
        {
            days.Remove(found);
            days.Add(found);
        }
        found.Level = hunter.Level;
        return found;
    }

    static Book BookOf(Person person)
    {
        var book = person.Player?.Character.GetSaved<Book>() ?? GenerateLog(person);
        var today = RealTime.Date;
        book.Days.RemoveAll(day => (day.Date.Year, day.Date.Month) != (today.Year, today.Month));
        return book;
    }

    /// <summary>Generates the log of a simulated player. The level is the random seed, so the log is always the same.</summary>
    static Book GenerateLog(Person person)
    {
        // Some logs are closed to others.
        var book = new Book { IsOpen = person.Level % 3 != 0 };
        var dice = new Random(person.Level);
        var today = RealTime.Date;
        for (var date = today.AddDays(1 - today.Day); date <= today; date = date.AddDays(1))
        {
            var seconds = dice.Next(4000, 9000) + 200 * date.Day;
            var damage = seconds * 2L * CombatFormulas.Attack(person);
            var kills = seconds / 9L;
            var isDayOff = dice.Next(7) == 0;
            if (isDayOff) continue;
            long[] totals = [damage, damage / 5, damage / 40, kills, kills * 9 * person.Level];
            book.Days.Add(new(World.HUNTING_GROUND, date) { Level = person.Level, Seconds = seconds, Totals = totals });
        }
        return book;
    }

    /// <summary>Opens a player's log. The map of the last hunt is sent too, so that the window does not open empty.</summary>
    static void Open(Session player, Person? owner)
    {
        var book = owner is null ? null : BookOf(owner);
        // Also sent before, because an opening window requests the last received map again.
        SendLastMap();
        player.Send(PacketCode.HUNTING_LOG, packet =>
        {
            if (book is null) packet.AddUInt8(CLOSED);
            else packet.AddUInt8(SHOWN).AddUInt32(owner!.Index).AddBool(book.IsOpen);
        });
        SendLastMap();

        void SendLastMap()
        {
            if (book is not null) SendMap(player, owner, book.Days.LastOrDefault()?.Map ?? World.HUNTING_GROUND);
        }
    }

    static void SendMap(Session player, Person? owner, ushort map) => player.Send(PacketCode.HUNTING_LOG_GET_MAP, packet =>
    {
        var book = owner is null ? null : BookOf(owner);
        if (owner is null || book is null || !book.IsOpen && owner.Player != player)
        {
            packet.AddUInt8(CLOSED);
            return;
        }
        var today = RealTime.Date;
        packet.AddUInt8(SHOWN).AddUInt32(owner.Index).AddUInt16(map).AddUInt8((byte)DateTime.DaysInMonth(today.Year, today.Month));
        packet.AddUInt16((ushort)today.Year).AddUInt8((byte)today.Month).AddUInt8((byte)today.Day);
        foreach (var day in book.Days.Where(day => day.Map == map))
            if (day.Totals is [var damage, var elemental, var healing, var kills, var experience])
                packet.AddUInt8((byte)day.Date.Day).AddInt32(day.Level).AddInt32((int)day.Seconds)
                    .AddInt64(damage).AddInt64(elemental).AddInt64(healing).AddInt32((int)kills).AddInt64(experience);
    });
}
