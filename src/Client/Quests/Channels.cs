using Talveria.Client.Quests;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A widget can carry a quest mark from now on, or no longer. <see cref="UIQuestMark"/> says so by itself.</summary>
    public static Signal<QuestMarkUI> QuestMarkRegister { get; } = new();

    /// <summary>How many achievements wait to be claimed.</summary>
    public static Signal<int> AchievementNumberDisplay { get; } = new();

    /// <summary>How many rewards of the day wait to be claimed.</summary>
    public static Signal<int> DailiesCount { get; } = new();
}
