/*
 * Writes the season pass window as modules, each an id byte followed by its own fields.
 * SendModules puts the requested modules into one packet, and AddModule chooses the writer for
 * each id. The writers read the player's Pass and the tables in Season, and the order in which
 * they add fields is the order in which the client reads them. AddLevel and AddQuest also serve
 * the ticket preview and the quest update, so a change to their fields affects those packets too.
 */
using Talveria.Client.Commerce;
using static Talveria.Client.Commerce.UISeasonPass;

namespace Talveria.Realm;

// The modules of the season pass window.
partial class SeasonAnswers
{
    /// <summary>The header shows the rewards of the last level, and in paid categories also those of this one.</summary>
    const int HIGHLIGHTED_LEVEL = 20;

    /// <summary>
    /// Sent when the window opens. A new module needs its own arm in AddModule, because the discard
    /// arm there writes the quest list for an id that has none.
    /// </summary>
    static readonly byte[] s_modules = [LEVEL, BENEFITS, DAILY, TICKETS, EXPERIENCE_BAR, BENEFIT_LIST, QUEST_LIST];

    void SendModules(Session player, params byte[] modules)
    {
        // Callers need not check whether the window was opened: for a player who has not asked for
        // it, nothing is sent.
        if (!_watching.Contains(player)) return;
        player.Send(PacketCode.SEASON_PASS_INFORMATION, packet =>
            packet.AddUInt8(DONE).AddList(modules, module => AddModule(packet.AddUInt8(module), module, player, Pass.Of(player))));
    }

    static OutPacket AddModule(OutPacket packet, byte module, Session player, Pass pass) => module switch
    {
        LEVEL => AddLevel(packet, pass.Experience),
        BENEFITS => packet.AddString(T("{0} to {1}", Season.Current.FirstDay, Season.Current.LastDay)).AddList(Season.Categories, category =>
            AddGroup(packet.AddUInt8(category.Id).AddString(category.Color).AddBool(category.Id <= pass.Lane), pass, BestOf(category))),
        DAILY => packet.AddInt32(Season.Quests.Count(quest => StatusOf(pass, quest) == QuestData.DONE))
            .AddInt32(Season.Quests.Count(quest => StatusOf(pass, quest) == QuestData.UNDER_WAY)).AddInt32(pass.ExperienceOfDay),
        TICKETS => AddTickets(packet, player, pass),
        EXPERIENCE_BAR => AddTrack(packet, pass),
        BENEFIT_LIST => packet.AddList(Season.Categories, category => packet
            .AddUInt8(category.Id).AddString(category.Color).AddString(category.Name).AddBool(category.Id <= pass.Lane)
            .AddList(Enumerable.Range(1, Season.LEVELS), level =>
                AddGroup(packet, pass, Season.Rewards.Where(reward => reward.Category == category.Id && reward.Level == level)))),
        _ => packet.AddList(Season.Quests, quest => AddQuest(packet, pass, quest)).AddInt64(RealTime.SecondsLeft(DAY)),
    };

    static IEnumerable<Season.Reward> BestOf(Season.Category category) => Season.Rewards.Where(reward =>
        reward.Category == category.Id && (reward.Level == Season.LEVELS || category.Price > 0 && reward.Level == HIGHLIGHTED_LEVEL));

    static OutPacket AddTickets(OutPacket packet, Session player, Pass pass)
    {
        var isBelowLast = pass.Level < Season.LEVELS;
        packet.AddInt32((int)Season.Tickets.Sum(kind => player.Bags.Count(kind.Id)));
        // With 1700 experience the level is 3, so the next one starts at 2000 and takes 3 tickets
        // of 100. On the last level the target would be 15500, but TicketsTo caps it at 15000 and
        // the result is 0.
        packet.AddInt32(pass.TicketsTo((pass.Level + 1) * Season.EXPERIENCE_PER_LEVEL)).AddInt32(pass.TicketsTo(Season.MAX_EXPERIENCE));
        // Whether tickets can be used, and whether they can be bought
        return packet.AddBool(isBelowLast).AddBool(isBelowLast).AddList(Season.Tickets, kind => packet.AddUInt16(kind.Id));
    }

