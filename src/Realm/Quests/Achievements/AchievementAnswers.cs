/*
 * Tracks each character's achievements, and answers the client's requests to see and claim them.
 * Deeds arrive in Count, which raises one amount per achievement, dates the newly reached tiers
 * and notifies the player. Single and collective claims both go through Claim, which checks the
 * order of tiers, gives the rewards and moves the last claimed tier on. Whether a tier is reached,
 * claimed or next is not stored, but derived from the amount and the last claimed tier in the
 * saved Stand. Tiers must count up from 1 in catalogue order, because claims and dates rely on it.
 */
using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>Counts achievements and gives their rewards. The tiers of an achievement are claimed one after the other.</summary>
sealed class AchievementAnswers : Answers
{
    const int ACHIEVEMENTS_PER_PAGE = 5;

    /// <summary>A character's progress in an achievement.</summary>
    public sealed class Stand
    {
        public int Amount { get; set; }

        /// <summary>The last claimed tier.</summary>
        public int Claimed { get; set; }

        /// <summary>The date on which each tier was reached.</summary>
        public List<string> Days { get; init; } = [];
    }

    /// <summary>
    /// Saved with the character under the name "AchievementAnswers.Stands". If either class is
    /// renamed, the old progress is no longer found and counting starts from zero.
    /// </summary>
    public sealed class Stands
    {
        public Dictionary<int, Stand> ById { get; init; } = [];
    }

    static readonly List<RewardedGoal> s_feats = Catalogue.Read<RewardedGoal>("Achievements");

    /// <summary>The last tier of each achievement. It counts for all tiers, because a goal stops counting at its needed amount.</summary>
    static readonly RewardedGoal[] s_lastTiers = [.. s_feats.GroupBy(static feat => feat.Id).Select(static tiers => tiers.Last())];

    /// <summary>True while #hero runs. The many achievements that it completes show no banners.</summary>
    bool _isQuiet;

