/*
 * Offers each character the gifts of a seven-day round, one claim per day. The progress is a Round
 * saved with the character, and Due alone derives from it what can be claimed today. Claim gives
 * those gifts and then advances the Round, while SendRound turns the same state into the packets
 * for the client. Entering, midnight, a claim and the test command all end in SendRound, so the
 * client's view follows the saved state.
 */
namespace Talveria.Realm;

/// <summary>Gives a character one gift per day. Missed days do not reset the progress.</summary>
sealed class DailyBonusAnswers : Answers
{
    const int DAYS = 7;
    const byte UNCLAIMED = 0, TO_CLAIM = 1, CLAIMED = 2;

    sealed record Gift(Thing Thing);

    public sealed class Round
    {
        /// <summary>
        /// Counts gifts, not days: it is 8 after the seventh day, which gives two.
        /// </summary>
        public int Claimed { get; set; }
        public long LastDay { get; set; }
        public bool ShowsOnLogin { get; set; }
    }

    static readonly Thing[] s_gifts = [.. Catalogue.Read<Gift>("DailyGifts").Select(static gift => gift.Thing)];

    public DailyBonusAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(static player =>
        {
            player.Send(PacketCode.DAILY_BONUS_OPEN, static packet => packet.AddBool(true));
            var round = player.Character.GetSaved<Round>();
            SendRound(player, opens: player.Entries == 1 && round.ShowsOnLogin && Due(round).Length > 0);
        });
        // The new day makes the next gift due, so the client needs fresh states, but the window
        // does not pop up.
        OnMidnight(static player => SendRound(player, opens: false));
        On(PacketCode.DAILY_BONUS_DATA, static (player, _) => SendRound(player, opens: true));
        On(PacketCode.DAILY_BONUS_CLAIM, static (player, _) => Claim(player));
        On(PacketCode.DAILY_SET_SHOW, static (player, packet) => player.Character.GetSaved<Round>().ShowsOnLogin = packet.GetBool());
        Command("bonus", T("day: makes the gift of that day due"), static (player, words) =>
        {
            var round = player.Character.GetSaved<Round>();
            round.Claimed = words.Number(0, 1, DAYS) - 1;
            round.LastDay = 0;
            SendRound(player, opens: true);
        });
    }

    /// <summary>The indices of today's gifts. The last day also has the extra gift; the next day starts a new round.</summary>
    static int[] Due(Round round)
    {
        if (round.LastDay >= RealTime.DayNumber) return [];
        if (round.Claimed == DAYS - 1) return [DAYS - 1, DAYS];
        // After a full round Claimed is 8, and with eight gifts 8 % 8 = 0 starts again at the
        // first. This needs the catalogue to have DAYS + 1 gifts.
        return [round.Claimed % s_gifts.Length];
    }

    static void Claim(Session player)
    {
        var round = player.Character.GetSaved<Round>();
        var due = Due(round);
        if (!player.Bags.Give(due.Select(static index => s_gifts[index])))
        {
            // Emptying the list skips the update of the round, so the gift stays due, and the
            // reply below lists nothing.
            due = [];
            player.ShowBox(T("Your bag is full. The gift waits until you have room."));
        }
        if (due is [.., var last])
        {
            round.Claimed = last + 1;
            round.LastDay = RealTime.DayNumber;
        }
        player.Send(PacketCode.DAILY_BONUS_CLAIM, packet => packet.AddListWithInt32Count(due, index => packet.AddUInt8(CLAIMED).AddThing(s_gifts[index])));
        SendRound(player, opens: false);
    }

    static void SendRound(Session player, bool opens)
    {
        var round = player.Character.GetSaved<Round>();
        var due = Due(round);
        // When a new round starts, Claimed still counts the gifts of the previous one.
        var claimed = due is [var first, ..] ? first : round.Claimed;
        var nextGift = RealTime.SecondsLeft(DAY);
        // With the third gift due, 7 - 2 - 1 = 4 days follow the next midnight. On the last day 7
        // - 6 - 2 is negative, hence the Max.
        var roundEnd = nextGift + Math.Max(0, DAYS - claimed - due.Length) * DAY;
        player.Send(PacketCode.DAILY_STATUS, packet => packet.AddBool(due.Length > 0));
        player.Send(PacketCode.DAILY_BONUS_DATA, packet =>
        {
            packet.AddInt64(nextGift).AddInt64(roundEnd).AddBool(due.Length > 0).AddInt32(s_gifts.Length);
            foreach (var (index, gift) in s_gifts.Index()) packet.AddUInt8(StateOf(index)).AddThing(gift);
            packet.AddBool(opens).AddBool(round.ShowsOnLogin);
        });

        byte StateOf(int index)
        {
            if (due.Contains(index)) return TO_CLAIM;
            return index < claimed ? CLAIMED : UNCLAIMED;
        }
    }
}
