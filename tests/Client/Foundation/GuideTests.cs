/*
 * Compares each C# block in a guide whose first line names a file under src with that whole file,
 * ignoring differences in line endings.
 */
using System.Text.RegularExpressions;

namespace Talveria.Tests.Client;

public class GuideTests
{
    [Theory]
    [InlineData("docs/ui.md")]
    [InlineData("docs/realm.md")]
    public void Code_printed_in_a_guide_equals_its_source_file(string guide)
    {
        var printed = Regex.Matches(Read(guide), @"(?s)```csharp\n// (?<file>src/\S+)\n(?<code>.*?)```");
        // Assert.All passes on an empty list, so a pattern that finds nothing must fail here.
        Assert.NotEmpty(printed);
        Assert.All(printed, static one => Assert.Equal(Read(one.Groups["file"].Value), one.Groups["code"].Value));
    }

    static string Read(string file) => File.ReadAllText(Sources.Find(file)).ReplaceLineEndings("\n");
}
