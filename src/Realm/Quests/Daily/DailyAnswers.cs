/*
 * Runs the daily tasks and play time goals of each character, with weekly gifts for the points
 * earned. Count turns deeds into amounts and points, TryClaim hands out what is due on a page, and
 * the Send methods show the result. They share the saved Slate and get it through SlateOf, which
 * first lets BeginDay close a past day, so progress should not be read in another way. What can be
 * claimed is not stored, but computed from amounts, points and earlier claims. Both kinds of goals
 * use the same code, with a Page holding their differences.
 */
using Talveria.Client.ItemWindows;
using Talveria.Client.Quests;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Daily tasks, the weekly rewards for their points, and play time rewards. Rewards that are not claimed in time are held for the player.</summary>
sealed class DailyAnswers : Answers
{
    /// <summary>The points needed for each weekly reward: as many as all tasks of one day give.</summary>
    const int POINTS_PER_GIFT = 100;

    /// <summary>Makes weeks start on Monday, because 1970 started on a Thursday.</summary>
    const int SINCE_MONDAY = 3 * DAY;

    /// <summary>Means that no class quest has to be done first.</summary>
    const byte NO_QUEST = 0;

    /// <summary>
    /// Saved with the character. Day, Amounts and Claimed belong to the current day; Week, Points
    /// and GiftsClaimed last for the week. A new Slate has day 0, so its first use goes through
    /// BeginDay.
    /// </summary>
    public sealed class Slate
    {
        public long Day { get; set; }
        public Dictionary<int, int> Amounts { get; init; } = [];
        public HashSet<int> Claimed { get; init; } = [];
        public long Week { get; set; }
        public int Points { get; set; }
        public int GiftsClaimed { get; set; }

        /// <summary>The time played since the last full minute. <see cref="TimeAnswers"/> counts it.</summary>
        public double Seconds { get; set; }
    }

    /// <summary>A page of the dailies window, with its packet codes. Only the tasks have weekly rewards.</summary>
    sealed record Page(RewardedGoal[] Feats, bool HasWeek, byte Banner, ushort Progress, ushort State, ushort Claim);

    static readonly List<RewardedGoal> s_feats = Catalogue.Read<RewardedGoal>("DailyTasks");
    /// <summary>
    /// The gifts in the order in which they are earned, at 100, 200, 300 and 400 points. Slates
    /// save only how many were claimed, so a changed order changes which ones count as claimed.
    /// </summary>
    static readonly Thing[] s_gifts = [Thing.Coins(25_000), new(BRIGHT_PEARL, 3), new(BOLD_PEARL, 3), new(LIVING_PEARL)];

    /// <summary>
    /// Static fields are set from top to bottom, so this has to stay below s_feats, and above
    /// s_time and s_pages, which read it.
    /// </summary>
    static readonly Page s_tasks = new([.. s_feats.Where(static feat => feat.Deed != Deed.MINUTE)], HasWeek: true, UIAchievementMessage.DAILY_QUEST,
        PacketCode.DAILY_QUEST_INPROGRESS, PacketCode.DAILY_QUEST_STATE, PacketCode.DAILY_QUEST_CLAIM);

    static readonly Page s_time = new([.. s_feats.Except(s_tasks.Feats)], HasWeek: false, UIAchievementMessage.PLAY_TIME,
        PacketCode.DAILY_PLAYTIME_INPROGRESS, PacketCode.DAILY_PLAYTIME_STATE, PacketCode.DAILY_PLAYTIME_CLAIM);

    static readonly Page[] s_pages = [s_tasks, s_time];

