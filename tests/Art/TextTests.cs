/*
 * Checks the XML texts of the game: ids are unique, texts are not empty, both languages match, and
 * items and creatures have names. The tests get their texts from Read, which turns a file into a
 * dictionary from id to text, so a malformed file or id fails whichever test reads it.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Talveria.Art;
using Talveria.Art.Figures;

namespace Talveria.Tests.Art;

public class TextTests
{
    /// <summary>
    /// Takes the first attribute of each element as the id, whatever its name, so the id must stay
    /// in front. ToDictionary throws on a duplicate id, and this is what tests that ids are unique.
    /// </summary>
    static Dictionary<int, string> Read(string path) =>
        XDocument.Parse(Source.Read(path)).Root!.Elements().ToDictionary(text => int.Parse(text.FirstAttribute!.Value), text => text.Value);

    // In packets and tables, the text id 0 means that there is no text.
    [Fact]
    public void Every_text_has_a_unique_id_and_is_not_empty_and_no_general_text_has_id_0()
    {
        foreach (var path in Source.In("Texts").Where(path => path.EndsWith(".xml")))
            Assert.DoesNotContain(Read(path), text => string.IsNullOrWhiteSpace(text.Value));
        Assert.False(Read("Texts/english/Text.xml").ContainsKey(0));
    }

    [Fact]
    public void Every_text_is_translated_to_Portuguese_with_the_same_placeholders()
    {
        // Compares the lists in order, so a file that exists in only one language fails here.
        Assert.Equal(Source.In("Texts/english").Select(path => path.Replace("english", "portuguese")), Source.In("Texts/portuguese"));
        foreach (var path in Source.In("Texts/portuguese"))
        {
            var english = Read(path.Replace("portuguese", "english"));
            var portuguese = Read(path);
            // Must come before the loop, which looks up each Portuguese id in the English texts.
            Assert.Equal(english.Keys, portuguese.Keys);
            foreach (var (id, text) in portuguese) Assert.True(Placeholders(text).SetEquals(Placeholders(english[id])), $"{path}, {id}: {text}");
        }

        // Matches only the brace and the first digit, so {0} and {0:0.0} count as the same
        // placeholder. As the results are sets, a translation may reorder or repeat placeholders.
        static HashSet<string> Placeholders(string text) => [.. Regex.Matches(text, @"\{\d").Select(place => place.Value)];
    }

    [Fact]
    public void Every_item_and_creature_has_a_name()
    {
        var items = Read("Texts/english/ItemName.xml");
        var creatures = Read("Texts/english/Monster.xml");
        Assert.DoesNotContain(ItemEntry.All, item => !items.ContainsKey(item.Id));
        Assert.DoesNotContain(Creature.All, creature => !creatures.ContainsKey(creature.Id));
    }
}
