/*
 * Raises learned skills through a shared list of ranks, paid for with runes. A skill's stored rank
 * is also the index of its next rank in that list, and the lookups here rest on this. Describe
 * sends the state of all ranks for the client's window, while Raise checks the conditions again,
 * takes the runes, stores the new rank and describes the skill anew. A level deed makes the class
 * look for skills whose next rank has come within reach.
 */
namespace Talveria.Realm;

/// <summary>Upgrades skills rank by rank. Each rank costs its own kind of runes and needs a higher level.</summary>
sealed class RankAnswers : Answers
{
    const byte LOCKED = 0, NEXT = 1, OWNED = 2;

    /// <summary>Ids of the texts that describe what a rank improves.</summary>
    const int MORE_DAMAGE = 1, MORE_HEALING = 7;

    /// <param name="Levels">How many levels above that of the skill the rank needs.</param>
    sealed record Rank(int Levels, Thing Runes);

    /// <summary>
    /// The order matters: entry 0 leads from rank 0 to rank 1, entry 1 from rank 1 to rank 2.
    /// Moving entries changes what existing ranks mean.
    /// </summary>
    static readonly List<Rank> s_ranks = Catalogue.Read<Rank>("SkillRanks");

    public RankAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(static player => player.Send(PacketCode.SKILL_RUNES, static packet =>
            packet.AddList(s_ranks.Index(), rank => packet.AddUInt8((byte)rank.Index).AddThing(rank.Item.Runes with { Count = 1 }))), HookOrder.Skills);
        On(PacketCode.SKILL_UPGRADE_INFORMATION, static (player, packet) => Describe(player, SkillInfo.Of(packet.GetUInt16())));
        On(PacketCode.SKILL_UPGRADE, static (player, packet) => Raise(player, SkillInfo.Of(packet.GetUInt16())));
        OnDeed(static (player, deed) =>
        {
            if (deed.Kind != Deed.LEVEL) return;
            // Looks at learned skills alone, as their ids are the keys of Ranks. A skill at its
            // highest rank has no next level, so NextLevel gives null for it.
            if (player.Character.GetSaved<SkillBook>().Ranks.Keys.Select(SkillInfo.Of).Any(skill => deed.Reaches(NextLevel(player, skill))))
                player.Tell(T("One of your skills can rise in rank. Iwen the Apothecary sells the runes, and K shows how."));
        });
        Command("runes", T("gives you runes of every kind, with which skills rise in rank"), static (player, _) =>
            player.GiveOrExplain(s_ranks.Select(static rank => rank.Runes with { Count = 20 })));
    }

    /// <summary>The player's rank in a skill; null if the skill is not learned or has no ranks.</summary>
    static byte? RankOf(Session player, SkillInfo skill) =>
        skill.HasRanks && player.Character.GetSaved<SkillBook>().Ranks.TryGetValue(skill.Id, out var rank) ? rank : null;

    /// <summary>The level that the next rank of a skill needs; null if there is none.</summary>
    static int? NextLevel(Session player, SkillInfo skill) =>
        RankOf(player, skill) is { } owned && s_ranks.ElementAtOrDefault(owned) is { } next ? skill.Level + next.Levels : null;

    /// <summary>
    /// The rank's levels are relative: a skill of level 40 and a rank with Levels 5 need a
    /// character of level 45.
    /// </summary>
    static bool IsReached(Session player, SkillInfo skill, Rank rank) => player.Character.Level >= skill.Level + rank.Levels;
    static bool IsAffordable(Session player, Rank rank) => player.Bags.Has(rank.Runes);

    static void Describe(Session player, SkillInfo skill) => player.Send(PacketCode.SKILL_UPGRADE_INFORMATION, packet =>
    {
        // This flag tells the client whether more follows. For a skill that is not learned or has
        // no ranks, the packet ends after it.
        packet.AddBool(RankOf(player, skill) is not null);
        if (RankOf(player, skill) is not { } owned) return;
        packet.AddUInt16(skill.Id).AddUInt8(owned).AddUInt8((byte)s_ranks.Count);
        foreach (var (place, rank) in s_ranks.Index())
            packet.AddUInt8(StateOf(place, owned))
                .AddInt32(skill.Level + rank.Levels).AddBool(IsReached(player, skill, rank))
                .AddThing(rank.Runes with { Count = 1 }).AddInt32((int)rank.Runes.Count).AddBool(IsAffordable(player, rank))
                .AddInt32(skill.IsHostile ? MORE_DAMAGE : MORE_HEALING).AddInt32(SkillInfo.POWER_PER_RANK * (place + 1));
        // False at the highest rank, where ElementAtOrDefault finds no entry. These are the
        // conditions that Raise checks, too.
        packet.AddBool(s_ranks.ElementAtOrDefault(owned) is { } next && IsReached(player, skill, next) && IsAffordable(player, next));
    });

    /// <summary>
    /// With 2 ranks owned, places 0 and 1 are OWNED, place 2 is NEXT, and later ones are LOCKED.
    /// </summary>
    static byte StateOf(int rank, byte owned)
    {
        if (rank < owned) return OWNED;
        return rank == owned ? NEXT : LOCKED;
    }

    static void Raise(Session player, SkillInfo skill)
    {
        const byte DONE = 0, REFUSED = 1;

        // Take must stay last: the chain stops at the first failure, so no runes are taken when
        // there is no next rank or the level is too low.
        var isRaised = RankOf(player, skill) is { } owned && s_ranks.ElementAtOrDefault(owned) is { } next
            && IsReached(player, skill, next) && player.Bags.Take(next.Runes);
        player.Send(PacketCode.SKILL_UPGRADE, isRaised ? DONE : REFUSED);
        if (isRaised)
        {
            // The key exists, since RankOf has found it. The increment must precede the sends
            // below, which would otherwise show the old rank.
            player.Character.GetSaved<SkillBook>().Ranks[skill.Id]++;
            SkillAnswers.Send(player, skill);
            player.Report(Deed.RANK, skill.Id);
        }
        else player.ShowBox(T("You lack the level or the runes for another rank."));
        // Sent after a refusal as well, so that the window shows the present state.
        Describe(player, skill);
    }
}
