/*
 * Checks how captions get their wording, and searches the source code for texts that break the
 * rules of translation. The first two tests run a game and read texts through LanguageManager. The
 * others work on s_code, the source files loaded once as plain text: Find applies a pattern to
 * them, Wordings extracts the texts from a match, and AssertNone reports what is left over.
 * Because the search goes by spelling, a new way of writing texts in code stays unseen until the
 * patterns know it.
 */
using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Talveria.Art;
using Talveria.Client.Hud;

namespace Talveria.Tests.Client;

public class LocalizationTests
{
    /// <summary>
    /// Matches an ordinary string literal on one line. A backslash is taken together with the
    /// character after it, so an escaped quote does not end the literal.
    /// </summary>
    const string LITERAL = @"""(?<words>(?:[^""\\\n]|\\.)*)""";

    static readonly string s_source = Sources.Find("src");

    /// <summary>
    /// Lines that hold only a comment are blanked, so examples in comments do not count as texts.
    /// Comments behind code remain.
    /// </summary>
    static readonly (string File, string Code)[] s_code =
        [.. Files("*.cs").Select(file => (Path.GetFileName(file), Regex.Replace(File.ReadAllText(file), @"(?m)^ *//.*", "")))];

    [Fact]
    public void Texts_come_from_the_server_or_else_from_the_translation_or_else_from_the_code()
    {
        using var game = new TestGame();
        TestTexts.Load((LanguageFile.Text, 99, "Never mind"), (LanguageFile.Text, 7, "{1} is broken"));
        // One caption for each source: an id within Phrase, no id, an id the server does not
        // supply, a pattern with arguments, and an id whose served wording differs from that in
        // the code.
        Caption[] texts = [Phrase.Cancel, Phrase.Back, T(84, Phrase.NameTaken), T("{0} of {1:0.0} oars", Phrase.No, 2.5), T(7, "{0} is sound", 1)];
        string Shown() => string.Join(" | ", texts);

        // Text 7 comes from the server, and its "{1}" stays as written because only argument 0 was
        // given.
        Assert.Equal("Never mind | Back | This name is already taken. | No of 2.5 oars | {1} is broken", Shown());
        LanguageManager.AddLanguage("Portuguese");
        LanguageManager.ChangeLanguage("Portuguese", setting: false);
        // The same captions now read differently, as they are worded only when turned into a
        // string. The oars pattern has no translation and stays English, but its arguments follow
        // the language: "Não" and a decimal comma.
        Assert.Equal("Never mind | Voltar | Este nome já está em uso. | Não of 2,5 oars | {1} is broken", Shown());
        Assert.Empty(LanguageManager.Missing);
    }

    [Fact]
    public void A_missing_text_shows_its_id_and_is_reported()
    {
        using var game = new TestGame();
        // The range covers ids 40 and 41, so index 2 asks for the absent text 42.
        var range = new IndexedTexts(40, "First", "Second");
        Assert.Equal("Second||Error Text: 42|Error Text: 9", $"{range[1]}|{TextById(0)}|{range[2]}|{TextById(9)}");
        Assert.Equal(("", "Crab"), (LanguageManager.GetText(LanguageFile.Monster, 3), LanguageManager.GetText(LanguageFile.Monster, 4, "Crab")));
        // Lists the failed requests in their order. Id 0 means no text, and a request with a
        // default counts as answered, so neither is reported.
        Assert.Equal([(LanguageFile.Text, 42), (LanguageFile.Text, 9), (LanguageFile.Monster, 3)], LanguageManager.Missing);
    }

    [Fact]
    public void A_text_id_has_the_same_wording_in_the_code_and_on_the_server()
    {
        var served = XDocument.Parse(Source.Read("Texts/english/Text.xml")).Root!.Elements()
            .Select(text => (File: "Text.xml", Id: int.Parse(text.FirstAttribute!.Value), Words: text.Value));
        // The same wording may occur many times under one id; only a second, different wording is
        // a conflict.
        var conflicts = TextsWithId().Concat(served).GroupBy(text => text.Id).Where(same => same.DistinctBy(text => text.Words).Count() > 1);
        AssertNone(conflicts.Select(same => string.Join(" but ", same.DistinctBy(text => text.Words))));
        // Checks that the search finds single texts and those of a range.
        Assert.Contains(("Phrase.cs", 99, "Cancel"), TextsWithId());
        Assert.Contains(("Elements.cs", 790, "Water"), TextsWithId());
    }

    /// <summary>
    /// Such a call gives an id without a wording, so TextsWithId could not collect it for the
    /// comparison.
    /// </summary>
    [Fact]
    public void No_text_is_requested_by_a_literal_id() =>
        AssertNone(Find(@"\b(?:TextById\(|TextManager\.GetText\(|LanguageFile\.Text, )\d+").Select(found => $"{found.File}: {found.Match}"));

