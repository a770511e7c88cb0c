/*
 * Handles the requests of the season pass window and turns deeds and tickets into progress.
 * Finished quest steps, exchanged tickets and the season command lead to Gain, which adds
 * experience, while Unlock raises the paid category. Both make their change through Advance, which
 * compares the rewards before and after it and hands over the new items. Progress is kept in the
 * character's saved Pass, which is fetched with Pass.Of so that a new day or season resets it
 * first. The set of watching players decides who receives window modules.
 */
using Talveria.Client.Commerce;

namespace Talveria.Realm;

/// <summary>The season pass. Quests and tickets give experience, and each level has rewards in every unlocked category.</summary>
sealed partial class SeasonAnswers : Answers
{
    const byte DONE = 0, REFUSED = 1;

    /// <summary>The players who have opened the window. The client does not report when it closes.</summary>
    readonly HashSet<Session> _watching = [];

    public SeasonAnswers(PracticeRealm realm) : base(realm)
    {
        OnDeed(Count);
        // Without this the set would keep the sessions of players who have left.
        OnLeft(player => _watching.Remove(player));
        On(PacketCode.SEASON_PASS_INFORMATION, (player, _) =>
        {
            // The player must be in the set before SendModules runs, or it would send nothing.
            // Opening the window again changes nothing in the set.
            _watching.Add(player);
            SendModules(player, s_modules);
        });
        On(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, SendTickets);
        On(PacketCode.SEASON_PASS_USE_TICKET, UseTickets);
        On(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, static (player, request) => player.Send(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, packet =>
        {
            // A refusal ends after this byte. Otherwise the price follows, as a thing whose id is
            // the currency, and then whether the purse covers it.
            if (PriceOf(Pass.Of(player), request.GetUInt8()) is not { } price) packet.AddUInt8(REFUSED);
            else packet.AddUInt8(DONE).AddThing(price).AddBool(player.Purse[price.Id] >= price.Count);
        }));
        On(PacketCode.SEASON_PASS_UPGRADE, (player, packet) => Unlock(player, packet.GetUInt8()));
        Command("season", T("points: gives you season experience"), (player, words) => Gain(player, words.Number(0, 1, Season.MAX_EXPERIENCE)));
        Command("seasontickets", T("count: gives you tickets of both kinds"), static (player, words) =>
            player.Bags.Give(Season.Tickets.Select(kind => new Thing(kind.Id, words.Number(0, 1, Thing.STACK_SIZE)))));
    }

    void Count(Session player, Deed deed)
    {
        foreach (var quest in Season.Quests)
        {
            if (quest.Deed != deed.Kind) continue;
            var pass = Pass.Of(player);
            var before = pass.Amounts.GetValueOrDefault(quest.Id);
            var after = quest.TotalGoal.Count(before, deed);
            // Stored before anything is sent, because AddQuest and the daily module read the
            // amount from the pass.
            pass.Amounts[quest.Id] = after;
            if (after == before) continue;
            if (_watching.Contains(player)) player.Send(PacketCode.SEASON_PASS_QUEST_UPDATE, packet => AddQuest(packet, pass, quest));
            // The whole divisions count the steps that this deed completes. With 10 needed, going
            // from 8 to 21 completes 2 steps and gives twice the experience; going from 11 to 19
            // completes none.
            if (after / quest.Needed - before / quest.Needed is > 0 and var steps) Gain(player, steps * quest.Experience);
            // The number of quests in progress has changed. After a finished step, Gain sends it.
            else if (before == 0) SendModules(player, UISeasonPass.DAILY);
        }
    }

    void Gain(Session player, int experience)
    {
        var pass = Pass.Of(player);
        var levelBefore = pass.Level;
        // Keeps the experience within the maximum, so that the level stops at 30. At 14900, a gain
        // of 500 becomes 100, and that reduced amount also goes into the day's total and to the
        // client.
        var gained = Math.Min(experience, Season.MAX_EXPERIENCE - pass.Experience);
        var hasGifts = Advance(player, () =>
        {
            pass.Experience += gained;
            pass.ExperienceOfDay += gained;
        });
        player.Send(PacketCode.SEASON_PASS_EXPERIENCE_ADD, packet => packet.AddInt32(gained));
        SendModules(player, UISeasonPass.LEVEL, UISeasonPass.DAILY, UISeasonPass.TICKETS, UISeasonPass.EXPERIENCE_BAR);
        // The reward lists depend on the level and the category, so they are sent again only after
        // a new level.
        if (pass.Level == levelBefore) return;
        SendModules(player, UISeasonPass.BENEFITS, UISeasonPass.BENEFIT_LIST);
        player.Send(PacketCode.SEASON_PASS_LEVEL_UP, packet => packet.AddUInt8((byte)pass.Level));
        player.Tell(T("You have reached season level {0}. {1}", pass.Level, hasGifts ? GremoryAnswers.Held : ""));
    }

