/*
 * Answers a crafting window whose actions come as separate requests: lists and previews that only
 * read the bags, and requests that change them. The constructor binds each packet code to its
 * handler. Nothing is remembered between requests, so Mix, Raise, Insert, TakeOut and Grind check
 * again that the player is at the cutter and that the request fits. Mix leaves payment and the
 * roll to Bench; the other four roll nothing and change the bags inside one TryTransaction, which
 * fails as a whole if a step returns false.
 */
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The pearl cutter makes and upgrades gems, puts them into sockets, and grinds weapons and armour to dust.</summary>
sealed class GemAnswers : Answers
{
    const string CUTTER = "PearlCutter";

    /// <summary>How many items can be ground at once.</summary>
    const int MAX_GROUND = 12;

    /// <summary>How many shards an upgrade costs per grade of the gem.</summary>
    const int SHARDS_PER_GRADE = 3;

    /// <summary>
    /// The result bytes that the handlers share. A handler that needs more declares its own from 2
    /// on, so the same number differs by packet: 2 is NO_MATERIALS in Raise but NO_ROOM in TakeOut
    /// and Grind.
    /// </summary>
    const byte DONE = 0, UNFIT = 1;

    static readonly List<Recipe> s_recipes = Catalogue.Read<Recipe>("GemMixes");

    public GemAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(CUTTER, static (player, _) => player.Send(PacketCode.GEM_SOCKET_OPEN, packet =>
        {
            packet.AddUInt8(DONE).AddListWithInt32Count(s_recipes, recipe => packet.AddUInt16(recipe.Id).AddString(recipe.Name));
            // Enables upgrades, sockets, grinding and the talisman that saves a removed gem.
            packet.AddBool(true).AddBool(true).AddBool(true).AddBool(true).AddThing(new(ASSEMBLY_TALISMAN)).AddInt64(player.Bags.Count(ASSEMBLY_TALISMAN));
        }));
        OnRequest(PacketCode.GEM_SOCKET_MIX_INFORMATION, static (player, packet, answer) =>
            ReadRecipe(packet) is { } recipe ? recipe.Write(answer.AddUInt8(DONE), player) : answer.AddUInt8(UNFIT));
        OnRequest(PacketCode.GEM_SOCKET_MIX, (player, packet, answer) => Mix(player, packet).Write(answer));

        // Gems of the highest grade are left out, because they have no next grade.
        OnRequest(PacketCode.GEM_SOCKET_UPGRADE_GEM_LIST, static (player, _, answer) =>
            answer.AddWideChoices(player.Bags.Carried(static gem => Gems.IsGem(gem) && Gems.NextGradeOf(gem) is not null)));
        OnRequest(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, ShowGrades);
        OnRequest(PacketCode.GEM_SOCKET_UPGRADE_GEM, Raise);

        OnRequest(PacketCode.GEM_SOCKET_INSERT_ITEM_LIST, static (player, _, answer) => answer.AddUInt8(DONE).AddWideChoices(player.Bags.CarriedOrWorn(HasSockets)));
        OnRequest(PacketCode.GEM_SOCKET_INSERT_ITEM_SELECT, SelectPiece);
        OnRequest(PacketCode.GEM_SOCKET_INSERT_GEM_LIST, static (player, packet, answer) =>
            answer.AddWideChoices(ReadSocket(player, packet) is (_, _, { } socket) ? player.Bags.Carried(gem => Gems.Fits(gem, socket)) : []));
        OnRequest(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT, Insert);
        OnRequest(PacketCode.GEM_SOCKET_INSERT_GEM_DESTROY, TakeOut);

