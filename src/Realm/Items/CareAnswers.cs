using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Lowers the durability of gear in fights, and handles repairs, restoring and disassembling.</summary>
sealed class CareAnswers : Answers
{
    const byte DONE = 0, SILENTLY_REFUSED = 1;

    /// <summary>The durability that a pearl restores to a pickaxe.</summary>
    const int POINTS_PER_PEARL = 10;

    /// <summary>The number of kills after which one piece of gear loses a point of durability.</summary>
    const int KILLS_PER_POINT = 4;

    int _kills;

    /// <summary>When <see cref="CountDownTimers"/> was last called for a player.</summary>
    readonly Dictionary<Session, double> _lastCountdowns = [];

    public CareAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(CountDownTimers, HookOrder.Sheet);
        OnMinutePlayed(CountDownTimers);
        OnLeft(player =>
        {
            CountDownTimers(player);
            _lastCountdowns.Remove(player);
        });
        On(PacketCode.ITEM_REPAIR, static (player, packet) =>
        {
            var result = Repair(player, Spot.Read(packet), packet.GetInt64());
            // A failed repair by auto hunt must not interrupt the player.
            var isManual = packet.GetBool();
            player.Send(PacketCode.ITEM_REPAIR, isManual || result == DONE ? result : SILENTLY_REFUSED);
        });
        On(PacketCode.BROKEN_ITEM_RESTORE, Restore);
        On(PacketCode.ITEM_DISASSEMBLE, Disassemble);
        OnMonsterKilled((player, _) => WearOut(player));
        Command("fray", T("percent: leaves so much of all that you wear"), static (player, words) =>
        {
            var percent = words.Number(0, 0, 100);
            foreach (var (spot, thing) in player.Bags.In(StorageType.Wardrobe).Concat(Tovras.ActiveOf(player)))
                if (thing.WithCalculatedValues().Durability is var (_, max))
                    player.Bags.Replace(spot, thing with { Durability = ((ushort)(max * percent / 100), max) });
        });
    }

    [ItemRule]
    static Thing PricePickaxe(Thing thing) => thing is { Id: Item.PandoraPickaxe, Durability: var (now, max) } && now < max
        ? thing with { RepairPrice = new(BRIGHT_PEARL, (max - now + POINTS_PER_PEARL - 1) / POINTS_PER_PEARL) }
        : thing;

    /// <summary>
    /// Counts down the timers of a player's items by the time since the last call. Sends nothing, because the client has timers of its
    /// own. Stops at one minute, because items never expire in the practice realm.
    /// </summary>
    void CountDownTimers(Session player)
    {
        var passed = (int)(Realm.Now - _lastCountdowns.GetValueOrDefault(player, Realm.Now));
        _lastCountdowns[player] = Realm.Now;
        var things = player.Bags.Things;
        foreach (var (spot, thing) in things.Where(static one => (one.Value.Expire ?? one.Value.Broken) is not null).ToList())
            things[spot] = thing with { Expire = thing.HasFlag(EXPIRE_STATIC) ? thing.Expire : CountDown(thing.Expire), Broken = CountDown(thing.Broken) };

        int? CountDown(int? left) => left is { } seconds ? Math.Max(seconds - passed, Math.Min(seconds, MINUTE)) : null;
    }

    /// <summary>Counts a kill. The pieces of gear wear out in turn.</summary>
    void WearOut(Session player)
    {
        _kills++;
        if (_kills % KILLS_PER_POINT != 0) return;
        if (player.Bags.In(StorageType.Wardrobe) is not { Count: > 0 } worn) return;
        if (Realm.Chance(Bonuses.Of(player.Person, StatBonus.Care))) return;
        LowerDurability(player, worn[_kills / KILLS_PER_POINT % worn.Count].Spot);
    }

    /// <summary>Lowers an item's durability by one point.</summary>
    public static void LowerDurability(Session player, Spot spot)
    {
        if (player.Bags[spot] is not { } thing || thing.WithCalculatedValues().Durability is not ( > 0 and var now, var max)) return;
        player.Bags.Replace(spot, thing with { Durability = ((ushort)(now - 1), max) });
        if (now == 1) player.Warn(spot.Storage == StorageType.Tovra
            ? T("One of your tovras is worn out, and gives you nothing until it is healed.")
            : T("Some of your gear is worn out, and gives you nothing until it is repaired."));
    }

    static byte Repair(Session player, Spot spot, long amount)
    {
        const byte ALL = 255, IMPOSSIBLE = 2, NOT_DAMAGED = 8, NO_MATERIAL = 10, NO_COINS = 11;

        var bags = player.Bags;
        if (spot.Slot == ALL)
        {
            var damaged = bags.CarriedOrWorn(static _ => true).Concat(Tovras.ActiveOf(player))
                .Where(static one => one.Thing.WithCalculatedValues().RepairPrice is { Id: Purse.COINS }).ToList();
            var coins = player.Purse.Coins;
            if (damaged.Count == 0) return NOT_DAMAGED;
            if (!bags.TryTransaction(() => damaged.All(one => TryRepair(bags, one.Spot, 0)))) return NO_COINS;
            player.Tell(T("All is mended, for {0} coins.", CurrencyConverter.ConvertToString(coins - player.Purse.Coins)));
            return DONE;
        }
        if (bags.CarriedOrWorn(spot)?.WithCalculatedValues() is not { Durability: not null } thing) return IMPOSSIBLE;
        if (thing.RepairPrice is not { } price) return NOT_DAMAGED;
        if (TryRepair(bags, spot, amount)) return DONE;
        return price.Id == Purse.COINS ? NO_COINS : NO_MATERIAL;
    }

    /// <param name="amount">How much of the price to pay, which repairs the same part of the damage; 0 for all.</param>
    public static bool TryRepair(Bags bags, Spot spot, long amount)
    {
        if (bags[spot] is not { } thing || thing.WithCalculatedValues() is not { RepairPrice: { } price, Durability: var (now, max) }) return false;
        var paid = amount > 0 ? Math.Min(amount, price.Count) : price.Count;
        var mended = (ushort)(paid == price.Count ? max : now + (max - now) * paid / price.Count);
        var after = thing with { Durability = (mended, max), RepairPrice = null };
        return bags.TryTransaction(() => bags.Take(price with { Count = paid }) && bags.Replace(spot, after));
    }

    static void Restore(Session player, InPacket packet)
    {
        const byte NOT_BROKEN = 2;

        // Restoring is free, because the client's question cannot show a price.
        var spot = Spot.Read(packet);
        var bags = player.Bags;
        var isRestored = bags.CarriedOrWorn(spot) is { Broken: > 0 } thing && bags.Replace(spot, thing with
        {
            Broken = null, RepairPrice = null, Durability = thing.WithCalculatedValues().Durability is var (_, max) ? (max, max) : null,
        });
        player.Send(PacketCode.BROKEN_ITEM_RESTORE, answer => answer.AddSpot(spot).AddUInt8(isRestored ? DONE : NOT_BROKEN));
        if (isRestored) player.Tell(T("It is restored."));
    }

    void Disassemble(Session player, InPacket packet)
    {
        const byte PREVIEW = 0, IMPOSSIBLE = 1, NO_ITEM = 4, NO_ROOM = 6, RATE = 85;

        var spot = Spot.Read(packet);
        var mode = packet.GetUInt8();
        var bags = player.Bags;
        var answer = OutPacket.Create(PacketCode.ITEM_DISASSEMBLE).AddSpot(spot).AddUInt8(mode);
        if (bags.Carried(spot) is not { } thing) answer.AddUInt8(NO_ITEM);
        else if (!thing.WithCalculatedValues().HasFlag(DISASSEMBLE)) answer.AddUInt8(IMPOSSIBLE);
        else if (mode == PREVIEW)
        {
            answer.AddUInt8(DONE).AddUInt8(RATE);
            foreach (var (material, least, most) in MaterialsOf(thing)) answer.AddThing(material).AddInt32(least).AddInt32(most);
        }
        else
        {
            // Requires room for the best result. Otherwise, only the lucky draws would fail.
            var best = MaterialsOf(thing).Select(static part => part.Material with { Count = part.Most });
            var fits = bags.WouldSucceed(() => bags.Take(spot) && bags.Give(best));
            var isSaved = fits && Realm.Chance(RATE);
            List<Thing> materials = isSaved ? [.. MaterialsOf(thing).Select(Draw)] : [];
            if (fits && bags.TryTransaction(() => bags.Take(spot) && bags.Give(materials)))
            {
                answer.AddUInt8(DONE).AddBool(isSaved);
                // The client only plays a sound, for success and for failure.
                materials.ForEach(player.ShowNotification);
                if (!isSaved) player.Tell(T("It falls to pieces, and nothing can be saved."));
            }
            else answer.AddUInt8(NO_ROOM);
        }
        player.Send(answer);

        Thing Draw((Thing Material, int Least, int Most) part) => part.Material with { Count = Realm.Random.Next(part.Least, part.Most + 1) };
    }

    static (Thing Material, int Least, int Most)[] MaterialsOf(Thing thing)
    {
        var ore = 1 + thing.Info.Tier;
        var ingots = 1 + thing.Level / 4;
        return [(new(BOG_ORE), ore, ore + 3), (new(IRON_BAR), ingots, ingots)];
    }
}
