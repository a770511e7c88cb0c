using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>The two bosses, with a health bar, a damage meter for each player, and a slam that players can avoid.</summary>
sealed class BossAnswers : Answers
{
    /// <summary>The creatures that are bosses.</summary>
    const ushort OLD_TOLLEN = 7, GREY_HALD = 25;

    /// <summary>The special skill that the client shows for a slam. Its ring in Effects.txt must match <see cref="SLAM_REACH"/> and <see cref="WARNING"/>.</summary>
    const ushort SLAM = 0;

    /// <summary>The damage of a slam, in percent of a normal attack.</summary>
    const int SLAM_POWER = 450;

    /// <summary>The health of a boss per level.</summary>
    const int LIFE_PER_LEVEL = 4_000;

    /// <summary>Coins for each player who helped to kill a boss.</summary>
    const long PRIZE = 250_000;

    /// <summary>Cells within which players see the bar of a boss.</summary>
    const float SEEN = 16;

    /// <summary>Cells that a slam reaches beyond the body of a boss.</summary>
    const float SLAM_REACH = 2;

    /// <summary>Seconds between two slams.</summary>
    const double SLAM_PAUSE = 9;

    /// <summary>Seconds from the start of the slam's animation to the hit.</summary>
    const double WARNING = 1.1;

    /// <summary>Seconds for which a slam stuns people.</summary>
    const double STUN_TIME = 1.2;

    /// <summary>Seconds until a boss respawns: enough to gather the loot in peace, and to keep the bounty rare.</summary>
    const double ABSENCE = 180;

    /// <summary>The messages for players who have killed a boss.</summary>
    static readonly Dictionary<ushort, Caption> s_thanks = new()
    {
        [OLD_TOLLEN] = T("Old Tollen has fallen, and the harbour pays its bounty of {0} coins."),
        [GREY_HALD] = T("Grey Hald has fallen, and the harbour pays its bounty of {0} coins."),
    };

    sealed class Meter(Creature boss)
    {
        public Creature Boss => boss;
        /// <summary>When the player first hit the boss; null before that.</summary>
        public double? BeganAt { get; set; }
        public long Total { get; set; }
        public long Highest { get; set; }
        public int Hits { get; set; }
    }

    readonly Dictionary<Session, Meter> _meters = [];

    /// <summary>When the boss of a map respawns.</summary>
    readonly Dictionary<Map, double> _returns = [];

    /// <summary>When the boss of a map may slam again.</summary>
    readonly Dictionary<Map, double> _nextSlams = [];

    public BossAnswers(PracticeRealm realm) : base(realm)
    {
        Every(0.25, ShowBars);
        OnMapLoaded(map =>
        {
            foreach (var boss in World.On(map).OfType<Creature>().Where(IsBoss))
            {
                boss.MaxLife = LIFE_PER_LEVEL * boss.Level;
                boss.RespawnSeconds = ABSENCE;
            }
        }, HookOrder.Last);
        OnWarped(End);
        OnLeft(player => _meters.Remove(player));
        OnMonsterKilled((player, creature) =>
        {
            if (IsBoss(creature) && player.Purse.Give(PRIZE)) player.Tell(s_thanks[creature.Id].With(PRIZE));
        });
        OnDied((victim, _) =>
        {
            if (!IsBoss(victim)) return;
            _returns[victim.Map] = Realm.Now + ABSENCE;
            foreach (var person in World.Players.Where(person => person.Map == victim.Map)) ShowReturn(person.Player!);
        });
        OnEntered(ShowReturn);
    }

    public static bool IsBoss(Being being) => being is Creature { Master: null } creature && s_thanks.ContainsKey(creature.Id);

    /// <summary>Adds a hit to the attacker's damage meter, which starts when the boss's bar appears.</summary>
    public void RecordHit(Being by, Being victim, int points)
    {
        if (points == 0 || by is not Person { Player: { } player }) return;
        if (!_meters.TryGetValue(player, out var meter) || meter.Boss != victim) return;
        meter.BeganAt ??= Realm.Now;
        meter.Total += points;
        meter.Highest = Math.Max(meter.Highest, points);
        meter.Hits++;
    }

    /// <summary>Starts a slam, which hits everybody who is still near at its end. Returns false during its cooldown, or for an unhurt boss.</summary>
    public bool TrySlam(Creature boss)
    {
        if (Realm.Now < _nextSlams.GetValueOrDefault(boss.Map) || boss.Life == boss.MaxLife) return false;
        _nextSlams[boss.Map] = Realm.Now + SLAM_PAUSE;
        var blows = Realm.Get<AttackResolver>();
        blows.Show(boss, AttackType.SPECIAL_SKILL, SLAM, null, boss.Place, SkillTargetType.NONE);
        Realm.Later(WARNING, () =>
        {
            foreach (var person in World.Near<Person>(boss, boss.Radius + SLAM_REACH))
                if (blows.Attack(boss, person, SLAM_POWER, isHeavy: true) > 0) World.Buff(person, Buffs.STUNNED, STUN_TIME, boss);
        });
        return true;
    }

    void ShowBars()
    {
        foreach (var person in World.Players)
        {
            if (BossNear(person) is { } boss) Show(person.Player!, boss);
            else End(person.Player!);
        }
    }

    void ShowReturn(Session player)
    {
        const bool IS_BACK = false;

        if (_returns.GetValueOrDefault(player.Person!.Map) - Realm.Now is > 0 and var left)
            player.Send(PacketCode.MINIMAP_BOSS, packet => packet.AddBool(IS_BACK).AddUInt32((uint)left));
    }

    /// <summary>The boss near a person, if it fights or walks home. Otherwise nothing controls it.</summary>
    Creature? BossNear(Person person)
    {
        foreach (var being in person.InView)
            if (IsBoss(being) && !being.IsDead && being.DistanceTo(person) < SEEN && being.IsControlled) return (Creature)being;
        return null;
    }

    void Show(Session player, Creature boss)
    {
        if (!_meters.TryGetValue(player, out var meter) || meter.Boss != boss)
        {
            meter = new(boss);
            _meters[player] = meter;
        }
        player.Send(PacketCode.BOSS_BATTLE_INFO, packet =>
            packet.AddBool(true).AddUInt16(boss.Id).AddFloat((float)boss.Life / boss.MaxLife).AddThing(Thing.Currency(Purse.COINS)).AddInt64(PRIZE));
        if (meter.BeganAt is not { } beganAt) return;
        player.Send(PacketCode.DAMAGE_METER, packet =>
            packet.AddBool(true).AddInt64(meter.Total).AddInt64(meter.Highest).AddInt32((int)(Realm.Now - beganAt) + 1).AddInt32(meter.Hits));
    }

    void End(Session player)
    {
        if (!_meters.Remove(player)) return;
        player.Send(PacketCode.BOSS_BATTLE_INFO, static packet => packet.AddBool(false));
        player.Send(PacketCode.DAMAGE_METER, static packet => packet.AddBool(false));
    }
}
