using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using static Talveria.Client.ItemWindows.ErrtelUpgradeData;

namespace Talveria.Realm;

/// <summary>Upgrades errtels, and puts them into the sockets of a pentagram.</summary>
sealed class ErrtelAnswers : Answers
{
    const byte DONE = 0, UNFIT = 1;

    public ErrtelAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ERRTEL_UPGRADE_DATA, static (player, packet) => ListSteps(player, player.Bags.CarriedOrWorn(Spot.Read(packet))));
        On(PacketCode.ERRTEL_UPGRADE_LEVEL, (player, packet) => Raise(player, packet, LEVEL));
        On(PacketCode.ERRTEL_UPGRADE_RANK, (player, packet) => Raise(player, packet, RANK));

        // The client shows on each empty socket which errtel fits.
        OnFirstEntered(static player => player.Send(PacketCode.PENTAGRAM_EMPTY_ERRTELS, static packet =>
            packet.AddList(Enumerable.Range(0, PentagramSocketType.MAX), socket =>
                packet.AddUInt8((byte)socket).AddThing(new(UIPentagram.ErrtelOf(socket))))));
        OnRequest(PacketCode.PENTAGRAM_UNLOCK_SLOT, static (player, packet, answer) =>
        {
            var spot = Spot.Read(packet);
            var socket = packet.GetUInt8();
            return answer.AddSpot(spot).AddUInt8(socket).AddUInt8(Unlock(player, spot, socket));
        });
        OnRequest(PacketCode.PENTAGRAM_ADD_ERRTEL, (player, packet, answer) =>
        {
            var spot = Spot.Read(packet);
            var socket = packet.GetUInt8();
            var slot = packet.GetUInt8();
            return answer.AddSpot(spot).AddUInt8(socket).AddUInt8(slot).AddUInt8(Add(player, spot, socket, Spot.InBag(slot)));
        });
        OnRequest(PacketCode.PENTAGRAM_REMOVE_ERRTEL, static (player, packet, answer) =>
        {
            var spot = Spot.Read(packet);
            var socket = packet.GetUInt8();
            return answer.AddSpot(spot).AddUInt8(socket).AddUInt8(Remove(player, spot, socket));
        });

        // #hero also gives the pentagram of SampleItems. This is the errtel that it lacks, and the keys to its locked sockets.
        OnHeroCommand(player =>
        {
            var errtel = new Thing(UIPentagram.ErrtelOf(PentagramSocketType.INTEGRITY)) { Element = ElementAttributeType.WATER };
            Thing[] things = [Ranked(errtel), new(UIPentagram.UnlockItemOf(PentagramSocketType.DIVINITY)), new(UIPentagram.UnlockItemOf(PentagramSocketType.RADIANCE))];
            player.GiveOrExplain(things.Where(thing => player.Bags.Count(thing.Id) == 0));
        });
    }

    /// <summary>
    /// Gives a pentagram or errtel that is for sale the element of the player's own, because errtels only fit a pentagram of the same
    /// element. If the player has none, the element stays open.
    /// </summary>
    public static Thing WithOwnElement(Session player, Thing thing)
    {
        if (!IsElemental(thing) || thing.Element != ElementAttributeType.NONE) return thing;
        var own = player.Bags.Things.Values.Where(IsElemental).MaxBy(static own => own.Info.Kind == ItemKind2.PENTAGRAM);
        return thing with { Element = own?.Element ?? ElementAttributeType.NONE };
    }

    /// <summary>The item that a buyer gets.</summary>
    public Thing WithOwnOrRandomElement(Session player, Thing thing)
    {
        var offered = WithOwnElement(player, thing);
        if (!IsElemental(offered) || offered.Element != ElementAttributeType.NONE) return offered;
        return offered with { Element = (byte)Realm.Random.Next(ElementAttributeType.FIRE, ElementAttributeType.MAX) };
    }

    static bool IsElemental(Thing thing) => thing.Info.Kind is ItemKind2.PENTAGRAM or ItemKind2.ERRTEL;

    // Upgrades

    /// <summary>The possible upgrades, at most one per rank. A rank needs a minimum level of the ranks before it.</summary>
    static IEnumerable<ErrtelUpgradeData> Steps(Thing? errtel)
    {
        if (errtel is not { Info.Kind: ItemKind2.ERRTEL }) yield break;
        for (byte rank = 0; rank < ItemDefine.MAX_ERRTEL_RANK; rank++)
        {
            if (rank == errtel.ErrtelOptions.Count)
            {
                yield return new(rank, RANK, 90 - 15 * rank, 5000 * (rank + 1), ItemId.MAKERS_PEARL, rank + 1);
                yield break;
            }
            var level = errtel.ErrtelOptions[rank].Grade;
            if (level < HIGHEST_LEVEL)
                yield return new(rank, LEVEL, 90 - 10 * rank - 5 * level, 500 * (rank + 1) * (level + 1), ItemId.EMBER, rank + 1);
            if (level < ItemDefine.MIN_ERRTEL_RANK_LEVEL) yield break;
        }
    }

    static void ListSteps(Session player, Thing? errtel) => player.Send(PacketCode.ERRTEL_UPGRADE_DATA, packet =>
    {
        foreach (var step in Steps(errtel))
            packet.AddUInt8(step.Rank).AddUInt8(step.Type).AddFloat(step.SuccessRate)
                .AddInt64(step.Price).AddUInt16(step.MaterialID).AddInt32(step.MaterialAmount);
    });

    void Raise(Session player, InPacket packet, byte type)
    {
        const byte LACKING = 3;

        var spot = Spot.Read(packet);
        var rank = packet.GetUInt8();
        var bags = player.Bags;
        var result = UNFIT;
        var isSuccess = false;
        if (player.Bags.CarriedOrWorn(spot) is { } errtel && Steps(errtel).FirstOrDefault(step => (step.Rank, step.Type) == (rank, type)) is { } step)
        {
            var after = type == RANK ? Ranked(errtel) : Leveled(errtel, rank);
            isSuccess = Realm.Chance(step.SuccessRate);
            var isPaid = bags.TryTransaction(() =>
                bags.Take(Thing.Coins(step.Price), new(step.MaterialID, step.MaterialAmount)) && (!isSuccess || bags.Replace(spot, after)));
            result = isPaid ? DONE : LACKING;
            if (isPaid && isSuccess) player.Report(Deed.UPGRADE, errtel.Id);
        }
        player.Send(packet.Code, answer =>
        {
            answer.AddSpot(spot).AddUInt8(rank).AddUInt8(result);
            if (result == DONE) answer.AddBool(isSuccess);
        });
    }

    static Thing Leveled(Thing errtel, byte rank)
    {
        var options = errtel.ErrtelOptions.ToArray();
        options[rank] = options[rank] with { Grade = (byte)(options[rank].Grade + 1) };
        return errtel with { ErrtelOptions = options };
    }

    /// <summary>The errtel with one more rank, which has a random option.</summary>
    Thing Ranked(Thing errtel) =>
        errtel with { ErrtelOptions = [.. errtel.ErrtelOptions, new(Realm.Pick(OptionTables.ErrtelOptionsOf(errtel, errtel.ErrtelOptions.Count + 1)), 0)] };

    // Pentagrams

    static Thing? Pentagram(Session player, Spot spot) => player.Bags.CarriedOrWorn(spot) is { Info.Kind: ItemKind2.PENTAGRAM } pentagram ? pentagram : null;

    /// <summary>Puts an errtel into a socket, or empties it. This also unlocks the socket.</summary>
    static bool Set(Session player, Spot spot, byte socket, Thing? errtel)
    {
        if (player.Bags[spot] is not { } pentagram) return false;
        var others = pentagram.Errtels.Where(one => one.Socket != socket);
        return player.Bags.Replace(spot, pentagram with { Errtels = [.. others.Append((Socket: socket, errtel)).OrderBy(static one => one.Socket)] });
    }

    /// <summary>Unlocks a socket with its key. The first socket needs none.</summary>
    static byte Unlock(Session player, Spot spot, byte socket)
    {
        const byte NO_KEY = 2;

        if (socket >= PentagramSocketType.MAX || Pentagram(player, spot) is not { } pentagram) return UNFIT;
        if (pentagram.Errtels.Any(one => one.Socket == socket)) return UNFIT;
        var keys = new Thing(UIPentagram.UnlockItemOf(socket), socket == 0 ? 0 : 1);
        return player.Bags.TryTransaction(() => player.Bags.Take(keys) && Set(player, spot, socket, null)) ? DONE : NO_KEY;
    }

    /// <summary>Puts an errtel into a socket. The client shows one without ranks as an empty socket, so it gets its first rank.</summary>
    byte Add(Session player, Spot spot, byte socket, Spot source)
    {
        if (Pentagram(player, spot) is not { } pentagram || !pentagram.Errtels.Contains((socket, null))) return UNFIT;
        if (player.Bags.Carried(source) is not { } errtel) return UNFIT;
        if (errtel.Id != UIPentagram.ErrtelOf(socket) || errtel.Element != pentagram.Element) return UNFIT;
        if (errtel.ErrtelOptions.Count == 0) errtel = Ranked(errtel);
        return player.Bags.TryTransaction(() => player.Bags.Take(source) && Set(player, spot, socket, errtel)) ? DONE : UNFIT;
    }

    static byte Remove(Session player, Spot spot, byte socket)
    {
        const byte NO_ROOM = 2;

        if (Pentagram(player, spot)?.Errtels.FirstOrDefault(one => one.Socket == socket).Errtel is not { } errtel) return UNFIT;
        return player.Bags.TryTransaction(() => player.Bags.Put(StorageType.Inventory, errtel) && Set(player, spot, socket, null)) ? DONE : NO_ROOM;
    }
}