    /// <summary>
    /// 1700 experience gives level 3 with 200 of 500. From 15000 on it gives level 30 with 0 of 0,
    /// which also covers a preview whose tickets exceed the maximum.
    /// </summary>
    static OutPacket AddLevel(OutPacket packet, int experience) => experience >= Season.MAX_EXPERIENCE
        ? packet.AddUInt8(Season.LEVELS).AddInt32(0).AddInt32(0)
        : packet.AddUInt8((byte)(experience / Season.EXPERIENCE_PER_LEVEL)).AddInt32(experience % Season.EXPERIENCE_PER_LEVEL)
            .AddInt32(Season.EXPERIENCE_PER_LEVEL);

    /// <summary>
    /// Writes how full the bar of all levels is. Each level's badge is in the middle of its segment, so the first badge is only half a
    /// segment from the start.
    /// </summary>
    static OutPacket AddTrack(OutPacket packet, Pass pass)
    {
        var levels = (float)pass.Experience / Season.EXPERIENCE_PER_LEVEL;
        // Both formulas give half a segment at level 1, so the bar does not jump there. At 3.4
        // levels it covers 2.9 of the 30 segments.
        var segments = levels < 1 ? levels / 2 : levels - .5f;
        // The last badge is at 29.5 segments, so without this case a finished pass would leave the
        // bar half a segment short.
        var fill = pass.Level == Season.LEVELS ? 1 : segments / Season.LEVELS;
        return packet.AddUInt8((byte)pass.Level).AddUInt8(Season.LEVELS).AddInt32(pass.Experience).AddInt32(Season.MAX_EXPERIENCE)
            .AddFloat(fill).AddFloat(levels - pass.Level);
    }

    static void AddGroup(OutPacket packet, Pass pass, IEnumerable<Season.Reward> rewards) => packet.AddList(rewards, reward =>
    {
        if (reward.Thing is { } thing)
            packet.AddUInt8(UISeasonPassBenefit.ITEM).AddThing(thing).AddString(CurrencyConverter.ConvertToFormat(thing.Count));
        else
            packet.AddUInt8(UISeasonPassBenefit.STAT).AddUInt16(StatOf(reward.Bonus))
                .AddString(reward.Bonus is StatBonus.Experience or StatBonus.Coins ? $"+{reward.Amount} %" : $"+{reward.Amount}");
        packet.AddBool(pass.HasUnlocked(reward));
    });

    /// <summary>The id of a bonus in StatAttributes.xml.</summary>
    static ushort StatOf(StatBonus bonus) => bonus switch { StatBonus.Damage => 10, StatBonus.Defense => 13, StatBonus.Experience => 29, _ => 30 };

    /// <summary>
    /// A quest without an entry counts as 0. With 10 needed in 3 steps, 1 to 29 is under way and 30
    /// is done.
    /// </summary>
    static byte StatusOf(Pass pass, Season.Quest quest) => pass.Amounts.GetValueOrDefault(quest.Id) switch
    {
        0 => QuestData.NOT_BEGUN,
        var amount => amount < quest.Needed * quest.Steps ? QuestData.UNDER_WAY : QuestData.DONE,
    };

    static void AddQuest(OutPacket packet, Pass pass, Season.Quest quest)
    {
        var amount = pass.Amounts.GetValueOrDefault(quest.Id);
        // The cap keeps a finished quest on its last step. With 10 needed in 3 steps, 14 is shown
        // as 4 in step 2, and 30 as 10 in step 3 rather than 0 in a step 4.
        var stepsDone = Math.Min(amount / quest.Needed, quest.Steps - 1);
        quest.Step.Write(packet.AddUInt8(quest.Id).AddInt32(quest.Experience), amount - stepsDone * quest.Needed)
            .AddUInt8((byte)(stepsDone + 1)).AddUInt8(quest.Steps).AddInt32(quest.Steps * quest.Experience).AddUInt8(StatusOf(pass, quest));
    }
}
