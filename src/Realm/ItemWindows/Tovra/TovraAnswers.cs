using Talveria.Client.Combat;
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Upgrades, evolves, repairs and destroys tovras. Active ones wear out with the player's kills, and the fighter attacks too.</summary>
sealed class TovraAnswers : Answers
{
    const byte DONE = 0, NO_TOVRA = 5, NEEDLESS = 6, CANNOT_PAY = 7, SILENTLY_REFUSED = 8;

    /// <summary>The slot of the tovra that attacks.</summary>
    const byte FIGHTER = 0;

    /// <summary>How many kills cost each active tovra a point of durability.</summary>
    const int KILLS_PER_POINT = 3;

    /// <summary>Seconds between two shots of a tovra, and from a shot to its hit.</summary>
    const double SHOT_PAUSE = 3, SHOT_FLIGHT = 0.5;

    static readonly ushort[] s_materials = [GLIDER_SCALE, WISP_LIGHT];

    readonly Dictionary<Session, double> _nextShots = [];

    /// <summary>The kills of all players. On average, each player's tovras still wear out by that player's own kills.</summary>
    int _kills;

    public TovraAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(ShowFollowers);
        OnEntered(static player => player.Send(PacketCode.TOVRA_MATERIALS, static packet =>
            packet.AddList(s_materials.Index(), one => packet.AddUInt8((byte)one.Index).AddThing(new(one.Item)))), HookOrder.Storages);
        OnLeft(player => _nextShots.Remove(player));
        OnDeed(static (player, deed) => { if (deed.Kind == Deed.BUY) TellWhereTovrasAre(player, new Thing((ushort)deed.Id)); });
        OnMinutePlayed(static player =>
        {
            foreach (var (spot, tovra) in player.Bags.In(StorageType.Tovra).FindAll(static one => one.Thing.TovraBonus is not null))
                player.Bags.Replace(spot, tovra with { TovraBonus = tovra.TovraBonus > MINUTE ? tovra.TovraBonus - MINUTE : null });
        });
        SetStorageRule(StorageType.Tovra, Fits);
        Handle(PacketCode.PET_REPAIR, Repair);
        Handle(PacketCode.PET_UPGRADE, static (bags, spot, tovra) =>
            Change(bags, spot, tovra.WithCalculatedValues().TovraUpgrade, () => tovra with { Level = (byte)(tovra.Level + 1) }));
        Handle(PacketCode.PET_EVOLVE, static (bags, spot, tovra) =>
            Change(bags, spot, tovra.WithCalculatedValues().TovraEvolve, () => tovra with { Id = Tovras.Breeds[tovra.Id].Evolves }));
        On(PacketCode.PET_DESTROY, Destroy);
        OnAttack(Shoot);
        OnMonsterKilled((player, _) => WearOut(player));
        OnHeroCommand(Provide, HookOrder.Last);
    }

    /// <summary>Tells the player where to find a new tovra, because it does not go into the inventory.</summary>
    public static void TellWhereTovrasAre(Session player, params IEnumerable<Thing> things)
    {
        if (things.Any(static thing => Bags.StorageOf(thing) == StorageType.Tovra)) player.ShowBox(T("Your new tovra waits in a window of its own. N shows it."));
    }

    /// <summary>Whether a tovra fits a slot. If not, the chat says why, because the answer to a move cannot.</summary>
    static bool Fits(Session player, Thing thing, Spot spot)
    {
        var isActiveSlot = spot.Slot < TovraManager.TYPES;
        if (!isActiveSlot || spot.Slot == TovraManager.GetEquipmentSlot(thing.WithCalculatedValues().TovraType ?? 0)) return true;
        player.Tell(T("That place is for another kind of tovra."));
        return false;
    }

    void Handle(ushort code, Func<Bags, Spot, Thing, byte> act) => On(code, (player, packet) =>
    {
        var spot = new Spot(StorageType.Tovra, packet.GetUInt8());
        var result = player.Bags[spot] is { } tovra ? act(player.Bags, spot, tovra) : NO_TOVRA;
        // Only auto hunt sends this flag. Its failed requests must not interrupt the player.
        var isAutomatic = packet.GetBool();
        player.Send(code, answer => answer.AddUInt8(isAutomatic && result != DONE ? SILENTLY_REFUSED : result).AddUInt8(spot.Slot));
    });

    static byte Repair(Bags bags, Spot spot, Thing tovra)
    {
        const long ALL = 0;

        if (tovra.WithCalculatedValues().RepairPrice is null) return NEEDLESS;
        return CareAnswers.TryRepair(bags, spot, amount: ALL) ? DONE : CANNOT_PAY;
    }

    static byte Change(Bags bags, Spot spot, Thing? price, Func<Thing> changed)
    {
        if (price is null) return NEEDLESS;
        return bags.TryTransaction(() => bags.Take(price) && bags.Replace(spot, changed())) ? DONE : CANNOT_PAY;
    }

    static void Destroy(Session player, InPacket packet)
    {
        const byte IMPOSSIBLE = 1;

        var spot = new Spot(StorageType.Tovra, packet.GetUInt8());
        var isGone = player.Bags.Take(spot);
        player.Send(PacketCode.PET_DESTROY, answer => answer.AddUInt8(isGone ? DONE : IMPOSSIBLE).AddUInt8(spot.Slot));
    }

    /// <summary>Shows each player's first active tovra to everybody who sees the player.</summary>
    void ShowFollowers()
    {
        foreach (var person in World.Players)
        {
            Worn? first = null;
            for (byte slot = 0; slot < TovraManager.TYPES; slot++) first ??= person.Player!.Bags[new(StorageType.Tovra, slot)]?.WornAt(slot);
            if (first != person.Tovra) Show(person, first);
        }
    }

    void Show(Person person, Worn? tovra)
    {
        person.Tovra = tovra;
        World.SendToViewers(person, PacketCode.PET_VIEWPORT, packet =>
        {
            packet.AddBool(tovra is not null);
            if (tovra is { } shown) packet.AddEquipment(shown);
        });
    }

    void Shoot(Being attacker, Being victim)
    {
        if (attacker is not Person { Player: { } player }) return;
        if (!AttackResolver.IsMonster(victim)) return;
        if (Realm.Now < _nextShots.GetValueOrDefault(player)) return;
        if (Tovras.BonusOf(player, Tovras.DAMAGE) is not (> 0 and var damage)) return;
        _nextShots[player] = Realm.Now + SHOT_PAUSE;
        foreach (var viewer in World.Viewers(attacker))
            viewer.Send(PacketCode.PET_ATTACK, packet => packet.AddUInt8(FIGHTER).AddUInt32(attacker.Index).AddUInt32(victim.Index));
        var blows = Realm.Get<AttackResolver>();
        Realm.Later(SHOT_FLIGHT, () => { if (blows.CanHit(attacker, victim)) blows.DealDamage(attacker, victim, damage, DamageData.TYPE_NORMAL); });
    }

    void WearOut(Session player)
    {
        if (++_kills % KILLS_PER_POINT != 0) return;
        foreach (var (spot, _) in Tovras.ActiveOf(player)) CareAnswers.LowerDurability(player, spot);
    }

    /// <summary>For #hero: tovras to evolve and repair, and materials to upgrade them.</summary>
    static void Provide(Session player)
    {
        const ushort BURRLING = 6706, PEBBLE = 6708, LANTERN_JELLY = 6741;

        Thing[] gifts =
        [
            new(BURRLING) { Level = 5 }, new(PEBBLE) { Level = 1, Durability = (140, 255) }, new(LANTERN_JELLY) { Level = 6 },
            new(GLIDER_SCALE, 86), new(WISP_LIGHT, 9),
        ];
        foreach (var gift in gifts)
            if (player.Bags.Count(gift.Id) == 0) player.Bags.Give(gift);
    }
}
