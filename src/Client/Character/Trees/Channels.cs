using Talveria.Client.Character;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>A slot of a tree was picked; its dialog opens.</summary>
    public static Signal<SkillTreeAddPoints> SelectSkill { get; } = new();

    /// <summary>The player wants to spend so many points on the slot that was picked.</summary>
    public static Signal<SkillTreeAddPoints, int> SkillTreePointsAdd { get; } = new();
}
