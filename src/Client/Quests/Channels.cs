using Talveria.Client.Quests;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Registers or unregisters a widget for a quest mark. <see cref="UIQuestMark"/> does this by itself.</summary>
    public static Signal<QuestMarkUI> QuestMarkRegister { get; } = new();

    /// <summary>The number of achievements that can be claimed.</summary>
    public static Signal<int> AchievementNumberDisplay { get; } = new();

    /// <summary>The number of daily rewards that can be claimed.</summary>
    public static Signal<int> DailiesCount { get; } = new();
}
