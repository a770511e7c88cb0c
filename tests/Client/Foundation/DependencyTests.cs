using System.Reflection;
using System.Text.RegularExpressions;

namespace Talveria.Tests.Client;

/// <summary>Checks the dependency rules of docs/architecture.md. A folder that is not listed here belongs to the features.</summary>
public sealed class DependencyTests
{
    const string ROOT = "Talveria.Client";

    static readonly string[] s_base = ["Foundation", "Network", "Assets", "Audio"];
    static readonly string[] s_state = ["Map", "World", "Items", "Combat"];
    static readonly string[] s_core = ["Ui", "Startup", .. s_state];
    static readonly string s_sources = Sources.Find("src/Client");

    [Fact]
    public void No_type_breaks_the_dependency_rules()
    {
        var client = typeof(Boot).Assembly;
        using var mentions = new TypeReferences(client, SubjectOf);
        var faults = new SortedSet<string>();
        foreach (var (from, to) in client.GetTypes().Where(static type => Name(type.Namespace) is not null).SelectMany(mentions.Of))
        {
            if ((LayerRule(from.Subject, to.Subject) ?? WindowRule(from, to)) is { } rule)
                faults.Add($"{rule}: {from.Type.Name} ({Name(from.Subject)}) uses {to.Type.Name} ({Name(to.Subject)})");
        }

        // Compiled code does not show where a constant comes from, but its source needs a using directive.
        foreach (var file in Directory.EnumerateFiles(s_sources, "*.cs", SearchOption.AllDirectories))
        {
            foreach (Match line in
                Regex.Matches(File.ReadAllText(file), @"^(?:global )?using (?:static |\w+ = )?(Talveria\.Client\.\w+)", RegexOptions.Multiline))
                if (LayerRule(SubjectOf(file), line.Groups[1].Value) is { } rule) faults.Add($"{rule}: {Path.GetFileName(file)} says \"{line.Value}\"");
        }
        Assert.True(faults.Count == 0, string.Join("\n", faults));
    }

    static string? LayerRule(string from, string to) => (LayerOf(from), LayerOf(to)) switch
    {
        (0, > 0) => "The base uses nothing above it",
        (1, 2) => "The core never uses a feature",
        (1 or 2, 3) => "No subfolder uses files in src/Client itself",
        _ => null,
    };

    static string? WindowRule(TypeUse from, TypeUse to)
    {
        // Channels is partial. State may also use its part in Ui.
        var isWindow = Name(to.Subject) == "Ui" && to.Type != typeof(Channels) || IsWidget(to.Type);
        return isWindow && IsState(from) ? "State never uses windows" : null;
    }

    /// <summary>Whether a type is a manager, or belongs to <see cref="s_state"/> and is no widget, window or part of the HUD.</summary>
    static bool IsState(TypeUse use)
    {
        var type = use.Type;
        while (!IsWidget(type) && type.DeclaringType is { } outer) type = outer;
        if (IsWidget(type) || Name(use.Subject) == "Ui" || type.Name.StartsWith("UI")) return false;
        return type.Name.EndsWith("Manager") || s_state.Contains(Name(use.Subject)) && !Shows(type);
    }

    static bool IsWidget(Type type) => type.IsAssignableTo(typeof(Element));

    /// <summary>Whether an attribute in a type registers a window, a part of the HUD or a gallery sample.</summary>
    static bool Shows(Type type) => type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        .Any(static method => method.GetCustomAttributes<RegisteredMethodAttribute>().Any(static attribute => attribute is not RunAtStartAttribute));

    /// <summary>0 for the base, 1 for the core, 2 for features, 3 for files in src/Client itself, -1 for other projects.</summary>
    static int LayerOf(string subject) => Name(subject) switch
    {
        null => -1,
        "" => 3,
        var name when s_base.Contains(name) => 0,
        var name when s_core.Contains(name) => 1,
        _ => 2,
    };

    /// <summary>The folder of a namespace; empty for src/Client itself, null outside the client.</summary>
    static string? Name(string? subject) => subject?.StartsWith(ROOT) == true ? subject[ROOT.Length..].TrimStart('.') : null;

    /// <summary>The namespace for the folder of a source file; empty for generated code and other projects, which have no rules.</summary>
    static string SubjectOf(string file) => Path.GetRelativePath(s_sources, file).Split(Path.DirectorySeparatorChar) switch
    {
        [".." or "obj" or "bin", ..] => "",
        [var folder, _, ..] => $"{ROOT}.{folder}",
        _ => ROOT,
    };
}
