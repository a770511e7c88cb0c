/*
 * Checks that the generated tables, the lists of the art code and the game's managers fit
 * together. The base class restarts the engine before the constructor loads the tables, so each
 * test starts with freshly loaded data. A table that cannot be loaded fails the test through the
 * error callback.
 */
using Talveria.Art;
using Talveria.Art.Figures;
using Talveria.Art.Sounds;
using Talveria.Art.Texts;
using Talveria.Client.World;
using SkillInfo = Talveria.Realm.SkillInfo;

namespace Talveria.Tests.Art;

/// <summary>Loads the generated tables into the game.</summary>
public sealed class TableTests : CleanStart
{
    public TableTests() => DatabaseManager.Load(Find, static (error, table) => Assert.Fail($"{table}: {error.Message}"));

    /// <summary>
    /// Gives the loader the content of a table by name. Monster sounds come from Database instead
    /// of a file, and a table without a file gives null.
    /// </summary>
    static string? Find(string table)
    {
        if (table == "MonsterSound") return Database.MonsterSound;
        var path = $"Texts/tables/{table}.txt";
        return Source.In("Texts/tables").Contains(path) ? Source.Read(path) : null;
    }

    [Fact]
    public void Every_formula_gives_a_number_at_every_level()
    {
        const int MaxItemLevel = 15;
        // One of the formulas for companions starts at level 10.
        const string OfCompanions = "11";
        // Rows that start with # are skipped because their first cell is not a number for
        // int.Parse. Formula 11 is tried at levels 10 to 15, the others at 1 to 15, and a result
        // of 0 counts as a failure.
        foreach (var row in Source.Rows("Texts/tables/FormulaData.txt").Where(row => row[0][0] != '#'))
            for (var level = row[0] == OfCompanions ? 10 : 1; level <= MaxItemLevel; level++)
                Assert.NotEqual(0, FormulaManager.GetValue(int.Parse(row[0]), int.Parse(row[1]), level, FormulaRoundType.None, 0));
    }

    [Fact]
    public void The_skills_of_a_class_have_different_icons()
    {
        // Two columns together make a look, so icons differ if either column does. Skills may
        // share a look as long as no class has both. A skill without a row fails at the lookup.
        var looks = Source.Rows("Icons/Skills.txt").ToDictionary(static row => int.Parse(row[0]), static row => $"{row[1]} {row[2]}");
        foreach (var classId in SkillInfo.All.SelectMany(static skill => skill.Classes).Distinct())
            Assert.Distinct(SkillInfo.OfClass(classId).Select(skill => looks[skill.Id]));
    }

    [Fact]
    public void The_sounds_of_every_monster_exist()
    {
        var sounds = ShortSounds.Groups.SelectMany(group => group.Sounds.Keys).ToHashSet();
        foreach (var creature in Creature.All.Where(creature => creature.Kind != "npc"))
        {
            // A monster without sound data fails here, when its lists are read.
            var voice = MonsterManager.GetSoundData((ushort)creature.Id)!;
            Assert.All([.. voice.Idle, .. voice.Attack, .. voice.Interrupt, .. voice.Die], sound => Assert.Contains(sound, sounds));
        }
    }
}
