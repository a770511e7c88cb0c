namespace Talveria.Client.Items;

/// <summary>Texts that items and skills share, about a character that is not ready for them.</summary>
static class Requirements
{
    /// <summary>Names the level of the quest that leads a class to a tier, if there is one.</summary>
    public static void NeedsClassChange(this ToolTipText lines, int classId, int tier)
    {
        if (DatabaseManager.GetJobQuestLevel(classId, tier) is > 0 and var level)
            lines.Blank().Line(T(2365, "Needs the class change of level {0}", level), ItemColorType.LOW_LEVEL);
    }
}
