/*
 * Answers lookups for colours, formulas, events, quests, tutorials and dialogs from rows that Load
 * fills. Most methods turn a missing row into null or a neutral default such as an empty string,
 * so callers need not catch anything. Character names are the exception: they come from
 * LanguageManager and not from these tables.
 */
namespace Talveria.Client.Assets;

// Colours, formulas, events, quests and tutorials
partial class DatabaseManager
{
    static readonly SortedList<int, Color> s_colorPallete = [];
    static readonly SortedList<(int Type, int Id), string> s_formulaData = [];
    static readonly List<EventInfo> s_eventInfo = [];
    static readonly SortedList<int, JobQuest> s_jobQuest = [];
    static readonly SortedList<int, int> s_questIcon = [];
    static readonly SortedList<int, bool> s_tutorialState = [];
    static readonly List<SkillFormula> s_skillFormula = [];
    static readonly SortedList<int, NPCDialogLink> s_npcDialogLink = [];

    /// <summary>A colour of the palette; white if the id is unknown.</summary>
    public static Color GetColor(int id) => s_colorPallete.GetValueOrDefault(id, Color.White);

    /// <summary>
    /// FormulaManager.GetValue takes the empty string to mean that there is no formula and returns
    /// 0, so a row with empty text behaves like a missing one.
    /// </summary>
    public static string GetFormulaData(int type, int id) => s_formulaData.GetValueOrDefault((type, id), "");

    public static string GetCharacterName(int classId) => LanguageManager.GetText(LanguageFile.CharacterName, classId);

    /// <summary>
    /// Scans in file order and returns the first match, as the table may repeat a type and id.
    /// </summary>
    public static EventInfo? GetEventInfo(int type, int id) => s_eventInfo.Find(row => row.Type == type && row.Id == id);

    public static JobQuest? GetJobQuest(int id) => s_jobQuest.GetValueOrDefault(id);
    public static string GetJobQuestName(int id) => GetJobQuest(id)?.Name ?? "";

    /// <summary>The level required for a class advancement; 0 if the class has no quest for it.</summary>
    public static int GetJobQuestLevel(int classId, int changeUp) =>
        s_jobQuest.Values.FirstOrDefault(quest => quest.ChangeUp == changeUp && quest.IsClassAllowed(classId))?.RequiredLevel ?? 0;

    /// <summary>
    /// An unknown id gives 0, which a caller cannot tell from a row that holds 0.
    /// </summary>
    public static int GetQuestIcon(int id) => s_questIcon.GetValueOrDefault(id);
    /// <summary>
    /// False both for a row that says so and for an unknown id.
    /// </summary>
    public static bool GetTutorialState(int id) => s_tutorialState.GetValueOrDefault(id);

    /// <summary>
    /// The class has to match exactly, so a skill needs a row for each class that uses its formula.
    /// </summary>
    public static SkillFormula? GetSkillFormula(ushort skillId, byte classId) =>
        s_skillFormula.Find(row => row.Skill == skillId && row.Class == classId);

    public static NPCDialogLink? GetNpcDialogLink(int id) => s_npcDialogLink.GetValueOrDefault(id);
    public static string GetNpcDialogAsset(int id) => GetNpcDialogLink(id)?.Asset ?? "";
}
