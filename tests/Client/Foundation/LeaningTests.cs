using System.Reflection;
using System.Text.RegularExpressions;

namespace Talveria.Tests.Client;

/// <summary>The three rules of docs/architecture.md. A subject that is not listed here is a side road.</summary>
public sealed class LeaningTests
{
    const string ROOT = "Talveria.Client";

    static readonly string[] s_ground = ["Foundation", "Network", "Assets", "Audio"];
    static readonly string[] s_state = ["Map", "World", "Items", "Combat"];
    static readonly string[] s_mainRoad = ["Ui", "Startup", .. s_state];
    static readonly string s_sources = Sources.Find("src/Client");

    [Fact]
    public void Every_subject_keeps_the_three_rules()
    {
        var client = typeof(Boot).Assembly;
        using var mentions = new Mentions(client, SubjectOf);
        var faults = new SortedSet<string>();
        foreach (var (from, to) in client.GetTypes().Where(static type => Name(type.Namespace) is not null).SelectMany(mentions.Of))
        {
            if ((Climbs(from.Subject, to.Subject) ?? KnowsWindow(from, to)) is { } rule)
                faults.Add($"{rule}: {from.Type.Name} ({Name(from.Subject)}) names {to.Type.Name} ({Name(to.Subject)})");
        }

        // Constants leave no trace in compiled code, but they need their namespace.
        foreach (var file in Directory.EnumerateFiles(s_sources, "*.cs", SearchOption.AllDirectories))
        {
            foreach (Match line in
                Regex.Matches(File.ReadAllText(file), @"^(?:global )?using (?:static |\w+ = )?(Talveria\.Client\.\w+)", RegexOptions.Multiline))
                if (Climbs(SubjectOf(file), line.Groups[1].Value) is { } rule) faults.Add($"{rule}: {Path.GetFileName(file)} says \"{line.Value}\"");
        }
        Assert.True(faults.Count == 0, string.Join("\n", faults));
    }

    static string? Climbs(string from, string to) => (Floor(from), Floor(to)) switch
    {
        (0, > 0) => "The ground names nobody above it",
        (1, 2) => "The main road never names a side road",
        (1 or 2, 3) => "Nobody names what stands over all subjects",
        _ => null,
    };

    static string? KnowsWindow(Party from, Party to)
    {
        // State may use all of Channels, also the part that stands in Ui.
        var isWindow = Name(to.Subject) == "Ui" && to.Type != typeof(Channels) || IsWidget(to.Type);
        return isWindow && IsState(from) ? "State never knows windows" : null;
    }

    /// <summary>Managers are state wherever they stand; so is everything on the map and in the bags that does not show itself.</summary>
    static bool IsState(Party party)
    {
        var type = party.Type;
        while (!IsWidget(type) && type.DeclaringType is { } outer) type = outer;
        if (IsWidget(type) || Name(party.Subject) == "Ui" || type.Name.StartsWith("UI")) return false;
        return type.Name.EndsWith("Manager") || s_state.Contains(Name(party.Subject)) && !Shows(type);
    }

    static bool IsWidget(Type type) => type.IsAssignableTo(typeof(Element));

    /// <summary>Whether a type announces a window, a part of the HUD or a sample.</summary>
    static bool Shows(Type type) => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        .Any(static method => method.GetCustomAttributes<AnnouncementAttribute>().Any(static says => says is not WakesAttribute));

    /// <summary>How high a subject stands: 0 for the ground, 1 for the main road, 2 for side roads, 3 above all.</summary>
    static int Floor(string subject) => Name(subject) switch
    {
        null => -1,
        "" => 3,
        var name when s_ground.Contains(name) => 0,
        var name when s_mainRoad.Contains(name) => 1,
        _ => 2,
    };

    /// <summary>The name of a subject: empty for what stands over all subjects, null outside the client.</summary>
    static string? Name(string? subject) => subject?.StartsWith(ROOT) == true ? subject[ROOT.Length..].TrimStart('.') : null;

    /// <summary>The namespace of the folder in which a source file lies; none for generated code and other projects, which no rule concerns.</summary>
    static string SubjectOf(string file) => Path.GetRelativePath(s_sources, file).Split(Path.DirectorySeparatorChar) switch
    {
        [".." or "obj" or "bin", ..] => "",
        [var folder, _, ..] => $"{ROOT}.{folder}",
        _ => ROOT,
    };
}
