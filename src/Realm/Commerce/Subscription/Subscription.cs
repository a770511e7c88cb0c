namespace Talveria.Realm;

/// <summary>A subscription level and its bonuses.</summary>
sealed record Plan(Caption Name, int Cents, ushort Token, int Experience, int Coins, int Damage, int Defense)
{
    public static readonly List<Plan> All = Catalogue.Read<Plan>("Plans");

    /// <summary>Counted from 1.</summary>
    public byte Level => (byte)(All.IndexOf(this) + 1);

    public IEnumerable<string> Benefits()
    {
        if (Experience > 0) yield return T("Experience +{0} %", Experience);
        if (Coins > 0) yield return T("Coins found +{0} %", Coins);
        if (Defense > 0) yield return T("Defence +{0}", Defense);
        if (Damage > 0) yield return T("Damage +{0}", Damage);
    }

    public static Plan? Of(long level) => level >= 1 && level <= All.Count ? All[(int)level - 1] : null;

    public int BonusOf(StatBonus bonus) =>
        bonus switch { StatBonus.Experience => Experience, StatBonus.Coins => Coins, StatBonus.Damage => Damage, StatBonus.Defense => Defense, _ => 0 };
}

/// <summary>An account's subscription.</summary>
sealed class Subscription
{
    const long REMINDER_BEFORE_END = 3 * DAY;

    public byte Level { get; set; }
    public long Until { get; set; }

    /// <summary>The current plan; null if there is none or it has expired.</summary>
    public Plan? Held() => Level > 0 && Until > RealTime.Now ? Plan.Of(Level) : null;

    /// <summary>Adds time to a plan. The time left of a lower plan is converted by price. Returns false if the account has a higher plan.</summary>
    public bool Add(Plan plan, long seconds)
    {
        var held = Held();
        if (held?.Level > plan.Level) return false;
        Level = plan.Level;
        Until = RealTime.Now + seconds + (held is null ? 0 : (Until - RealTime.Now) * held.Cents / plan.Cents);
        return true;
    }

    public void Write(OutPacket packet)
    {
        if (Held() is null) packet.AddBool(false);
        else packet.AddBool(true).AddUInt8(Level).AddInt64(Until - RealTime.Now).AddInt64(REMINDER_BEFORE_END);
    }
}
