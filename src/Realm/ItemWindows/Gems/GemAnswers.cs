using Talveria.Client.Items;
using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>The pearl cutter makes gems, raises and sets them, and grinds weapons and armour into their dust.</summary>
sealed class GemAnswers : Answers
{
    const string CUTTER = "PearlCutter";
    const ushort TALISMAN = UIItemUpgrade.ASSEMBLY_TALISMAN;
    const int PLACES = 12, SHARDS_A_GRADE = 3;
    const byte DONE = 0, UNFIT = 1, NO_MATERIALS = 2, NO_ROOM = 2, NO_TALISMAN = 3;

    static readonly List<Recipe> s_recipes = Catalogue.Read<Recipe>("GemMixes");

    public GemAnswers(PracticeRealm realm) : base(realm)
    {
        Talked(CUTTER, static (player, _) => player.Send(PacketCode.GEM_SOCKET_OPEN, packet =>
        {
            packet.AddUInt8(DONE).AddWideList(s_recipes, recipe => packet.AddUInt16(recipe.Id).AddString(recipe.Name));
            packet.AddBool(true).AddBool(true).AddBool(true).AddBool(true).AddThing(new(TALISMAN)).AddInt64(player.Bags.Count(TALISMAN));
        }));
        Answer(PacketCode.GEM_SOCKET_MIX_INFORMATION, static (player, packet, answer) =>
            ReadRecipe(packet) is { } recipe ? recipe.Write(answer.AddUInt8(DONE), player) : answer.AddUInt8(UNFIT));
        Answer(PacketCode.GEM_SOCKET_MIX, (player, packet, answer) => Mix(player, packet).Write(answer));

        Answer(PacketCode.GEM_SOCKET_UPGRADE_GEM_LIST, static (player, _, answer) =>
            AddItems(answer, Carried(player, static gem => Gems.IsGem(gem) && Gems.Raised(gem) is not null)));
        Answer(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, ShowGrades);
        Answer(PacketCode.GEM_SOCKET_UPGRADE_GEM, Raise);

        Answer(PacketCode.GEM_SOCKET_INSERT_ITEM_LIST, static (player, _, answer) =>
            AddItems(answer.AddUInt8(DONE),
                [.. player.Bags.In(StorageType.Wardrobe).Where(static one => HasSockets(one.Thing)), .. Carried(player, HasSockets)]));
        Answer(PacketCode.GEM_SOCKET_INSERT_ITEM_SELECT, static (player, packet, answer) =>
            Spot.ReadWide(packet) is { IsAtHand: true } spot && HasSockets(player.Bags[spot])
                ? AddItem(answer.AddUInt8(DONE), player, spot) : answer.AddUInt8(UNFIT));
        Answer(PacketCode.GEM_SOCKET_INSERT_GEM_LIST, static (player, packet, answer) =>
            AddItems(answer, ReadSocket(player, packet) is (_, _, { } socket) ? Carried(player, gem => Gems.Fits(gem, socket)) : []));
        Answer(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT, Insert);
        Answer(PacketCode.GEM_SOCKET_INSERT_GEM_DESTROY, TakeOut);

        Answer(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION, static (_, _, answer) => answer.AddUInt8(DONE).AddInt32(PLACES).AddInt32(2)
            .AddThing(new(Gems.SALT)).AddUInt8(ItemColorType.COMMON).AddThing(new(Gems.SHARDS)).AddUInt8(ItemColorType.LEGENDARY));
        Answer(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_LIST, static (player, _, answer) => AddItems(answer.AddUInt8(DONE), Carried(player, Upgrades.IsArms),
            piece => answer.AddThing(new(Gems.SALT)).AddInt64(Gems.DustOf(piece)[0].Count)));
        Answer(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_SELECT, ShowDust);
        Answer(PacketCode.GEM_SOCKET_DISASSEMBLE, Grind);
    }

    /// <summary>Every request here is answered under its own code, after the news of what it has changed.</summary>
    void Answer(ushort code, Func<Session, InPacket, OutPacket, OutPacket> write) =>
        On(code, (player, packet) => player.Send(write(player, packet, OutPacket.Create(code))));

    static List<(Spot Spot, Thing Thing)> Carried(Session player, Func<Thing, bool> fits) =>
        player.Bags.In(StorageType.Inventory).FindAll(one => fits(one.Thing));

    static OutPacket AddItem(OutPacket packet, Session player, Spot spot) => packet.AddWideSpot(spot).AddThing(player.Bags[spot]!);

    static OutPacket AddItems(OutPacket packet, List<(Spot Spot, Thing Thing)> things, Action<Thing>? more = null)
    {
        packet.AddInt32(things.Count);
        foreach (var (spot, thing) in things)
        {
            packet.AddWideSpot(spot).AddThing(thing);
            more?.Invoke(thing);
        }
        return packet;
    }

    // Making and raising

    static Recipe? ReadRecipe(InPacket packet) => packet.GetUInt16() is var id ? s_recipes.Find(recipe => recipe.Id == id) : null;

    Outcome Mix(Session player, InPacket packet) =>
        !player.IsAt(CUTTER) ? Verdict.NotHere
        : ReadRecipe(packet) is not { } recipe ? Verdict.NoRecipe
        : new Bench(Realm, player, recipe) { Amount = packet.GetInt64(), UsesTalisman = packet.GetBool() }.Make();

