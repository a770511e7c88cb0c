using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Gives items to players, and shows them.</summary>
public static class Rewards
{
    /// <summary>Gives all items and shows them in the reward window. Returns false and gives none if there is no room.</summary>
    public static bool Reward(this Session player, params IReadOnlyList<Thing> things)
    {
        if (!player.Bags.Give(things.Select(thing => VendorAnswers.WithSaleWarning(player, thing)))) return false;
        player.ShowReward(things);
        return true;
    }

    /// <summary>Like <see cref="Reward"/>, for rewards that can be claimed later. Without room, a message box says so.</summary>
    public static bool RewardOrExplain(this Session player, params IReadOnlyList<Thing> things)
    {
        if (player.Reward(things)) return true;
        player.ShowBox(T("Your bag is full. The reward waits until you have room."));
        return false;
    }

    /// <summary>Gives items without a window. Without room, the chat says so.</summary>
    /// <param name="addsPages">Whether to add inventory pages if needed.</param>
    public static bool GiveOrExplain(this Session player, IEnumerable<Thing> things, bool addsPages = false)
    {
        while (!player.Bags.Give(things))
        {
            if (addsPages && player.Bags.AddPage(StorageType.Inventory)) continue;
            player.Tell(T("Your bag is full."));
            return false;
        }
        return true;
    }

    /// <summary>Shows a short notification for an item. Players can switch it off for coins.</summary>
    public static void ShowNotification(this Session player, Thing thing)
    {
        const bool IS_ALWAYS_SHOWN = false;

        player.Send(PacketCode.ITEM_NOTIFICATION, packet => packet.AddThing(thing).AddBool(IS_ALWAYS_SHOWN));
    }

    /// <summary>Shows items in the reward window without giving them.</summary>
    public static void ShowReward(this Session player, params IReadOnlyList<Thing> things) => player.Send(PacketCode.GENERIC_WINDOW_REWARDS, packet =>
        packet.AddListWithInt32Count(things, thing => packet.AddThing(thing)));

    /// <summary>Shows several rewards as one, with equal items added up. Shows nothing if there are none.</summary>
    public static void ShowTotal(this Session player, IEnumerable<Thing> things)
    {
        var sums = things.GroupBy(static thing => (thing.Id, thing.Level))
            .Select(static like => like.First() with { Count = like.Sum(static thing => thing.Count) }).ToList();
        if (sums.Count > 0) player.ShowReward(sums);
    }
}

/// <summary>Combines rewards that come at once into one window, and handles #reward.</summary>
sealed class RewardAnswers : Answers
{
    /// <summary>Seconds within which all requests of one click arrive.</summary>
    const double AT_ONCE = 0.2;

    /// <summary>An item of #reward, parsed like a table row.</summary>
    sealed record Gift(Thing? Thing);

    /// <summary>Items that were given but not shown yet.</summary>
    readonly Dictionary<Session, List<Thing>> _hauls = [];

    public RewardAnswers(PracticeRealm realm) : base(realm) =>
        Command("reward", T("thing…: gives and shows things such as 7181, 7170x20 or 21+9"), static (player, words) =>
        {
            // Throws if the command names no item.
            words.Word(0);
            if (!player.Reward([.. words.Select(Read)])) throw new CommandFault(T("There is no room for that."));
        });

    /// <summary>Shows items together with others that come at once, so that several crates or letters open only one window.</summary>
    public void ShowSoon(Session player, params IEnumerable<Thing> things)
    {
        if (_hauls.TryAdd(player, [])) Realm.Later(AT_ONCE, () => { if (_hauls.Remove(player, out var haul)) player.ShowTotal(haul); });
        _hauls[player].AddRange(things);
    }

    static Thing Read(string word)
    {
        try { return Catalogue.Parse<Gift>(word) is [{ Thing: { Count: > 0 } thing }] ? thing : throw new FormatException(); }
        catch (FormatException) { throw new CommandFault(T("There is no such thing as {0}.", word)); }
    }
}
