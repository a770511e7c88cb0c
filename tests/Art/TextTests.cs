using System.Text.RegularExpressions;
using System.Xml.Linq;
using Talveria.Art;
using Talveria.Art.Figures;

namespace Talveria.Tests.Art;

public class TextTests
{
    static Dictionary<int, string> Read(string path) =>
        XDocument.Parse(Source.Read(path)).Root!.Elements().ToDictionary(text => int.Parse(text.FirstAttribute!.Value), text => text.Value);

    // A text under 0 would be shown by every message that brings its own words.
    [Fact]
    public void Every_text_has_its_own_id_and_words_and_the_general_texts_have_none_under_0()
    {
        foreach (var path in Source.In("Texts").Where(path => path.EndsWith(".xml")))
            Assert.DoesNotContain(Read(path), text => string.IsNullOrWhiteSpace(text.Value));
        Assert.False(Read("Texts/english/Text.xml").ContainsKey(0));
    }

    [Fact]
    public void Every_text_is_there_in_Portuguese_with_the_same_values()
    {
        Assert.Equal(Source.In("Texts/english").Select(path => path.Replace("english", "portuguese")), Source.In("Texts/portuguese"));
        foreach (var path in Source.In("Texts/portuguese"))
        {
            var english = Read(path.Replace("portuguese", "english"));
            var portuguese = Read(path);
            Assert.Equal(english.Keys, portuguese.Keys);
            foreach (var (id, text) in portuguese) Assert.True(Places(text).SetEquals(Places(english[id])), $"{path}, {id}: {text}");
        }

        static HashSet<string> Places(string text) => [.. Regex.Matches(text, @"\{\d").Select(place => place.Value)];
    }

    [Fact]
    public void Whatever_exists_has_a_name()
    {
        var items = Read("Texts/english/ItemName.xml");
        var creatures = Read("Texts/english/Monster.xml");
        Assert.DoesNotContain(ItemEntry.All, item => !items.ContainsKey(item.Id));
        Assert.DoesNotContain(Creature.All, creature => !creatures.ContainsKey(creature.Id));
    }
}
