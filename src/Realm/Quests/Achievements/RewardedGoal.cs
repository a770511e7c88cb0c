using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>A row of Achievements.txt or DailyTasks.txt: a goal with its rewards.</summary>
sealed record RewardedGoal(int Id, string Deed, int[] Ids, int Needed, int Points, Thing[] Rewards, int Tier = 0)
{
    /// <summary>The results of a claim.</summary>
    public const byte GIVEN = 0, NOT_REACHED = 1, ALREADY_GIVEN = 2, NO_ROOM = 3;

    public Goal Goal { get; } = new(Deed, Ids, Needed);

    /// <param name="day">The date on which the goal was reached, as the client shows it.</param>
    public void Write(OutPacket packet, int amount, bool isClaimed, string day = "") =>
        Goal.Write(packet.AddInt32(Id).AddInt32(Tier), amount).AddString(day)
            .AddUInt8(StateAt(amount, isClaimed)).AddList(Rewards, thing => packet.AddThing(thing));

    byte StateAt(int amount, bool isClaimed)
    {
        if (isClaimed) return UIAchievementItem.CLAIMED;
        return amount >= Needed ? UIAchievementItem.COMPLETED : UIAchievementItem.IN_PROGRESS;
    }

    /// <summary>Shows the banner for the reached goal.</summary>
    /// <param name="type">One of the types of <see cref="UIAchievementMessage"/>.</param>
    public void Announce(Session player, byte type) =>
        player.Send(PacketCode.ACHIEVEMENTS_NOTIFICATION, packet => Goal.Write(packet.AddUInt8(type).AddInt32(Id).AddInt32(Tier), amount: null));
}
