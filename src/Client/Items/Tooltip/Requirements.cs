namespace Talveria.Client.Items;

/// <summary>Requirements that appear in the tooltips of items and skills.</summary>
static class Requirements
{
    /// <summary>Adds the level of the quest that promotes a class to a tier, if there is one.</summary>
    public static void AddClassChange(this ToolTipText lines, int classId, int tier)
    {
        if (DatabaseManager.GetJobQuestLevel(classId, tier) is > 0 and var level)
            lines.Blank().Line(T(2365, "Needs the class change of level {0}", level), ItemColorType.LOW_LEVEL);
    }
}
