namespace Talveria.Client.Assets;

/// <summary>The texts about an event.</summary>
public sealed record EventInfo(int Type, int Id, int TitleId, int DescriptionId, int InfoId)
{
    public string Title => LanguageManager.GetText(LanguageFile.Text, TitleId);
    public string Description => LanguageManager.GetText(LanguageFile.Text, DescriptionId);
    public string Info => LanguageManager.GetText(LanguageFile.Text, InfoId);

    public static EventInfo Read(LineReader line) =>
        new(line.GetInt32(), line.GetInt32(), line.GetInt32(), line.GetInt32(), line.GetInt32());
}

/// <summary>A quest for a class advancement.</summary>
/// <param name="ChangeUp">The advancement that the quest unlocks.</param>
/// <param name="RequiredClass">Whether each class may take the quest.</param>
public sealed record JobQuest(int Id, int NameTextId, int DescriptionTextId, int RequiredLevel, byte ChangeUp, bool[] RequiredClass)
{
    const int CLASSES = 14;

    public string Name => LanguageManager.GetText(LanguageFile.JobQuestText, NameTextId);
    public string Description => LanguageManager.GetText(LanguageFile.JobQuestText, DescriptionTextId);

    public bool IsClassAllowed(int classId) => RequiredClass.ElementAtOrDefault(classId);

    public static JobQuest Read(LineReader line)
    {
        var row = new JobQuest(line.GetInt32(), line.GetInt32(), line.GetInt32(), line.GetInt32(), line.GetUInt8(), new bool[CLASSES]);
        for (var id = 0; id < CLASSES; id++) row.RequiredClass[id] = line.GetBool();
        return row;
    }
}

/// <param name="TextID">The id of a text in the skill's tooltip.</param>
/// <param name="Type">Selects the heading above that text.</param>
public sealed record SkillFormula(ushort Skill, byte Class, int TextID, byte Type)
{
    public static SkillFormula Read(LineReader line) => new(line.GetUInt16(), line.GetUInt8(), line.GetInt32(), line.GetUInt8());
}

/// <summary>The voice clip of an NPC's line.</summary>
public sealed record NPCDialogLink(int Id, string Asset)
{
    public static NPCDialogLink Read(LineReader line) => new(line.GetInt32(), line.GetString());
}