        // The two kinds of dust, each with its frame colour.
        OnRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION, static (_, _, answer) => answer.AddUInt8(DONE).AddInt32(MAX_GROUND).AddInt32(2)
            .AddThing(new(Gems.SALT)).AddUInt8(ItemColorType.COMMON).AddThing(new(Gems.SHARDS)).AddUInt8(ItemColorType.LEGENDARY));
        OnRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_LIST, static (player, _, answer) => answer.AddUInt8(DONE).AddListWithInt32Count(
            player.Bags.Carried(Upgrades.IsWeaponOrArmour),
            one => AddItem(answer, player, one.Spot).AddThing(new(Gems.SALT)).AddInt64(SaltOf(one.Thing))));
        OnRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_SELECT, ShowDust);
        OnRequest(PacketCode.GEM_SOCKET_DISASSEMBLE, Grind);
    }

    /// <summary>
    /// Reads the slot at the time of the call, so after a change the answer shows the changed item.
    /// The slot must be filled, which callers check first.
    /// </summary>
    static OutPacket AddItem(OutPacket packet, Session player, Spot spot) => packet.AddWideSpot(spot).AddThing(player.Bags[spot]!);

    // Making and upgrading

    static Recipe? ReadRecipe(InPacket packet)
    {
        // Read once, before the search. Inside the lambda it would read further into the packet
        // for each recipe that is compared.
        var id = packet.GetUInt16();
        return s_recipes.Find(recipe => recipe.Id == id);
    }

    Outcome Mix(Session player, InPacket packet)
    {
        if (!player.IsAt(CUTTER)) return Verdict.NotHere;
        if (ReadRecipe(packet) is not { } recipe) return Verdict.NoRecipe;
        // The initializers run in the order they are written, which must stay the order of the
        // fields in the packet. Bench checks the range of the amount and whether the recipe takes
        // a talisman.
        return new Bench(Realm, player, recipe) { Amount = packet.GetInt64(), UsesTalisman = packet.GetBool() }.Make();
    }

    /// <summary>
    /// The cost follows the grade that the gem has now, not the one it will get: a gem of grade 2
    /// costs 3 * 2 = 6 shards.
    /// </summary>
    static Thing CostOf(Thing gem) => new(Gems.SHARDS, SHARDS_PER_GRADE * Gems.GradeOf(gem));

    static OutPacket ShowGrades(Session player, InPacket packet, OutPacket answer)
    {
        if (player.Bags.Carried(Spot.ReadWide(packet)) is not { } gem || !Gems.IsGem(gem)) return answer.AddUInt8(UNFIT);
        var next = Gems.NextGradeOf(gem);
        var cost = CostOf(gem);
        answer.AddUInt8(DONE).AddThing(gem).AddBool(next is not null);
        // For a gem of the highest grade the answer ends after the false flag. Otherwise the next
        // gem, the cost and whether the player can pay it follow.
        return next is null ? answer : Recipe.WriteMaterial(answer.AddThing(next), cost).AddBool(player.Bags.Has(cost));
    }

    static OutPacket Raise(Session player, InPacket packet, OutPacket answer)
    {
        const byte NO_MATERIALS = 2;

        var spot = Spot.ReadWide(packet);
        if (!player.IsAt(CUTTER)) return answer.AddUInt8(UNFIT);
        if (player.Bags.Carried(spot) is not { } gem || !Gems.IsGem(gem)) return answer.AddUInt8(UNFIT);
        if (Gems.NextGradeOf(gem) is not { } next) return answer.AddUInt8(UNFIT);
        // Payment and replacement share a transaction, so shards are not spent without the
        // upgrade. There is no separate check of the shards: too few make Take return false, which
        // leads to NO_MATERIALS.
        if (!player.Bags.TryTransaction(() => player.Bags.Take(CostOf(gem)) && player.Bags.Replace(spot, next))) return answer.AddUInt8(NO_MATERIALS);
        player.Report(Deed.UPGRADE, gem.Id);
        return new Outcome(Verdict.Success, next).Write(answer);
    }

    // Sockets

    static bool HasSockets(Thing? piece) => piece is not null && Gems.Complete(piece).GemSockets.Count > 0;

    static OutPacket SelectPiece(Session player, InPacket packet, OutPacket answer)
    {
        var spot = Spot.ReadWide(packet);
        // An empty slot fails here too, since HasSockets is false for null. AddItem relies on
        // that.
        if (!HasSockets(player.Bags.CarriedOrWorn(spot))) return answer.AddUInt8(UNFIT);
        return AddItem(answer.AddUInt8(DONE), player, spot);
    }

    /// <summary>Reads the socket of a request. Null if the player has no such item or socket.</summary>
    static (Spot Spot, byte Place, GemSocket? Socket) ReadSocket(Session player, InPacket packet)
    {
        var spot = Spot.ReadWide(packet);
        var place = packet.GetUInt8();
        // The place counts from 0, and one past the last socket gives null. An empty socket is not
        // null but has no Gem, so Insert can fill it while TakeOut refuses it.
        return (spot, place, player.Bags.CarriedOrWorn(spot) is { } piece ? Gems.Complete(piece).GemSockets.ElementAtOrDefault(place) : null);
    }

    /// <summary>Puts a gem into a socket. The previous gem is destroyed; the client has warned of that.</summary>
    static OutPacket Insert(Session player, InPacket packet, OutPacket answer)
    {
        var (spot, place, socket) = ReadSocket(player, packet);
        var from = Spot.ReadWide(packet);
        var bags = player.Bags;
        if (!player.IsAt(CUTTER) || socket is null || !Gems.Fits(bags.Carried(from), socket)) return answer.AddUInt8(UNFIT);
        // The gem is set before it is taken from its slot. In the reverse order bags[from] could
        // already be empty, and WithGem with null is how TakeOut clears a socket, so the gem would
        // be used up for nothing.
        var isDone = bags.TryTransaction(() => bags.Replace(spot, Gems.WithGem(bags[spot]!, place, bags[from])) && bags.Take(from));
        return isDone ? AddItem(answer.AddUInt8(DONE), player, spot) : answer.AddUInt8(UNFIT);
    }

    static OutPacket TakeOut(Session player, InPacket packet, OutPacket answer)
    {
        const byte NO_ROOM = 2, NO_TALISMAN = 3;

        var (spot, place, socket) = ReadSocket(player, packet);
        var isSaved = packet.GetBool();
        var bags = player.Bags;
        if (!player.IsAt(CUTTER) || socket?.Gem is not { } gem) return answer.AddUInt8(UNFIT);
        // Checked ahead of the transaction so that a missing talisman gets its own code. A failure
        // inside the transaction is reported as NO_ROOM.
        if (isSaved && bags.Count(ASSEMBLY_TALISMAN) == 0) return answer.AddUInt8(NO_TALISMAN);
        var isDone = bags.TryTransaction(() =>
        {
            if (!bags.Replace(spot, Gems.WithGem(bags[spot]!, place, null))) return false;
            // Without a talisman the removed gem is not put anywhere and is lost.
            if (!isSaved) return true;
            // The gem was read from the socket before the socket was cleared, so it is still at
            // hand here. Taking the talisman first lets a slot that it frees hold the gem.
            return bags.Take(new Thing(ASSEMBLY_TALISMAN)) && bags.Put(StorageType.Inventory, gem);
        });
        if (!isDone) return answer.AddUInt8(NO_ROOM);
        return AddItem(answer.AddUInt8(DONE), player, spot).AddInt64(bags.Count(ASSEMBLY_TALISMAN));
    }

    // Dust

    /// <summary>The amount that the client shows beside a piece. It shows only one kind of dust.</summary>
    static long SaltOf(Thing piece) => Gems.DustOf(piece).Single(static dust => dust.Id == Gems.SALT).Count;

    /// <summary>
    /// Only carried pieces pass. Worn ones are refused, unlike in the socket requests, which use
    /// CarriedOrWorn.
    /// </summary>
    static bool CanGrind(Session player, Spot spot) => player.Bags.Carried(spot) is { } piece && Upgrades.IsWeaponOrArmour(piece);

    static OutPacket ShowDust(Session player, InPacket packet, OutPacket answer)
    {
        var place = packet.GetUInt8();
        var spot = Spot.ReadWide(packet);
        // The place is only checked, from 0 to 11, and sent back in the answer; it does not select
        // the item.
        if (place >= MAX_GROUND || !CanGrind(player, spot)) return answer.AddUInt8(UNFIT);
        var piece = player.Bags[spot]!;
        return AddItem(answer.AddUInt8(DONE).AddUInt8(place), player, spot)
            .AddList(Gems.DustOf(piece), dust => answer.AddUInt16(dust.Id).AddInt64(dust.Count)).AddInt64(SaltOf(piece));
    }

    static OutPacket Grind(Session player, InPacket packet, OutPacket answer)
    {
        const byte NO_ROOM = 2;

        var spots = packet.List(packet.GetInt32(), Spot.ReadWide);
        var bags = player.Bags;
        if (!player.IsAt(CUTTER)) return answer.AddUInt8(UNFIT);
        if (spots.Count is 0 or > MAX_GROUND) return answer.AddUInt8(UNFIT);
        // A slot that is listed twice would be counted twice in the sum of dust below.
        if (spots.Distinct().Count() < spots.Count) return answer.AddUInt8(UNFIT);
        if (!spots.All(spot => CanGrind(player, spot))) return answer.AddUInt8(UNFIT);
        // Worked out before the pieces are taken, while their slots are still filled. Amounts of
        // the same dust are added up: pieces that yield 5 and 7 of one kind give a single entry of
        // 12.
        Thing[] dusts =
        [
            .. spots.SelectMany(spot => Gems.DustOf(bags[spot]!)).GroupBy(static dust => dust.Id, static dust => dust.Count)
                .Select(static same => new Thing(same.Key, same.Sum())),
        ];
        // The pieces go first, so that the slots they leave can hold the dust. If the dust still
        // does not fit, the transaction fails and the pieces stay.
        return bags.TryTransaction(() => spots.All(spot => bags.Take(spot)) && bags.Give(dusts))
            ? new Outcome(Verdict.Success, dusts).Write(answer) : answer.AddUInt8(NO_ROOM);
    }
}
