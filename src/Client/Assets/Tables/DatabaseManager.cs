/*
 * Fills the static tables from text and holds the shared machinery for reading them. Load names
 * each table with its collection, its key reader and its row reader, and passes them to First,
 * Unique or All, which differ in how they treat repeated keys. All of these run through Each,
 * which clears the old rows, reads line by line and confines an error to its table. The
 * collections are never exchanged, only cleared and refilled, so the lookups in the other parts of
 * the class see new rows at once.
 */
namespace Talveria.Client.Assets;

/// <summary>The tables of the database bundle, read at startup. Lookups of missing rows return null or a default value.</summary>
public static partial class DatabaseManager
{
    static DatabaseManager() => Game.OnRestart(Clear);

    /// <summary>
    /// Loads without any text. Every table is emptied before it is read, so this leaves no rows,
    /// and errors are ignored.
    /// </summary>
    static void Clear() => Load(getText: _ => null, corrupted: (_, _) => { });

    /// <summary>Reads all tables, and replaces their old rows.</summary>
    /// <param name="getText">Returns the text of a table.</param>
    /// <param name="corrupted">Called for a damaged table. The rows before the error are kept.</param>
    public static void Load(Func<string, string?> getText, Action<Exception, string> corrupted)
    {
        Unique("ColorPallete", s_colorPallete, Id, line => Value(line, 1, l => new Color(l.GetUInt8(), l.GetUInt8(), l.GetUInt8())));
        // For a line that starts with 3 and 7, IdPair gives the key (3, 7). Value then starts
        // again at the first column, skips those 2 and reads the formula.
        First("FormulaData", s_formulaData, IdPair, line => Value(line, 2, l => l.GetString()));
        // An item code takes up two columns, so 2 are skipped here although the key is a single
        // number.
        First("ItemArrow", s_itemArrow, ItemCode, line => Value(line, 2, l => l.GetString()));
        First("ItemEarring", s_itemEarring, ItemCode, ItemEarring.Read);
        First("ItemEarringBonus", s_itemEarringBonus, Id, ItemEarringBonus.Read);
        First("ItemEarringOptionValue", s_itemEarringOptionValue, IdPair, line => Value(line, 2, l => l.GetInt32()));
        // Uses Each directly, because lines with the same item are merged into one entry instead
        // of being dropped or rejected.
        Each("ItemEffect", s_itemEffect.Clear, ReadEffect);
        First("ItemErrtel", s_itemErrtel, Id, ItemErrtel.Read);
        First("ItemExcellent", s_itemExcellent, ExcellentKey, ItemExcellent.Read);
        First("ItemGuardianEliteOptionValue", s_itemGuardianEliteOptionValue, IdPair, ItemGuardianEliteOptionValue.Read);
        All("ItemGuardianOptionValue", s_itemGuardianOptionValue, ItemGuardianOptionValue.Read);
        All("ItemHarmony", s_itemHarmony, ItemHarmony.Read);
        All("ItemHarmonyEnhanced", s_itemHarmonyEnhanced, ItemHarmonyEnhanced.Read);
        First("ItemMasteryBonus", s_itemMasteryBonus, Id, ItemMasteryBonus.Read);
        First("ItemPentagram", s_itemPentagram, ItemCode, ItemPentagram.Read);
        First("ItemPentagramOption", s_itemPentagramOption, Id, ItemPentagramOption.Read);
        First("ItemPVP", s_itemPVP, ItemCode, ItemPVP.Read);
        // First clears only s_itemSocket. The grouped lists that ReadSocket fills have to be
        // emptied here, before the read, or each load would add its rows to the old ones.
        s_itemSocketsByType.Clear();
        First("ItemSocket", s_itemSocket, line => line.GetUInt8(), ReadSocket);
        First("ItemSocketBonus", s_itemSocketBonus, Id, ItemSocketBonus.Read);
        First("ItemSocketSeed", s_itemSocketSeed, ItemCode, ItemSocketSeed.Read);
        First("ItemToolTip", s_itemToolTip, ItemCode, ItemToolTip.Read);
        First("ItemWingsElementalOptions", s_itemWingsElementalOptions, Id, ItemWingsElementalOptions.Read);
        First("ItemWingsGradedOption", s_itemWingsGradedOption, Id, ItemWingsGradedOption.Read);
        All("EventInfo", s_eventInfo, EventInfo.Read);
        First("TovraScale", s_tovraScale, ItemCode, line => Value(line, 2, l => l.GetFloat()));
        First("JobQuest", s_jobQuest, Id, JobQuest.Read);
        Unique("QuestIcon", s_questIcon, Id, line => Value(line, 1, l => l.GetInt32()));
        Unique("TutorialState", s_tutorialState, Id, line => Value(line, 1, l => l.GetBool()));
        All("SkillFormula", s_skillFormula, SkillFormula.Read);
        Unique("NpcDialogLink", s_npcDialogLink, Id, NPCDialogLink.Read);
        Unique("MonsterModel", s_monsterModel, Id, line => Value(line, 1, l => l.GetUInt16()));
        First("MonsterScale", s_monsterScale, Id, line => Value(line, 1, l => l.GetFloat()));
        All("MonsterEffect", s_monsterEffect, MonsterEffect.Read);
        Unique("MonsterSound", s_monsterSound, Id, MonsterSound.Read);

        // If a key repeats, the first line is used. The others are not parsed.
        void First<TKey, TRow>(string table, SortedList<TKey, TRow> rows, Func<LineReader, TKey> key, Func<LineReader, TRow> read) where TKey : notnull =>
            Each(table, rows.Clear, line =>
            {
                // Reading the key moves the line forward, which is why AddRow rewinds it.
                if (!rows.ContainsKey(key(line))) AddRow(rows, line, key, read);
            });

        // A repeated key means that the table is damaged.
        void Unique<TKey, TRow>(string table, SortedList<TKey, TRow> rows, Func<LineReader, TKey> key, Func<LineReader, TRow> read) where TKey : notnull =>
            Each(table, rows.Clear, line => AddRow(rows, line, key, read));

        // Keeps every line in file order. The lookups on these lists decide which row counts if
        // several match.
        void All<TRow>(string table, List<TRow> rows, Func<LineReader, TRow> read) =>
            Each(table, rows.Clear, line => rows.Add(read(line)));

        void Each(string table, Action clear, Action<LineReader> read)
        {
            // Clearing comes first and outside the try block, so a table whose text cannot be
            // obtained ends up empty instead of keeping old rows.
            clear();
            try
            {
                // An error ends this loop, so the lines after it are lost, but Load goes on with
                // the next table. Failures of getText are caught, too.
                foreach (var line in new FileReader(getText(table)).Lines) read(line);
            }
            catch (Exception e)
            {
                corrupted(e, table);
            }
        }
    }

