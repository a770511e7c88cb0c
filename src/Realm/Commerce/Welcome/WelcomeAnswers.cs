using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Gives each account a welcome package, on a return to town after the tutorial was finished, skipped or ignored.</summary>
sealed class WelcomeAnswers : Answers
{
    /// <summary>The id of the text that the client shows first.</summary>
    const int MESSAGE = 18501;

    const int BUFF_PERCENT = 20, BUFF_TIME = 3 * HOUR;

    /// <summary>Minutes of play after which the tutorial counts as ignored.</summary>
    const int MAX_MINUTES = 15;

    /// <summary>Buffs for more experience and more coins.</summary>
    const ushort LEARNERS_LUCK = 100, HEAVY_PURSE = 102;
    const byte ITEM = 0, BUFF = 1, ICON_VERSION = 1;

    public sealed class Welcome
    {
        public bool IsGiven { get; set; }
        public int MinutesWaited { get; set; }
        public long BuffsUntil { get; set; }
    }

    static readonly Thing[] s_things = [new(HEALING_POTION, 50), new(RETURN_SCROLL, 5), new(Season.TICKET, 2), new(Purse.TALVERIANS, 200)];
    static readonly ushort[] s_buffs = [LEARNERS_LUCK, HEAVY_PURSE];

    /// <summary>Players in a match. Its rewards show when they return to town, so the package waits for the next return.</summary>
    readonly HashSet<Session> _inMatch = [];

    public WelcomeAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(ApplyBuffs);
        OnEntered(player =>
        {
            var wasInMatch = _inMatch.Remove(player);
            var isInMatch = EventMaps.IsMatchMap(player.Character.World);
            if (isInMatch) _inMatch.Add(player);
            else if (!wasInMatch && player.Entries > 1 && player.Character.World == World.TOWN && IsDue(player)) Give(player);
        });
        OnLeft(player => _inMatch.Remove(player));
        OnMinutePlayed(static player => player.Account.GetSaved<Welcome>().MinutesWaited++);
        Command("welcome", T("[0]: gives you the welcome package, or with 0 lets you do without"), (player, words) =>
        {
            if (words.Number(0, 0, 1, defaultValue: 1) == 1) Give(player);
            else player.Account.GetSaved<Welcome>().IsGiven = true;
        });
    }

    public static int BonusOf(Person person, StatBonus bonus)
    {
        if (bonus == StatBonus.Experience && person.HasBuff(LEARNERS_LUCK)) return BUFF_PERCENT;
        if (bonus == StatBonus.Coins && person.HasBuff(HEAVY_PURSE)) return BUFF_PERCENT;
        return 0;
    }

    static bool IsDue(Session player) =>
        player.Account.GetSaved<Welcome>() is { IsGiven: false } welcome && (player.Account.IsTaught || welcome.MinutesWaited >= MAX_MINUTES);

    void Give(Session player)
    {
        var welcome = player.Account.GetSaved<Welcome>();
        welcome.IsGiven = true;
        welcome.BuffsUntil = RealTime.Now + BUFF_TIME;
        foreach (var thing in s_things) GremoryAnswers.GiveOrHold(player, T("Welcome"), GremoryAnswers.GREEN, thing);
        ApplyBuffs(player);
        player.Send(PacketCode.WELCOME_PACKAGE, static packet =>
        {
            packet.AddInt32(MESSAGE);
            // The 0 means that items do not expire. Buffs need no names, because the client has its own.
            foreach (var thing in s_things) packet.AddUInt8(ITEM).AddThing(thing with { Count = 1 }).AddUInt32(0).AddUInt16((ushort)thing.Count);
            foreach (var buff in s_buffs) packet.AddUInt8(BUFF).AddUInt16(buff).AddString("").AddUInt32(BUFF_TIME).AddUInt8(ICON_VERSION);
        });
    }

    void ApplyBuffs(Session player)
    {
        var left = player.Account.GetSaved<Welcome>().BuffsUntil - RealTime.Now;
        if (left <= 0 || player.Person is not { } person) return;
        foreach (var buff in s_buffs) World.Buff(person, buff, left);
    }
}
