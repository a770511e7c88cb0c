/*
 * Answers the requests of the upgrade window. One of the Plan methods turns a request into an
 * Order, which Offer then describes to the player or Work carries out. No order is kept between
 * the two requests: the item, its cost and its rate are worked out again from the player's bags
 * each time. Work leaves the change itself to Try, which takes the cost and replaces the item in
 * one transaction, and Write then sends the fields that the kind of upgrade lists.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;
using static Talveria.Client.ItemWindows.UpgradeKind;
using static Talveria.Realm.Upgrades;

namespace Talveria.Realm;

/// <summary>Upgrades items, anywhere in the world. <see cref="UpgradeKind"/> defines the fields of the packets, for the client too.</summary>
sealed class UpgradeAnswers : Answers
{
    /// <summary>A requested upgrade of an item. The step is null if it is impossible.</summary>
    sealed record Order(UpgradeKind Kind, Spot Spot, Upgrade? Step);

    public UpgradeAnswers(PracticeRealm realm) : base(realm)
    {
        // Requests for harmony and seeds have more fields, and are handled below. Those for errtels are handled by ErrtelAnswers.
        foreach (var kind in All.Where(static kind => kind.Tab is not (HARMONY or HARMONY_BONUS or SEED or ERRTEL)))
        {
            On(kind.Requirements, (player, packet) => Offer(player, Plan(player, kind, ReadSpot(packet, kind))));
            On(kind.Upgrade, (player, packet) =>
            {
                // The packet is read front to back, so the spot must be read before the two
                // talisman flags, luck first. Only level requests are read for those flags.
                var order = Plan(player, kind, ReadSpot(packet, kind));
                Work(player, packet.Code, kind.Tab == LEVEL ? WithTalismans(order, packet.GetBool(), packet.GetBool()) : order);
            });
        }

        On(PacketCode.HARMONY_ENHANCED_REQUIREMENTS, static (player, packet) => Offer(player, PlanHarmony(player, Spot.Read(packet), packet.GetUInt8())));
        On(PacketCode.HARMONY_ENHANCED_ADD, (player, packet) => Work(player, packet.Code, PlanHarmony(player, Spot.Read(packet), HARMONY_ADD)));
        On(PacketCode.HARMONY_ENHANCED_REMOVE, (player, packet) => Work(player, packet.Code, PlanHarmony(player, Spot.Read(packet), HARMONY_REMOVE)));
        // A true flag buys the better odds for three pearls instead of one. At a bonus of 2, the
        // rate is 90 - 16 = 74 instead of 60 - 16 = 44.
        On(PacketCode.HARMONY_ENHANCED_BONUS, (player, packet) =>
            Work(player, packet.Code, PlanHarmony(player, Spot.Read(packet), packet.GetBool() ? HARMONY_HIGH : HARMONY_LOW)));

        OnRequest(PacketCode.ITEM_SEED_SPHERE_UPGRADE_LIST, static (player, _, answer) =>
            answer.AddUInt8(SUCCESS).AddWideChoices(player.Bags.Carried(static thing => OptionTables.SocketWith(thing) is not null)));
        On(PacketCode.ITEM_SEED_SPHERE_UPGRADE_REQUIREMENTS, static (player, packet) => Offer(player, PlanSocket(player, packet)));
        On(PacketCode.ITEM_SEED_SPHERE_UPGRADE, (player, packet) => Work(player, packet.Code, PlanSocket(player, packet)));
    }

    static Spot ReadSpot(InPacket packet, UpgradeKind kind) => kind.HasInt32Slot ? Spot.ReadWide(packet) : Spot.Read(packet);

    /// <summary>
    /// An empty slot, a broken item or a tab that does not fit gives an order without a step, not
    /// null, so that the caller can still reply with the kind and spot.
    /// </summary>
    static Order Plan(Session player, UpgradeKind kind, Spot spot, byte harmony = HARMONY_ADD) =>
        new(kind, spot, player.Bags.CarriedOrWorn(spot) is { Broken: null } thing ? Next(kind.Tab, thing, harmony) : null);

    /// <summary>
    /// The choice both selects the tab and is passed on to Next, where it tells removal from
    /// adding, or high odds from low.
    /// </summary>
    static Order PlanHarmony(Session player, Spot spot, byte choice) =>
        Plan(player, Of(choice is HARMONY_LOW or HARMONY_HIGH ? HARMONY_BONUS : HARMONY), spot, choice);

    /// <summary>
    /// Reads mode, item spot and socket in the order of the packet. A second spot, that of the
    /// sphere, is read only when one is put in, so FindStep must run after the other reads.
    /// </summary>
    static Order PlanSocket(Session player, InPacket packet)
    {
        var kind = Of(SEED);
        var mode = packet.GetUInt8();
        var spot = ReadSpot(packet, kind);
        var socket = packet.GetUInt8();
        return new(kind, spot, FindStep());

        Upgrade? FindStep()
        {
            if (player.Bags.CarriedOrWorn(spot) is not { Broken: null } thing) return null;
            if (mode == SPHERE_OUT) return Socket(thing, socket, null);
            if (mode != SPHERE_IN) return null;
            var source = ReadSpot(packet, kind);
            if (player.Bags.Carried(source) is not { } sphere) return null;
            // Socket sees the sphere but not where it lies. Try needs the slot to take that
            // sphere, as it is not among the materials.
            return Socket(thing, socket, sphere) is { } setting ? setting with { Source = source } : null;
        }
    }

    /// <summary>Adds the talismans that the player has selected, except those without effect.</summary>
    static Order WithTalismans(Order order, bool hasLuck, bool hasAssembly)
    {
        if (order.Step is not { } step) return order;
        // A step that cannot fail uses up no talisman. The copy keeps its Points, because "with"
        // does not run the initializer again: a step from level 9 has three materials and gives 6
        // points, also with both talismans added.
        if (hasLuck && step.SuccessRate < 100)
            step = step with { SuccessRate = step.SuccessRate + RecipePanel.TALISMAN_RATE, Materials = [.. step.Materials, new(ItemId.LUCK_TALISMAN)] };
        // Without a result of failure, Try leaves the item as it was when the attempt fails. The
        // materials are still spent.
        if (hasAssembly && step.ResultOfFailure is not null)
            step = step with { ResultOfFailure = null, Materials = [.. step.Materials, new(ItemId.ASSEMBLY_TALISMAN)] };
        return order with { Step = step };
    }

    /// <summary>Sends the cost and result of a step. An impossible step has a success rate of 0.</summary>
    static void Offer(Session player, Order order)
    {
        if (player.Bags.CarriedOrWorn(order.Spot) is not { } thing) return;
        var objection = WhyNotWhileWorn(player, order);
        if (!objection.IsEmpty)
        {
            player.Warn(T("{0} Take it off before it is reforged.", objection));
            // An objection is only found for an order that has a step, so the step is not null
            // here.
            order = order with { Step = order.Step! with { SuccessRate = 0 } };
        }
        player.Send(order.Kind.Requirements, packet => Write(packet, player, order.Kind.RequirementFields, order, thing));
    }

    /// <summary>The reason why the player could not wear what a worn item would become. It would stay on, but could not be put on again.</summary>
    static Caption WhyNotWhileWorn(Session player, Order order)
    {
        if (order is not { Spot: { Storage: StorageType.Wardrobe, Slot: var place }, Step.Preview: var next }) return default;
        // Only a reforge to the next tier changes the id. Other upgrades of worn items pass
        // without this check.
        if (next.Id == player.Bags[order.Spot]!.Id) return default;
        return ItemsAnswers.WhyNotWorn(player, next.WithCalculatedValues(), place);
    }

    void Work(Session player, ushort code, Order order)
    {
        var (kind, spot, step) = order;
        // Must be read before Try, which replaces the item in this slot.
        var hadQuality = player.Bags[spot]?.Quality is not null;
        var result = Try(player, order);
        if (result == SUCCESS)
        {
            Bench.GiveRewardPoints(player, step!.Points);
            player.Report(Deed.UPGRADE, player.Bags[spot]!.Id);
            if (hadQuality && player.Bags[spot]!.Quality is null) player.Tell(T("Its quality has gone into the next kind, which is stronger even without it."));
        }
        player.Send(code, packet =>
        {
            if (kind.IsResultFirst) packet.AddUInt8(result);
            if (kind.HasInt32Slot) packet.AddWideSpot(spot);
            else packet.AddSpot(spot);
            if (!kind.IsResultFirst) packet.AddUInt8(result);
            // Refusals end after the spot and the code. Otherwise the item is read from the slot
            // again, so its stars are those after the attempt, while price and preview are still
            // those of the planned step.
            if (result is SUCCESS or FAILURE) Write(packet, player, result == SUCCESS ? kind.SuccessFields : kind.FailureFields, order, player.Bags[spot]!);
        });
    }

    byte Try(Session player, Order order)
    {
        // The kinds have different codes for refusals.
        (byte Unfit, byte Lacking, byte NoRoom) refusals = order.Kind.Tab switch
        {
            SEED => (4, 8, 12),
            QUALITY_ATTRIBUTES => (2, 2, 2),
            _ => (3, 5, 3),
        };
        if (order.Step is not { } step || !WhyNotWhileWorn(player, order).IsEmpty) return refusals.Unfit;
        var bags = player.Bags;
        var isSuccess = Realm.Chance(step.SuccessRate);
        // Holds unless a later step sets another code, so the early returns below report a lack of
        // materials.
        var result = refusals.Lacking;
        bags.TryTransaction(() =>
        {
            if (!bags.Take([Thing.Coins(step.Price), .. step.Materials])) return false;
            if (step.Source is { } source && !bags.Take(source)) return false;
            // The cost is taken before the outcome counts. A failure returns true to keep the
            // payment, and a player who lacks something is refused whatever the draw was.
            if (!isSuccess)
            {
                result = FAILURE;
                return step.ResultOfFailure is null || bags.Replace(order.Spot, step.ResultOfFailure);
            }
            // The freed sphere needs room in the inventory before the socket is emptied, or the
            // upgrade is refused.
            if (step.RemovedSphere is { } freed && !bags.Put(StorageType.Inventory, freed))
            {
                result = refusals.NoRoom;
                return false;
            }
            // A preview with a random result must not be given out: for an excellent option it has
            // all missing bits set at once, where the draw adds one.
            var after = step.RandomResult is { } draw ? bags[order.Spot]!.Reroll(() => draw(Realm)) : step.Preview;
            if (!bags.Replace(order.Spot, after)) return false;
            result = SUCCESS;
            return true;
        });
        return result;
    }

    static void Write(OutPacket packet, Session player, UpgradeField[] fields, Order order, Thing thing)
    {
        // For an impossible step, the item stands in as its own preview, with rate, price and
        // points of 0 and no materials. Available still looks at the order itself.
        var step = order.Step ?? new(thing, 0, 0);
        var stars = Stars(order.Kind.Tab, thing);
        // The fields go out in the order of the array, which the client must read in the same
        // order.
        foreach (var field in fields)
            _ = field switch
            {
                UpgradeField.Available => packet.AddBool(order.Step is not null),
                UpgradeField.Stars => packet.AddUInt8(stars.Count).AddUInt8(stars.Lit),
                UpgradeField.Preview => packet.AddThing(step.Preview),
                UpgradeField.MaxSockets => packet.AddInt32(MaxSockets(thing)),
                UpgradeField.Price => packet.AddInt64(step.Price),
                UpgradeField.Rate => packet.AddUInt8((byte)step.SuccessRate),
                UpgradeField.Reward => packet.AddInt32(step.Points).AddBool(Bench.HasReachedDailyLimit(player)),
                UpgradeField.Cap => packet.AddBool(Bench.HasReachedDailyLimit(player)),
                UpgradeField.Warning => packet.AddBool(step.ResultOfFailure is not null),
                _ => packet.AddList(step.Materials, material => Recipe.WriteMaterial(packet, material)),
            };
    }
}