    /// <summary>Changes the pass, and gives the items that this unlocks.</summary>
    /// <returns>Whether there were any items.</returns>
    static bool Advance(Session player, Action change)
    {
        var pass = Pass.Of(player);
        // The list is made before the change, so it holds what was out of reach until now. Rewards
        // reached earlier are not in it and cannot be given twice.
        var locked = Season.Rewards.FindAll(reward => !pass.HasUnlocked(reward));
        change();
        player.Server.Realm.Get<DetailAnswers>().Update(player);
        // Of the rewards that were locked, these are now reached. Going from level 3 to 5 gives
        // the items of levels 4 and 5 in the unlocked categories; raising the category at level 5
        // gives the new categories' items up to level 5. Rewards without a thing are left out,
        // since BonusOf applies them.
        List<Thing> things = [.. locked.Where(pass.HasUnlocked).Select(static reward => reward.Thing).OfType<Thing>()];
        GremoryAnswers.Hold(player.Character, T("Season"), GremoryAnswers.VIOLET, things);
        return things.Count > 0;
    }

    /// <summary>Whether an amount of tickets can be exchanged: at most as many as the last level needs.</summary>
    static bool MayExchange(Pass pass, ushort ticket, long amount) =>
        Season.ExperienceOf(ticket) > 0 && amount >= 1 && amount <= pass.TicketsTo(Season.MAX_EXPERIENCE, ticket);

    static void SendTickets(Session player, InPacket request) => player.Send(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, packet =>
    {
        var pass = Pass.Of(player);
        var mode = request.GetUInt8();
        // Only a preview has these two fields. Missing fields are read as 0.
        var ticket = request.GetUInt16();
        var amount = request.GetInt64();
        packet.AddUInt8(mode);
        if (mode == UISeasonPassTickets.FULL)
        {
            // False sorts before true, so the kinds that the player holds come first. The sort is
            // stable and otherwise keeps the order of Season.Tickets.
            var heldFirst = Season.Tickets.OrderBy(kind => player.Bags.Count(kind.Id) == 0);
            packet.AddList(heldFirst, kind => packet.AddThing(new(kind.Id)).AddInt32(kind.Experience)
                .AddInt64(player.Bags.Count(kind.Id)).AddInt64(pass.TicketsTo(Season.MAX_EXPERIENCE, kind.Id)));
        }
        // If the request has no ticket fields, the ticket is 0, which has no experience. The
        // exchange is then not possible, and the current level is written unchanged.
        var isPossible = MayExchange(pass, ticket, amount);
        AddLevel(packet, pass.Experience + (isPossible ? (int)amount * Season.ExperienceOf(ticket) : 0)).AddBool(isPossible);
    });

    void UseTickets(Session player, InPacket request)
    {
        var ticket = request.GetUInt16();
        var amount = request.GetInt64();
        // The check comes first, so tickets are taken only for an amount that may be exchanged. It
        // also limits the amount enough for the cast to int below.
        var isDone = MayExchange(Pass.Of(player), ticket, amount) && player.Bags.Take(new Thing(ticket, amount));
        // The last ticket may be worth more than is missing: at 14950, one ticket of 100 is
        // accepted and Gain adds 50.
        if (isDone) Gain(player, (int)amount * Season.ExperienceOf(ticket));
        else player.ShowBox(T("These tickets cannot be exchanged. None was taken."));
        player.Send(PacketCode.SEASON_PASS_USE_TICKET, isDone ? DONE : REFUSED);
    }

    /// <summary>The price of a category, minus that of the current one; null if the category is unlocked or unknown.</summary>
    static Thing? PriceOf(Pass pass, byte category) =>
        category > pass.Lane && category < Season.Categories.Length
            ? new(Purse.TALVERIANS, Season.Categories[category].Price - Season.Categories[pass.Lane].Price)
            : null;

    void Unlock(Session player, byte category)
    {
        var pass = Pass.Of(player);
        // The price is worked out before anything is taken, so an unknown or already unlocked
        // category costs nothing.
        if (PriceOf(pass, category) is not { } price || !player.Bags.Take(price))
        {
            player.Send(PacketCode.SEASON_PASS_UPGRADE, REFUSED);
            player.ShowBox(T("These rewards cannot be unlocked. Nothing was paid."));
            return;
        }
        // Must be read before Advance changes the category. From category 0 to 2 the range is
        // 1..3, which gives both Navigator and Pathfinder.
        var unlocked = Season.Categories[(pass.Lane + 1)..(category + 1)];
        Advance(player, () => pass.Lane = category);
        // The modules come first, because the client rebuilds all categories from them. The reply then animates the new ones.
        SendModules(player, UISeasonPass.BENEFITS, UISeasonPass.BENEFIT_LIST);
        player.Send(PacketCode.SEASON_PASS_UPGRADE, packet => packet.AddUInt8(DONE).AddList(unlocked, opened => packet.AddUInt8(opened.Id)));
    }
}
