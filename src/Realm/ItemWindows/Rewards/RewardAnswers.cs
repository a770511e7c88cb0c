using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Gifts: those that the game shows in a window of their own, and those of commands.</summary>
public static class Rewards
{
    /// <summary>Gives all of the things and shows them; false, and nothing given, when there is no room.</summary>
    public static bool Reward(this Session player, params IReadOnlyList<Thing> things)
    {
        if (!player.Bags.Give(things.Select(thing => VendorAnswers.WithSaleWarning(player, thing)))) return false;
        player.ShowReward(things);
        return true;
    }

    /// <summary>Gives and shows a reward that can wait; without room a message box says that it does.</summary>
    public static bool RewardOrExplain(this Session player, params IReadOnlyList<Thing> things)
    {
        if (player.Reward(things)) return true;
        player.ShowBox(T("Your bag is full. The reward waits until you have room."));
        return false;
    }

    /// <summary>Gives what a command brings, without a window; without room the chat says so.</summary>
    /// <param name="addsPages">The bag grows for it, as far as it can.</param>
    public static bool Present(this Session player, IEnumerable<Thing> things, bool addsPages = false)
    {
        while (!player.Bags.Give(things))
        {
            if (addsPages && player.Bags.AddPage(StorageType.Inventory)) continue;
            player.Tell(T("Your bag is full."));
            return false;
        }
        return true;
    }

    /// <summary>Names in passing what was found, without a window. Coins are not named if the player has switched that off.</summary>
    public static void ShowFind(this Session player, Thing thing)
    {
        const bool IS_ALWAYS_SHOWN = false;

        player.Send(PacketCode.ITEM_NOTIFICATION, packet => packet.AddThing(thing).AddBool(IS_ALWAYS_SHOWN));
    }

    /// <summary>Only shows what was given in another way, as within a deal.</summary>
    public static void ShowReward(this Session player, params IReadOnlyList<Thing> things) => player.Send(PacketCode.GENERIC_WINDOW_REWARDS, packet =>
        packet.AddWideList(things, thing => packet.AddThing(thing)));

    /// <summary>Shows what several rewards came to, with like things added up; nothing if there were none.</summary>
    public static void ShowHaul(this Session player, IEnumerable<Thing> things)
    {
        var sums = things.GroupBy(static thing => (thing.Id, thing.Level))
            .Select(static like => like.First() with { Count = like.Sum(static thing => thing.Count) }).ToList();
        if (sums.Count > 0) player.ShowReward(sums);
    }
}

/// <summary>Shows together what comes at once, and lets a player try the reward window.</summary>
sealed class RewardAnswers : Answers
{
    /// <summary>Seconds in which several requests of one click arrive.</summary>
    const double AT_ONCE = 0.2;

    sealed record Gift(Thing? Thing);

    /// <summary>What has been given and not been shown yet.</summary>
    readonly Dictionary<Session, List<Thing>> _hauls = [];

    public RewardAnswers(PracticeRealm realm) : base(realm) =>
        Command("reward", T("thing…: gives and shows things such as 7181, 7170x20 or 21+9"), static (player, words) =>
        {
            // Throws if no thing is named.
            words.Word(0);
            if (!player.Reward([.. words.Select(Read)])) throw new CommandFault(T("There is no room for that."));
        });

    /// <summary>Shows things together with all others that come at once, so that several crates or letters open one window.</summary>
    public void ShowSoon(Session player, params IEnumerable<Thing> things)
    {
        if (_hauls.TryAdd(player, [])) Realm.Later(AT_ONCE, () => { if (_hauls.Remove(player, out var haul)) player.ShowHaul(haul); });
        _hauls[player].AddRange(things);
    }

    static Thing Read(string word)
    {
        try { return Catalogue.Parse<Gift>(word) is [{ Thing: { Count: > 0 } thing }] ? thing : throw new FormatException(); }
        catch (FormatException) { throw new CommandFault(T("There is no such thing as {0}.", word)); }
    }
}
