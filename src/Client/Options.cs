using System.Net;

namespace Talveria.Client;

/// <summary>What the player asked for on the command line and in the settings file.</summary>
public sealed record Options
{
    /// <summary>The connect server; without it and <see cref="Launcher"/> the practice realm starts in this process.</summary>
    public DnsEndPoint? Connect { get; init; }
    public Uri? Launcher { get; init; }

    /// <summary>The page on which players log in through other providers.</summary>
    public Uri? LoginPage { get; init; }

    /// <summary>What launcher, login page and connect server are told of the edition, if not the usual.</summary>
    public string? EditionName { get; init; }
    public string? Scheme { get; init; }
    public string? ApplicationId { get; init; }

    /// <summary>Folder of preferences, cache and logs.</summary>
    public string Data { get; init; } = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "talveria");

    public (int Width, int Height) Size { get; init; } = (1280, 720);

    /// <summary>The 80 bytes that frames to and from the servers are scrambled with.</summary>
    public byte[]? FrameKey { get; init; }

    /// <summary>A link into the game, as a browser hands it over.</summary>
    public string? Link { get; init; }

    /// <summary>Folder for the pictures of a visit that the game plays by itself.</summary>
    public string? Tour { get; init; }
    public bool Fps { get; init; }

    /// <summary>Folder for pictures of every control.</summary>
    public string? Gallery { get; init; }
    public (int Width, int Height) GallerySize { get; init; } = (1920, 1080);
    public string GalleryLanguage { get; init; } = SystemLanguage.English;

    /// <summary>Words with commas between them; only the samples or stations that have one of them in their name are shown.</summary>
    public string Only { get; init; } = "";

    /// <summary>Steps that the gallery does and shows instead of its samples.</summary>
    public string? Do { get; init; }

    /// <summary>How the names of the bundles begin whose models are to be pictured.</summary>
    public string? Screenshots { get; init; }
    public bool Help { get; init; }

    public void NameEdition()
    {
        var tenant = SceneLoader.TenantDatabase;
        SceneLoader.TenantDatabase = tenant with { Scheme = Scheme ?? tenant.Scheme, Package = ApplicationId ?? tenant.Package };
        Edition.Name = EditionName ?? Edition.Name;
    }

    public bool Wants(string name) => Only.Split(',').Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase));

    /// <summary>What this run of the program was started with.</summary>
    public static Options Current { get; set; } = new();

    /// <summary>A fault in what the player wrote; the message names it.</summary>
    public sealed class Fault(string message) : Exception(message);

    /// <param name="Value">What the help calls the value; null for a switch, which needs none.</param>
    sealed record Entry(string Name, string? Value, string Text, Func<Options, string, Options> Set);

    static readonly Entry[] s_entries =
    [
        new("connect", "HOST:PORT", "connect server to play on", (o, v) => o with { Connect = ReadEndPoint(v) }),
        new("launcher", "URL", "launcher to ask for servers and news", (o, v) => o with { Launcher = ReadSafeUrl(v) }),
        new("login-page", "URL", "page for logins with other providers", (o, v) => o with { LoginPage = ReadSafeUrl(v) }),
        new("edition", "NAME", "the edition that launcher and login page are told", (o, v) => o with { EditionName = v }),
        new("scheme", "WORD", "with what links into the game begin", (o, v) => o with { Scheme = ReadScheme(v) }),
        new("app-id", "ID", "the application id that the servers are told", (o, v) => o with { ApplicationId = v }),
        new("data", "DIR", "folder of preferences, cache and logs", (o, v) => o with { Data = Path.GetFullPath(v) }),
        new("size", "WxH", "size of the window, such as 1920x1080", (o, v) => o with { Size = ReadSize(v), GallerySize = ReadSize(v) }),
        new("frame-key", "HEX", "160 hex digits, or a file that holds them", (o, v) => o with { FrameKey = ReadKey(v) }),
        new("link", "URL", "a link into the game, as a browser opens it", (o, v) => o with { Link = v }),
        new("tour", "DIR", "play a visit by itself, write its pictures there, and end", (o, v) => o with { Tour = Path.GetFullPath(v) }),
        new("fps", null, "at the end, say how long frames took", (o, v) => o with { Fps = ReadSwitch(v) }),
        new("gallery", "DIR", "write pictures of every control of the interface there, and end", (o, v) => o with { Gallery = Path.GetFullPath(v) }),
        new("only", "WORD,WORD", "only the samples or stations with such a word in their name", (o, v) => o with { Only = v }),
        new("do", "STEPS", "the gallery shows the game after steps such as \"#warp 2; wait 3; key I\"", (o, v) => o with { Do = v }),
        new("language", "NAME", "what the gallery speaks, such as Portuguese", (o, v) => o with { GalleryLanguage = v }),
        new("screenshots", "WORD", "picture each model of the bundles that begin so, and end", (o, v) => o with { Screenshots = v }),
        new("help", null, "show this text", (o, v) => o with { Help = ReadSwitch(v) }),
    ];

    public static string HelpText =>
        "Talveria Reach\n\n" +
        string.Concat(s_entries.Select(e => $"  --{e.Name + " " + e.Value,-22} {e.Text}\n")) +
        $"\nThe same names stand in the file settings.txt of the data folder ({new Options().Data}),\n" +
        "one a line, such as \"size = 1920x1080\". The command line wins.\n";

    /// <summary>Reads the command line over the settings file over the standard values.</summary>
    public static Options Read(string[] arguments)
    {
        var given = ReadArguments(arguments);
        var options = Apply(new Options(), given);
        if (options.Help) return options;
        var file = Path.Combine(options.Data, "settings.txt");
        return File.Exists(file) ? Apply(Apply(new Options { Data = options.Data }, ReadLines(file)), given) : options;
    }

    static Options Apply(Options options, List<(Entry Entry, string Value)> values) =>
        values.Aggregate(options, static (o, v) => v.Entry.Set(o, v.Value));

    static List<(Entry, string)> ReadArguments(string[] arguments)
    {
        var values = new List<(Entry, string)>();
        for (var i = 0; i < arguments.Length; i++)
        {
            if (!arguments[i].StartsWith("--", StringComparison.Ordinal)) throw new Fault($"\"{arguments[i]}\" is no option; --help lists them.");
            var (name, value) = Split(arguments[i][2..]);
            var entry = Find(name);
            if (entry.Value is null) value ??= "on";
            else if (value is null && ++i < arguments.Length) value = arguments[i];
            values.Add((entry, value ?? throw new Fault($"--{name} needs a value: {entry.Value}.")));
        }
        return values;
    }

    static List<(Entry, string)> ReadLines(string file)
    {
        var values = new List<(Entry, string)>();
        foreach (var line in File.ReadLines(file))
        {
            if (line.Trim() is not { Length: > 0 } text || text[0] == '#') continue;
            var (name, value) = Split(text);
            var entry = Find(name);
            if (entry.Value is null) value ??= "on";
            values.Add((entry, value ?? throw new Fault($"{name} in settings.txt needs a value: {entry.Value}.")));
        }
        return values;
    }

    static (string Name, string? Value) Split(string text)
    {
        var at = text.IndexOf('=');
        return at < 0 ? (text, null) : (text[..at].Trim(), text[(at + 1)..].Trim());
    }

    static Entry Find(string name) =>
        Array.Find(s_entries, e => e.Name == name) ?? throw new Fault($"There is no option \"{name}\"; --help lists them.");

    static DnsEndPoint ReadEndPoint(string text)
    {
        var at = text.LastIndexOf(':');
        if (at < 1 || !ushort.TryParse(text[(at + 1)..], out var port) || port == 0) throw new Fault($"\"{text}\" is no address of the form HOST:PORT.");
        return new DnsEndPoint(text[..at].Trim('[', ']'), port);
    }

    // These decide who gets to see passwords, so only those on this machine may go without encryption.
    static Uri ReadSafeUrl(string text) =>
        Uri.TryCreate(text, UriKind.Absolute, out var url) && (url.Scheme == "https" || url.Scheme == "http" && url.IsLoopback)
            ? url
            : throw new Fault($"\"{text}\" is no address that begins with https://.");

    static string ReadScheme(string text) => Uri.CheckSchemeName(text) ? text : throw new Fault($"\"{text}\" is no beginning of a link such as talveria.");

    static (int, int) ReadSize(string text) =>
        text.Split('x') is [var w, var h] && int.TryParse(w, out var width) && int.TryParse(h, out var height)
        && width is >= 320 and <= 16384 && height is >= 240 and <= 16384
            ? (width, height)
            : throw new Fault($"\"{text}\" is no size such as 1920x1080.");

    static byte[] ReadKey(string text)
    {
        var digits = File.Exists(text) ? File.ReadAllText(text).Trim() : text;
        try { if (digits.Length == 160) return Convert.FromHexString(digits); }
        catch (FormatException) { }
        throw new Fault("The frame key is neither 160 hex digits nor a file that holds them.");
    }

    static bool ReadSwitch(string text) => text switch
    {
        "on" or "yes" or "true" or "1" => true,
        "off" or "no" or "false" or "0" => false,
        _ => throw new Fault($"\"{text}\" is neither on nor off."),
    };
}
