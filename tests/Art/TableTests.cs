using Talveria.Art;
using Talveria.Art.Figures;
using Talveria.Art.Sounds;
using Talveria.Art.Texts;
using Talveria.Client.World;

namespace Talveria.Tests.Art;

/// <summary>The game reads the tables that the generator writes.</summary>
public sealed class TableTests : CleanStart
{
    public TableTests() => DatabaseManager.Load(
        static name => name == "MonsterSound" ? Database.MonsterSound
            : Source.In("Texts/tables").Contains($"Texts/tables/{name}.txt") ? Source.Read($"Texts/tables/{name}.txt") : null,
        static (error, table) => Assert.Fail($"{table}: {error.Message}"));

    [Fact]
    public void Every_formula_gives_a_number_at_every_level()
    {
        foreach (var row in Source.Rows("Texts/tables/FormulaData.txt").Where(row => row[0][0] != '#'))
            for (var level = 1; level <= 15; level++)
                Assert.NotEqual(0, FormulaManager.GetValue(int.Parse(row[0]), int.Parse(row[1]), row[0] == "11" ? level + 9 : level, FormulaRoundType.None, 0));
    }

    [Fact]
    public void Every_monster_has_a_voice_that_exists()
    {
        var sounds = ShortSounds.Shelves.SelectMany(shelf => shelf.Sounds.Keys).ToHashSet();
        foreach (var creature in Creature.All.Where(creature => creature.Kind != "npc"))
        {
            var voice = MonsterManager.GetSoundData((ushort)creature.Id)!;
            Assert.All([.. voice.Idle, .. voice.Attack, .. voice.Interrupt, .. voice.Die], sound => Assert.Contains(sound, sounds));
        }
    }
}
