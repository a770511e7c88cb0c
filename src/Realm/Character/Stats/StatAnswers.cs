using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Spends free points on stats, and resets the stats for a price.</summary>
sealed class StatAnswers : Answers
{
    const byte DONE = 0, TOO_DEAR = 1, WEARS_TOO_MUCH = 2;
    const int HIGHEST_STAT = 32_767, RESET_PRICE_PER_LEVEL = 500;

    public StatAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ADD_POINTS, Add);
        OnRequest(PacketCode.RESET_STATS_INFO, static (player, _, answer) =>
        {
            // Players without enough coins get the price, too: the client shows it and says that the coins are missing.
            if (WhyNotReset(player) != WEARS_TOO_MUCH) return answer.AddUInt8(DONE).AddUInt16(Purse.COINS).AddInt64(ResetPrice(player.Character));
            player.ShowBox(T("Your points are still needed to wear your gear. Before a reset, take off whatever asks for strength or other stats."));
            return answer.AddUInt8(WEARS_TOO_MUCH);
        });
        On(PacketCode.RESET_STATS_CONFIRM, static (player, _) => Reset(player));
    }

    /// <summary>The stat points above the initial stats of the class.</summary>
    public static int SpentPoints(Character character) =>
        character.Stats.Zip(StartupAnswers.NewStats(character.ClassData.Id), static (now, first) => Math.Max(0, now - first)).Sum();

    static long ResetPrice(Character character) => SpentPoints(character) > 0 ? RESET_PRICE_PER_LEVEL * character.Level : 0;

    static void Add(Session player, InPacket packet)
    {
        var character = player.Character;
        var points = packet.List(CharacterStats.Max, static p => (long)p.GetInt32());
        var result = CheckAdd(character, points);
        player.Send(PacketCode.ADD_POINTS, result);
        if (result != DONE) return;
        character.Points -= (int)points.Sum();
        foreach (var (stat, more) in points.Index()) character.Stats[stat] += (int)more;
        CharacterSheet.SendPoints(player);
        foreach (var (stat, more) in points.Index())
            if (more > 0) player.Report(Deed.STAT, stat, more);
    }

    static byte CheckAdd(Character character, List<long> points)
    {
        const byte INVALID = 1, TOO_MANY = 2, FIRST_AT_LIMIT = 3;

        if (points.Count < CharacterStats.Max || points.Min() < 0) return INVALID;
        if (points[CharacterStats.Leadership] > 0 && character.ClassData.Id != CharacterClass.DarkLord) return INVALID;
        if (points.Sum() > character.Points) return TOO_MANY;
        for (var stat = 0; stat < CharacterStats.Max; stat++)
            if (character.Stats[stat] + points[stat] > HIGHEST_STAT) return (byte)(FIRST_AT_LIMIT + stat);
        return DONE;
    }

    /// <summary>
    /// Why a player can't reset the stats, or DONE. The price is checked first, so that players don't take off their gear only to learn that
    /// they lack the coins.
    /// </summary>
    static byte WhyNotReset(Session player)
    {
        var first = StartupAnswers.NewStats(player.Character.ClassData.Id);
        var needs = player.Bags.In(StorageType.Wardrobe).SelectMany(static worn => worn.Thing.WithCalculatedValues().RequiredStat);
        if (player.Purse.Coins < ResetPrice(player.Character)) return TOO_DEAR;
        return needs.Any(need => need.Value > first[need.Stat]) ? WEARS_TOO_MUCH : DONE;
    }

    static void Reset(Session player)
    {
        var character = player.Character;
        var first = StartupAnswers.NewStats(player.Character.ClassData.Id);
        var result = WhyNotReset(player);
        if (result == DONE) player.Purse.TryPay(ResetPrice(character));
        player.Send(PacketCode.RESET_STATS_CONFIRM, result);
        if (result != DONE) return;
        character.Points += SpentPoints(character);
        character.Stats = first;
        CharacterSheet.SendPoints(player);
        player.Report(Deed.STAT_RESET);
    }
}
