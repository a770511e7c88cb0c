using Talveria.Client.Character;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player selected a slot of a skill tree, whose dialog opens.</summary>
    public static Signal<SkillTreeAddPoints> SelectSkill { get; } = new();

    /// <summary>The player confirmed how many points to spend on the selected slot.</summary>
    public static Signal<SkillTreeAddPoints, int> SkillTreePointsAdd { get; } = new();
}
