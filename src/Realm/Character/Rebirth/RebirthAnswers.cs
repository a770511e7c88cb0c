/*
 * Trades a talisman and coins for a return to the first level, with gifts and a stock of free
 * points that grows with each rebirth. The client asks for the terms first, and the answer
 * includes whether the player is ready. The request itself repeats that test, because coins, bags
 * or life may have changed since. Begin then swaps payment for gifts in one bag transaction, and
 * changes the character only once that has succeeded. The saved count of rebirths decides both the
 * limit and the points.
 */
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Sets a high-level character back to level 1 for a talisman and coins. Skills and items stay, and each rebirth gives more points.</summary>
sealed class RebirthAnswers : Answers
{
    /// <summary>The level needed for a rebirth, and the level after it.</summary>
    const int LEVEL = 150, FIRST_LEVEL = 1;

    const int PRICE = 500_000;

    /// <summary>The free points per rebirth, and the maximum number of rebirths.</summary>
    const int POINTS = 400, MAX_REBIRTHS = 10;

    public sealed class Lives
    {
        public int Rebirths { get; set; }
    }

    static readonly Thing[] s_gifts = [new(CRATE, 2), new(BRIGHT_PEARL, 3), new(LIVING_PEARL)];

    public RebirthAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(static player => { if (player.Character.GetSaved<Lives>().Rebirths > 0) SendCount(player); }, HookOrder.Sheet);
        On(PacketCode.RESET_INFORMATION, static (player, _) => player.Send(PacketCode.RESET_INFORMATION, packet =>
        {
            packet.AddBool(IsReady(player)).AddInt32(POINTS).AddInt32(LEVEL).AddInt32(MAX_REBIRTHS).AddInt32(PRICE).AddInt32(FIRST_LEVEL);
            foreach (var gift in s_gifts) packet.AddThing(gift);
        }));
        On(PacketCode.RESET_REQUEST, (player, _) => Begin(player));
    }

    static bool IsReady(Session player)
    {
        // The pattern also fails without a Person, so a rebirth can't start during a map change.
        if (player.Person is not { IsDead: false }) return false;
        if (player.Character.Level < LEVEL || player.Character.GetSaved<Lives>().Rebirths >= MAX_REBIRTHS) return false;
        return player.Purse.Coins >= PRICE && player.Bags.Count(REBIRTH_TALISMAN) > 0;
    }

    static void SendCount(Session player) => player.Send(PacketCode.RESET_DATA, packet => packet.AddInt32(player.Character.GetSaved<Lives>().Rebirths));

    void Begin(Session player)
    {
        var character = player.Character;
        var bags = player.Bags;
        if (!IsReady(player))
        {
            player.ShowBox(T("You are not ready for a rebirth."));
            return;
        }
        // Payment and gifts stand or fall together. IsReady has just confirmed the talisman and
        // the coins, which is why a failure is reported as a lack of room.
        if (!bags.TryTransaction(() => bags.Take(new Thing(REBIRTH_TALISMAN), Thing.Coins(PRICE)) && bags.Give(s_gifts)))
        {
            player.ShowBox(T("Your bag has no room for the gifts."));
            return;
        }
        // Raised before the points are worked out, so that this rebirth counts as well.
        var rebirths = ++character.GetSaved<Lives>().Rebirths;
        character.Stats = StartupAnswers.NewStats(character.ClassData.Id);
        character.Experience = 0;
        var tierPoints = QuestAnswers.POINTS_PER_TIER * character.ClassData.ChangeUp;
        // Assigned, not added: unspent points are replaced. The third rebirth gives 400 * 3 = 1200
        // points, plus those of the tiers.
        character.Points = POINTS * rebirths + tierPoints;
        CharacterSheet.SetLevel(player, FIRST_LEVEL);
        SendCount(player);
        World.SendToViewers(player, PacketCode.RESET_REQUEST);
        player.ShowReward(s_gifts);
        if (tierPoints > 0) player.Tell(T("You have {0} free points: {1} of your rebirths, and {2} of the tiers of your class.",
            character.Points, character.Points - tierPoints, tierPoints));
        player.Tell(T("The free points of your skill trees come back with your levels."));
        player.Report(Deed.REBIRTH, rebirths);
    }
}