    public AchievementAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(player =>
        {
            // A bought character has its level without ever having gained one.
            Count(player, new(Deed.LEVEL, player.Character.Level));
            // Count sends the state only if it reaches a new tier, so rewards left unclaimed on an
            // earlier visit are announced here.
            if (Claimable(player).Count > 0) SendState(player);
        });
        OnDeed(Count);
        OnHeroCommand(_ => _isQuiet = true, HookOrder.World);
        OnHeroCommand(_ => _isQuiet = false, HookOrder.Last);
        On(PacketCode.ACHIEVEMENTS_DATA, static (player, packet) => SendPage(player, list: packet.GetUInt8(), wanted: packet.GetInt32()));
        On(PacketCode.ACHIEVEMENTS_CLAIM, static (player, packet) => ClaimOne(player, id: packet.GetInt32(), tier: packet.GetInt32()));
        On(PacketCode.ACHIEVEMENTS_CLAIMALL, static (player, _) => ClaimAll(player));
    }

    static Stand StandOf(Session player, RewardedGoal feat)
    {
        var stands = player.Character.GetSaved<Stands>().ById;
        // A missing entry is stored at once, so that changes to the returned Stand end up in the
        // saved dictionary.
        return stands.TryGetValue(feat.Id, out var stand) ? stand : stands[feat.Id] = new();
    }

    /// <summary>
    /// One number is enough for all tiers, because they are claimed in order: with Claimed at 2,
    /// tiers 1 and 2 are claimed and only tier 3 is next.
    /// </summary>
    static bool IsClaimed(Session player, RewardedGoal feat) => feat.Tier <= StandOf(player, feat).Claimed;
    static bool IsNext(Session player, RewardedGoal feat) => feat.Tier == StandOf(player, feat).Claimed + 1;
    static bool IsReached(Session player, RewardedGoal feat) => feat.Needed <= StandOf(player, feat).Amount;
    static List<RewardedGoal> Claimable(Session player) => s_feats.FindAll(feat => IsReached(player, feat) && !IsClaimed(player, feat));

    /// <summary>The tier of an achievement that the window shows as in progress.</summary>
    static RewardedGoal? TierInProgress(Session player, int id) => s_feats.Find(feat => feat.Id == id && IsNext(player, feat));

    void Count(Session player, Deed deed)
    {
        foreach (var last in s_lastTiers.Where(feat => feat.Deed == deed.Kind))
        {
            var stand = StandOf(player, last);
            var before = stand.Amount;
            stand.Amount = last.Goal.Count(before, deed);
            if (stand.Amount == before) continue;
            if (TierInProgress(player, last.Id) is { } current) player.Send(PacketCode.ACHIEVEMENTS_INPROGRESS, packet => Write(packet, player, current));
            // A single deed can pass several tiers. If the amount goes from 10 to 55 and the tiers
            // need 20, 50 and 100, the first two are reached: both get today's date, but only the
            // second shows a banner.
            var reached = s_feats.FindAll(feat => feat.Id == last.Id && feat.Needed > before && IsReached(player, feat));
            if (reached is []) continue;
            stand.Days.AddRange(reached.Select(static _ => MyUtil.DateToString(RealTime.Clock)));
            if (!_isQuiet) reached[^1].Announce(player, UIAchievementMessage.ACHIEVEMENT);
            SendState(player);
        }
    }

    static byte Claim(Session player, RewardedGoal feat)
    {
        // Checked first, because a claimed tier is not the next one either and would otherwise be
        // answered as not reached.
        if (IsClaimed(player, feat)) return RewardedGoal.ALREADY_GIVEN;
        if (!IsNext(player, feat) || !IsReached(player, feat)) return RewardedGoal.NOT_REACHED;
        if (!player.Bags.Give(feat.Rewards)) return RewardedGoal.NO_ROOM;
        // Raised only after the rewards were given, so a claim that failed for lack of room can be
        // repeated.
        StandOf(player, feat).Claimed++;
        return RewardedGoal.GIVEN;
    }

    static void ClaimOne(Session player, int id, int tier)
    {
        var feat = s_feats.Find(feat => feat.Id == id && feat.Tier == tier);
        var result = feat is null ? RewardedGoal.NOT_REACHED : Claim(player, feat);
        player.Send(PacketCode.ACHIEVEMENTS_CLAIM, packet =>
        {
            packet.AddInt32(id).AddInt32(tier).AddUInt8(result);
            if (result != RewardedGoal.GIVEN) return;
            // Looked up after the claim, so this is the tier that follows the claimed one; null
            // after the last.
            var next = TierInProgress(player, id);
            packet.AddBool(next is not null);
            if (next is not null) Write(packet, player, next);
        });
        if (result == RewardedGoal.GIVEN) player.ShowTotal(feat!.Rewards);
        SendState(player);
    }

    static void ClaimAll(Session player)
    {
        // Listed before anything is claimed, in catalogue order. Each success makes the following
        // tier the next one, so several tiers of an achievement can be claimed in one go.
        var claimable = Claimable(player);
        var results = claimable.ConvertAll(feat => Claim(player, feat));
        var result = claimable is [] ? RewardedGoal.NOT_REACHED : RewardedGoal.GIVEN;
        // If a reward does not fit into the inventory, later tiers fail as not reached. Only the full inventory is reported.
        if (results.Contains(RewardedGoal.NO_ROOM)) result = RewardedGoal.NO_ROOM;
        player.Send(PacketCode.ACHIEVEMENTS_CLAIMALL, result);
        // None of these were claimed when the list was made, so those that are claimed now are the
        // ones just given.
        player.ShowTotal(claimable.Where(feat => IsClaimed(player, feat)).SelectMany(static feat => feat.Rewards));
        SendState(player);
    }

    static void Write(OutPacket packet, Session player, RewardedGoal feat)
    {
        var stand = StandOf(player, feat);
        // Count adds one date per reached tier, so tier 1 has index 0. Tiers not reached yet have
        // no date and send an empty text.
        feat.Write(packet, stand.Amount, IsClaimed(player, feat), day: stand.Days.ElementAtOrDefault(feat.Tier - 1) ?? "");
    }

    static OutPacket AddPoints(OutPacket packet, Session player) =>
        packet.AddInt32(s_feats.Where(feat => IsClaimed(player, feat)).Sum(static feat => feat.Points)).AddBool(Claimable(player).Count > 0);

    static void SendState(Session player) =>
        player.Send(PacketCode.ACHIEVEMENTS_STATE, packet => AddPoints(packet.AddInt32(Claimable(player).Count), player));

    static void SendPage(Session player, byte list, int wanted) => player.Send(PacketCode.ACHIEVEMENTS_DATA, packet =>
    {
        // The list in progress has at most one row per achievement, its next tier; a fully claimed
        // achievement is missing there. False sorts before true, so rows ready to be claimed come
        // first.
        var feats = s_feats.Where(feat => list == UIAchievement.COMPLETED_LIST ? IsClaimed(player, feat) : IsNext(player, feat))
            .OrderBy(feat => !IsReached(player, feat));
        var (page, pages, shown) = Page.Of(feats, wanted, ACHIEVEMENTS_PER_PAGE);
        AddPoints(packet, player).AddUInt8(list).AddInt32(page).AddInt32(pages).AddList(shown, feat => Write(packet, player, feat));
    });
}
