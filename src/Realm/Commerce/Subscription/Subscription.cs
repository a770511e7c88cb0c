namespace Talveria.Realm;

/// <summary>A level of subscription, and what it gives.</summary>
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

    public int Gives(Gift gift) =>
        gift switch { Gift.Experience => Experience, Gift.Coins => Coins, Gift.Damage => Damage, Gift.Defense => Defense, _ => 0 };
}

/// <summary>What an account has subscribed to.</summary>
sealed class Subscription
{
    const long REMINDER = 3 * DAY;

    public byte Level { get; set; }
    public long Until { get; set; }

    /// <summary>The plan that the account has now; null once its time has run out.</summary>
    public Plan? Held() => Level > 0 && Until > RealTime.Now ? Plan.Of(Level) : null;

    /// <summary>
    /// Adds time on a plan. What is left of a lower plan is added at its worth. A higher plan is never given up: then this returns false.
    /// </summary>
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
        else packet.AddBool(true).AddUInt8(Level).AddInt64(Until - RealTime.Now).AddInt64(REMINDER);
    }
}