    /// <summary>
    /// Add throws on a key that is already present, and Unique relies on this. With the ids 1, 2,
    /// 2, 3 it keeps 1 and 2, reports the table and never reaches 3, while First would keep all
    /// three ids.
    /// </summary>
    static void AddRow<TKey, TRow>(SortedList<TKey, TRow> rows, LineReader line, Func<LineReader, TKey> key, Func<LineReader, TRow> read) where TKey : notnull
    {
        line.Rewind();
        var id = key(line);
        // Row readers start at the first column, so each has to read or skip the key columns
        // itself.
        line.Rewind();
        rows.Add(id, read(line));
    }

    // Keys

    static int Id(LineReader line) => line.GetInt32();
    /// <summary>
    /// The columns are read from left to right, so the first becomes the first half of the key.
    /// </summary>
    static (int, int) IdPair(LineReader line) => (line.GetInt32(), line.GetInt32());
    static ushort ItemCode(LineReader line) => line.ReadItem();

    static (int, int) ExcellentKey(LineReader line)
    {
        // Skips the text id.
        line.Skip(1);
        // For a line that starts with 50, 1 and 4, the key is (1, 4). ItemExcellent.Read expects
        // the same column order.
        return IdPair(line);
    }

    // Reads a row that is a single value after its key columns

    static T Value<T>(LineReader line, int keys, Func<LineReader, T> read)
    {
        // The number counts columns, not keys, and has to match what the table's key reader
        // consumes.
        line.Skip(keys);
        return read(line);
    }
}