    static Thing CostOf(Thing gem) => new(Gems.SHARDS, SHARDS_A_GRADE * Gems.GradeOf(gem));

    static OutPacket ShowGrades(Session player, InPacket packet, OutPacket answer)
    {
        if (player.Bags.Carried(Spot.ReadWide(packet)) is not { } gem || !Gems.IsGem(gem)) return answer.AddUInt8(UNFIT);
        var (next, cost) = (Gems.Raised(gem), CostOf(gem));
        answer.AddUInt8(DONE).AddThing(gem).AddBool(next is not null);
        return next is null ? answer : Recipe.WriteMaterial(answer.AddThing(next), cost).AddBool(player.Bags.Count(cost.Id) >= cost.Count);
    }

    static OutPacket Raise(Session player, InPacket packet, OutPacket answer)
    {
        var spot = Spot.ReadWide(packet);
        if (!player.IsAt(CUTTER) || player.Bags.Carried(spot) is not { } gem || !Gems.IsGem(gem) || Gems.Raised(gem) is not { } next)
            return answer.AddUInt8(UNFIT);
        if (!player.Bags.Try(() => player.Bags.Take(CostOf(gem)) && player.Bags.Change(spot, next))) return answer.AddUInt8(NO_MATERIALS);
        player.Did(Deed.UPGRADE, gem.Id);
        return new Outcome(Verdict.Success, next).Write(answer);
    }

    // Sockets

    static bool HasSockets(Thing? piece) => piece is not null && Gems.Complete(piece).GemSockets.Count > 0;

    /// <summary>The socket is none where the player has no such thing at hand.</summary>
    static (Spot Spot, byte Place, GemSocket? Socket) ReadSocket(Session player, InPacket packet)
    {
        var (spot, place) = (Spot.ReadWide(packet), packet.GetUInt8());
        return (spot, place, spot.IsAtHand && player.Bags[spot] is { } piece ? Gems.Complete(piece).GemSockets.ElementAtOrDefault(place) : null);
    }

    static OutPacket Insert(Session player, InPacket packet, OutPacket answer)
    {
        var (spot, place, socket) = ReadSocket(player, packet);
        var (from, bags) = (Spot.ReadWide(packet), player.Bags);
        if (!player.IsAt(CUTTER) || socket is null || !Gems.Fits(bags.Carried(from), socket)) return answer.AddUInt8(UNFIT);
        bags.Try(() => bags.Change(spot, Gems.With(bags[spot]!, place, bags[from])) && bags.Take(from));
        return AddItem(answer.AddUInt8(DONE), player, spot);
    }

    static OutPacket TakeOut(Session player, InPacket packet, OutPacket answer)
    {
        var (spot, place, socket) = ReadSocket(player, packet);
        var (isSaved, bags) = (packet.GetBool(), player.Bags);
        if (!player.IsAt(CUTTER) || socket?.Gem is not { } gem) return answer.AddUInt8(UNFIT);
        if (isSaved && bags.Count(TALISMAN) == 0) return answer.AddUInt8(NO_TALISMAN);
        if (!bags.Try(() => bags.Change(spot, Gems.With(bags[spot]!, place, null))
            && (!isSaved || bags.Take(new Thing(TALISMAN)) && bags.Put(StorageType.Inventory, gem))))
            return answer.AddUInt8(NO_ROOM);
        return AddItem(answer.AddUInt8(DONE), player, spot).AddInt64(bags.Count(TALISMAN));
    }

    // Dust

    static bool CanGrind(Session player, Spot spot) => player.Bags.Carried(spot) is { } piece && Upgrades.IsArms(piece);

    static OutPacket ShowDust(Session player, InPacket packet, OutPacket answer)
    {
        var (place, spot) = (packet.GetUInt8(), Spot.ReadWide(packet));
        if (place >= PLACES || !CanGrind(player, spot)) return answer.AddUInt8(UNFIT);
        var dusts = Gems.DustOf(player.Bags[spot]!);
        return AddItem(answer.AddUInt8(DONE).AddUInt8(place), player, spot)
            .AddList(dusts, dust => answer.AddUInt16(dust.Id).AddInt64(dust.Count)).AddInt64(dusts[0].Count);
    }

    static OutPacket Grind(Session player, InPacket packet, OutPacket answer)
    {
        var (spots, bags) = (packet.List(packet.GetInt32(), Spot.ReadWide), player.Bags);
        if (!player.IsAt(CUTTER) || spots.Count is 0 or > PLACES || spots.Distinct().Count() < spots.Count || !spots.All(spot => CanGrind(player, spot)))
            return answer.AddUInt8(UNFIT);
        Thing[] dusts =
        [
            .. spots.SelectMany(spot => Gems.DustOf(bags[spot]!)).GroupBy(static dust => dust.Id, static dust => dust.Count)
                .Select(static same => new Thing(same.Key, same.Sum())),
        ];
        return bags.Try(() => spots.All(spot => bags.Take(spot)) && bags.Give(dusts))
            ? new Outcome(Verdict.Success, dusts).Write(answer) : answer.AddUInt8(NO_ROOM);
    }
}