    public DailyAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(static player =>
        {
            foreach (var page in s_pages.Where(page => CountClaimable(SlateOf(player), page) > 0)) SendState(player, page);
        });
        // The first call on a new day resets the progress.
        OnMidnight(static player => SlateOf(player));
        OnDeed(Count);
        On(PacketCode.DAILY_QUEST_DATA, static (player, _) => SendTasks(player));
        On(PacketCode.DAILY_PLAYTIME_DATA, static (player, _) =>
            player.Send(PacketCode.DAILY_PLAYTIME_DATA, packet =>
                AddRows(packet.AddUInt8(NO_QUEST).AddInt64(RealTime.SecondsLeft(DAY)), SlateOf(player), s_time)));
        // The content of the packet is not read: a claim takes everything that is due on the page.
        foreach (var page in s_pages) On(page.Claim, (player, _) => Claim(player, page));
    }

    /// <summary>
    /// Returns a player's progress of this day and week, which is reset when a new one has begun. Setting the clock back does not reset it,
    /// so no reward can be earned twice.
    /// </summary>
    static Slate SlateOf(Session player)
    {
        var slate = player.Character.GetSaved<Slate>();
        if (slate.Day < RealTime.DayNumber) BeginDay(player, slate);
        return slate;
    }

    /// <summary>Holds the unclaimed rewards for the player, and resets the progress.</summary>
    static void BeginDay(Session player, Slate slate)
    {
        var day = RealTime.DayNumber;
        var week = (RealTime.Now + SINCE_MONDAY) / WEEK;
        // Everything due is collected before the reset below, which clears the amounts and points
        // that it is computed from.
        var unclaimedPages = Array.FindAll(s_pages, page => CountClaimable(slate, page) > 0);
        List<Thing> unclaimed = [.. unclaimedPages.SelectMany(page => Due(slate, page)).SelectMany(static feat => feat.Rewards)];
        // Gifts are held only when their week is over. On other days they stay in the slate and
        // can still be claimed.
        if (slate.Week < week) unclaimed.AddRange(GiftsDue(slate, s_tasks));
        if (unclaimed.Count > 0)
        {
            GremoryAnswers.Hold(player.Character, T("Reward"), GremoryAnswers.GOLD, unclaimed);
            player.Tell(GremoryAnswers.Held);
        }
        if (slate.Week < week)
        {
            slate.Week = week;
            slate.Points = 0;
            slate.GiftsClaimed = 0;
        }
        // Must be set before SendState, which calls SlateOf: with the old day still in place, that
        // would start BeginDay again without end.
        slate.Day = day;
        slate.Amounts.Clear();
        slate.Claimed.Clear();
        // These pages showed something to claim, so the client needs the new count. For tasks it
        // can still be above zero, if gifts remain within the week.
        foreach (var page in unclaimedPages) SendState(player, page);
    }

    static bool IsReached(Slate slate, RewardedGoal feat) => slate.Amounts.GetValueOrDefault(feat.Id) >= feat.Needed;
    static RewardedGoal[] Due(Slate slate, Page page) => [.. page.Feats.Where(feat => IsReached(slate, feat) && !slate.Claimed.Contains(feat.Id))];
    /// <summary>
    /// With 250 points and one gift claimed, Take(2) and Skip(1) leave the second gift. In reverse
    /// order, they would also give the third, which is not earned yet. Points beyond the last gift
    /// add nothing.
    /// </summary>
    static Thing[] GiftsDue(Slate slate, Page page) => page.HasWeek ? [.. s_gifts.Take(slate.Points / POINTS_PER_GIFT).Skip(slate.GiftsClaimed)] : [];
    static int CountClaimable(Slate slate, Page page) => Due(slate, page).Length + GiftsDue(slate, page).Length;

    static void Count(Session player, Deed deed)
    {
        foreach (var feat in s_feats.Where(feat => feat.Deed == deed.Kind))
        {
            // Fetched here and not kept from earlier, so that a deed after midnight counts for the
            // new day.
            var slate = SlateOf(player);
            var page = deed.Kind == Deed.MINUTE ? s_time : s_tasks;
            var amountBefore = slate.Amounts.GetValueOrDefault(feat.Id);
            var giftsBefore = GiftsDue(slate, page).Length;
            var amount = feat.Goal.Count(amountBefore, deed);
            slate.Amounts[feat.Id] = amount;
            // A finished goal no longer changes its amount, so it stops here and its points are
            // added only once.
            if (amount == amountBefore) continue;
            player.Send(page.Progress, packet => feat.Write(packet, amount, isClaimed: false));
            if (!IsReached(slate, feat)) continue;
            slate.Points += feat.Points;
            feat.Announce(player, page.Banner);
            // Compares before and after, to notify only when this task earns a gift: from 90 to
            // 110 points the count rises from 0 to 1. Play time has no gifts, so both counts are
            // 0.
            if (GiftsDue(slate, page).Length > giftsBefore)
                player.Send(PacketCode.ACHIEVEMENTS_NOTIFICATION, UIAchievementMessage.DAILY_REWARD);
            SendState(player, page);
            // Reported last, when amount and points are already up to date. Play time goals are
            // not reported.
            if (page == s_tasks) player.Report(Deed.DAILY, feat.Id);
        }
    }

    static void Claim(Session player, Page page)
    {
        player.Send(page.Claim, TryClaim(player, page));
        SendState(player, page);
    }

    static byte TryClaim(Session player, Page page)
    {
        var slate = SlateOf(player);
        var due = Due(slate, page);
        var gifts = GiftsDue(slate, page);
        // Nothing is due, so if all goals are reached, all were claimed. If even one is still
        // open, the answer is not reached, although others may have been claimed.
        if (due.Length + gifts.Length == 0) return page.Feats.All(feat => IsReached(slate, feat)) ? RewardedGoal.ALREADY_GIVEN : RewardedGoal.NOT_REACHED;
        Thing[] things = [.. due.SelectMany(static feat => feat.Rewards), .. gifts];
        // Goals and gifts are given in one call. If it fails, nothing is marked as claimed, and
        // the player can try again after making room.
        if (!player.Bags.Give(things)) return RewardedGoal.NO_ROOM;
        slate.Claimed.UnionWith(due.Select(static feat => feat.Id));
        slate.GiftsClaimed += gifts.Length;
        player.ShowTotal(things);
        return RewardedGoal.GIVEN;
    }

    static void SendState(Session player, Page page) => player.Send(page.State, packet => packet.AddInt32(CountClaimable(SlateOf(player), page)));

    static OutPacket AddRows(OutPacket packet, Slate slate, Page page) => packet.AddBool(CountClaimable(slate, page) > 0)
        .AddList(page.Feats, feat => feat.Write(packet, slate.Amounts.GetValueOrDefault(feat.Id), slate.Claimed.Contains(feat.Id)));

    static void SendTasks(Session player) => player.Send(PacketCode.DAILY_QUEST_DATA, packet =>
    {
        var slate = SlateOf(player);
        var done = Array.FindAll(s_tasks.Feats, feat => IsReached(slate, feat));
        var goal = s_gifts.Length * POINTS_PER_GIFT;
        // The time until Monday. At the very start of a Monday the remainder is 0, which gives a
        // full week.
        packet.AddUInt8(NO_QUEST).AddInt64(RealTime.SecondsLeft(DAY)).AddInt64(WEEK - (RealTime.Now + SINCE_MONDAY) % WEEK);
        packet.AddInt32(done.Length).AddInt32(s_tasks.Feats.Length).AddInt32(done.Sum(static feat => feat.Points));
        // Capped, because a week of tasks can earn more than the 400 points that the four gifts
        // need.
        packet.AddInt32(Math.Min(slate.Points, goal)).AddInt32(goal);
        AddRows(packet, slate, s_tasks).AddList(s_gifts.Index(), gift => packet.AddThing(gift.Item).AddUInt8(StateOf(slate, gift.Index)));
    });

    static byte StateOf(Slate slate, int gift)
    {
        // With 250 points and one gift claimed, gift 0 is claimed, gift 1 is ready, and gifts 2
        // and 3 are locked.
        if (gift < slate.GiftsClaimed) return UIItemSlotSimpleWhitCheck.CLAIMED;
        return gift < slate.Points / POINTS_PER_GIFT ? UIItemSlotSimpleWhitCheck.READY : UIItemSlotSimpleWhitCheck.LOCKED;
    }
}