    [Fact]
    public void Every_text_has_one_Portuguese_translation_with_the_same_placeholders()
    {
        // Gathers the texts in use from calls of T, ranges, the tutorial and the realm's
        // catalogues. A source left out here would make its translations look unused.
        var inCode = Find($@"\bT\(\s*{LITERAL}").SelectMany(found => Wordings(found.Match)).Concat(TextsWithId().Select(text => text.Words));
        var inTutorial = TutorialPage.Load().SelectMany(page => page.Paragraphs.Prepend(page.Title)).Select(text => text.SourceText!);
        var used = inCode.Concat(inTutorial).Concat(Catalogued()).ToHashSet();
        var entries = Files("Portuguese*.txt").SelectMany(file => Translations.Read(File.ReadAllText(file))).ToList();

        AssertNone(used.Where(HasWords).Except(entries.Select(entry => entry.English)).Select(words => $"No Portuguese.txt has: {words}"));
        AssertNone(entries.Where(entry => !used.Contains(entry.English)).Select(entry => $"The text \"{entry.English}\" is not used any more."));
        AssertNone(entries.GroupBy(entry => entry.English).Where(same => same.Count() > 1).Select(same => $"Duplicate: {same.Key}"));
        AssertNone(entries.Where(entry => Regex.IsMatch(entry.Translated, "Saltgate|Ribwater|Whitewake"))
            .Select(entry => $"Place name not translated: {entry.Translated}"));
        AssertNone(entries.Where(entry => !Placeholders(entry.English).SetEquals(Placeholders(entry.Translated)))
            .Select(entry => $"Different placeholders: {entry.Translated}"));

        // Placeholders and tags are removed first, so "<b>{0:0.0}</b>" has no letters left and
        // needs no translation.
        static bool HasWords(string text) => Regex.IsMatch(Regex.Replace(text, @"\{\d[^}]*\}|<[^>]*>", ""), @"\p{L}");
        // Compares only the numbers, so "{1:0.0}" and "{1}" are equal, and a translation may
        // change their order.
        static HashSet<string> Placeholders(string text) => [.. Regex.Matches(text, @"\{\d").Select(place => place.Value)];
    }

    /// <summary>The texts in the realm's catalogues.</summary>
    static IEnumerable<string> Catalogued() =>
        from type in typeof(Talveria.Realm.PracticeRealm).Assembly.GetTypes()
        where !type.ContainsGenericParameters
        from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        where typeof(IEnumerable).IsAssignableFrom(field.FieldType)
        from row in ((IEnumerable)field.GetValue(null)!).Cast<object>()
        from column in row.GetType().GetProperties()
        where column.PropertyType == typeof(Caption) && column.GetIndexParameters() is []
        select ((Caption)column.GetValue(row)!).SourceText ?? "";

    static IEnumerable<(string File, int Id, string Words)> TextsWithId()
    {
        // Single throws if a match does not hold exactly one wording.
        foreach (var (file, match) in Find($@"\bT\((\d+),\s*(?:{LITERAL}|Phrase\.(?<phrase>\w+))"))
            yield return (file, int.Parse(match.Groups[1].Value), Wordings(match).Single());

        // Takes the declaration up to its semicolon, but skips whole literals, so a semicolon
        // inside a text does not cut it short. Each text then gets the first id plus its place:
        // the third text of a range from 40 has id 42.
        foreach (var (file, ranges) in Find($@"\b(?:new )?IndexedTexts\b(?:{LITERAL}|[^;""])*"))
            foreach (Match range in Regex.Matches(ranges.Value, $@"\bnew(?: IndexedTexts)?\((\d+)(?:,\s*(?:{LITERAL}|Phrase\.(?<phrase>\w+)))+"))
                foreach (var (place, words) in Wordings(range).Index())
                    yield return (file, int.Parse(range.Groups[1].Value) + place, words);
    }

    /// <summary>The texts of a match in order: literals, and members of <see cref="Phrase"/>.</summary>
    static IEnumerable<string> Wordings(Match match)
    {
        // Each group keeps its own list of captures, so the two are merged by position. Otherwise
        // a range that mixes literals and phrases would give its texts the wrong ids.
        var written = match.Groups["words"].Captures.Select(capture => (capture.Index, Words: Regex.Unescape(capture.Value)));
        var phrases = match.Groups["phrase"].Captures.Select(capture => (capture.Index, Words: WordsOf(capture.Value)));
        return written.Concat(phrases).OrderBy(text => text.Index).Select(text => text.Words);

        static string WordsOf(string phrase) => ((Caption)typeof(Phrase).GetField(phrase)!.GetValue(null)!).SourceText!;
    }

    static IEnumerable<(string File, Match Match)> Find(string pattern) =>
        s_code.SelectMany(source => Regex.Matches(source.Code, pattern).Select(match => (source.File, match)));

    /// <summary>
    /// Tests only the part of the path below src, so a parent folder named "bin" does not exclude
    /// everything.
    /// </summary>
    static IEnumerable<string> Files(string pattern) =>
        Directory.EnumerateFiles(s_source, pattern, SearchOption.AllDirectories).Where(file => !Regex.IsMatch(file[s_source.Length..], @"[/\\](bin|obj)[/\\]"));

    static void AssertNone(IEnumerable<string> faults)
    {
        // Joins all faults into one message, so a single run shows every one of them.
        if (string.Join('\n', faults) is { Length: > 0 } all) Assert.Fail(all);
    }
}
