using System.Net;

namespace Talveria.Client;

/// <summary>The options from the command line and settings.txt.</summary>
public sealed record Options
{
    /// <summary>The connect server. Without it and <see cref="Launcher"/>, the game starts its own practice realm.</summary>
    public DnsEndPoint? Connect { get; init; }
    public Uri? Launcher { get; init; }

    /// <summary>The web page for logins with other providers.</summary>
    public Uri? LoginPage { get; init; }

    /// <summary>These three replace the edition's default values, unless null.</summary>
    public string? EditionName { get; init; }
    public string? Scheme { get; init; }
    public string? ApplicationId { get; init; }

    /// <summary>Folder for preferences, cache and logs.</summary>
    public string Data { get; init; } = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "talveria");

    public (int Width, int Height) Size { get; init; } = (1280, 720);

    /// <summary>The 80-byte key that scrambles the packet frames.</summary>
    public byte[]? FrameKey { get; init; }

    /// <summary>A link that was opened in a browser and belongs to the game.</summary>
    public string? Link { get; init; }

    /// <summary>Folder for the screenshots of an automatic tour.</summary>
    public string? Tour { get; init; }
    public bool Fps { get; init; }

    /// <summary>Folder for images of all windows and controls.</summary>
    public string? Gallery { get; init; }
    public (int Width, int Height) GallerySize { get; init; } = (1920, 1080);
    public string GalleryLanguage { get; init; } = SystemLanguage.English;

    /// <summary>Comma-separated words. Only gallery samples or tour stations whose name contains one of them are shown.</summary>
    public string Only { get; init; } = "";

    /// <summary>Steps that the gallery runs and shows instead of its samples.</summary>
    public string? Do { get; init; }

    /// <summary>The prefix of the bundles whose models are rendered to image files.</summary>
    public string? Screenshots { get; init; }
    public bool Help { get; init; }

    public void ApplyEdition()
    {
        var tenant = SceneLoader.TenantDatabase;
        SceneLoader.TenantDatabase = tenant with { Scheme = Scheme ?? tenant.Scheme, Package = ApplicationId ?? tenant.Package };
        Edition.Name = EditionName ?? Edition.Name;
    }

    public bool Wants(string name) => Only.Split(',').Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase));

    /// <summary>The options of this run.</summary>
    public static Options Current { get; set; } = new();

    /// <summary>An invalid option. The message is shown to the player.</summary>
    public sealed class InvalidOptionException(string message) : Exception(message);

    /// <param name="Value">The name of the value in the help; null for a switch.</param>
    sealed record Entry(string Name, string? Value, string Text, Func<Options, string, Options> Set);

    static readonly Entry[] s_entries =
    [
        new("connect", "HOST:PORT", "connect server to play on", (o, v) => o with { Connect = ReadEndPoint(v) }),
        new("launcher", "URL", "launcher to ask for servers and news", (o, v) => o with { Launcher = ReadSafeUrl(v) }),
        new("login-page", "URL", "page for logins with other providers", (o, v) => o with { LoginPage = ReadSafeUrl(v) }),
        new("edition", "NAME", "edition name for the launcher and the login page", (o, v) => o with { EditionName = v }),
        new("scheme", "WORD", "URL scheme of links that open the game", (o, v) => o with { Scheme = ReadScheme(v) }),
        new("app-id", "ID", "application id for the servers", (o, v) => o with { ApplicationId = v }),
        new("data", "DIR", "folder for preferences, cache and logs", (o, v) => o with { Data = Path.GetFullPath(v) }),
        new("size", "WxH", "size of the window, such as 1920x1080", (o, v) => o with { Size = ReadSize(v), GallerySize = ReadSize(v) }),
        new("frame-key", "HEX", "160 hex digits, or a file that contains them", (o, v) => o with { FrameKey = ReadKey(v) }),
        new("link", "URL", "a link that opens the game, passed on by the browser", (o, v) => o with { Link = v }),
        new("tour", "DIR", "play an automatic tour, save screenshots there, and quit", (o, v) => o with { Tour = Path.GetFullPath(v) }),
        new("fps", null, "print the frame times on exit", (o, v) => o with { Fps = ReadSwitch(v) }),
        new("gallery", "DIR", "save images of all windows and controls there, and quit", (o, v) => o with { Gallery = Path.GetFullPath(v) }),
        new("only", "WORD,WORD", "only gallery samples or tour stations whose name contains a word", (o, v) => o with { Only = v }),
        new("do", "STEPS", "show the game in the gallery after steps such as \"#warp 2; wait 3; key I\"", (o, v) => o with { Do = v }),
        new("language", "NAME", "language of the gallery, such as Portuguese", (o, v) => o with { GalleryLanguage = v }),
        new("screenshots", "WORD", "save an image of each model in bundles with this prefix, and quit", (o, v) => o with { Screenshots = v }),
        new("help", null, "show this text", (o, v) => o with { Help = ReadSwitch(v) }),
    ];

    public static string HelpText =>
        "Talveria Reach\n\n" +
        string.Concat(s_entries.Select(e => $"  --{e.Name + " " + e.Value,-22} {e.Text}\n")) +
        $"\nThe same options can be set in settings.txt in the data folder ({new Options().Data}),\n" +
        "one per line, such as \"size = 1920x1080\". The command line takes precedence.\n";

    /// <summary>Combines the command line, settings.txt and the defaults, in this order of precedence.</summary>
    public static Options Read(string[] arguments)
    {
        var given = ReadArguments(arguments);
        var options = Apply(new Options(), given);
        if (options.Help) return options;
        var file = Path.Combine(options.Data, "settings.txt");
        return File.Exists(file) ? Apply(Apply(new Options(), ReadLines(file)), given) : options;
    }

    static Options Apply(Options options, List<(Entry Entry, string Value)> values) =>
        values.Aggregate(options, static (o, v) => v.Entry.Set(o, v.Value));

    static List<(Entry, string)> ReadArguments(string[] arguments)
    {
        var values = new List<(Entry, string)>();
        for (var i = 0; i < arguments.Length; i++)
        {
            if (!arguments[i].StartsWith("--", StringComparison.Ordinal)) throw new InvalidOptionException($"\"{arguments[i]}\" is not an option; --help lists them.");
            var (name, value) = Split(arguments[i][2..]);
            var entry = Find(name);
            if (entry.Value is null) value ??= "on";
            else if (value is null && ++i < arguments.Length) value = arguments[i];
            values.Add((entry, value ?? throw new InvalidOptionException($"--{name} needs a value: {entry.Value}.")));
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
            values.Add((entry, value ?? throw new InvalidOptionException($"{name} in settings.txt needs a value: {entry.Value}.")));
        }
        return values;
    }

    static (string Name, string? Value) Split(string text)
    {
        var at = text.IndexOf('=');
        return at < 0 ? (text, null) : (text[..at].Trim(), text[(at + 1)..].Trim());
    }

    static Entry Find(string name) =>
        Array.Find(s_entries, e => e.Name == name) ?? throw new InvalidOptionException($"There is no option \"{name}\"; --help lists them.");

    static DnsEndPoint ReadEndPoint(string text)
    {
        var at = text.LastIndexOf(':');
        if (at < 1 || !ushort.TryParse(text[(at + 1)..], out var port) || port == 0) throw new InvalidOptionException($"\"{text}\" is not an address of the form HOST:PORT.");
        return new DnsEndPoint(text[..at].Trim('[', ']'), port);
    }

    // Passwords depend on these servers, so plain http is only allowed on this machine.
    static Uri ReadSafeUrl(string text) =>
        Uri.TryCreate(text, UriKind.Absolute, out var url) && (url.Scheme == "https" || url.Scheme == "http" && url.IsLoopback)
            ? url
            : throw new InvalidOptionException($"\"{text}\" is not an address that begins with https://.");

    static string ReadScheme(string text) => Uri.CheckSchemeName(text) ? text : throw new InvalidOptionException($"\"{text}\" is not a valid URL scheme, such as talveria.");

    static (int, int) ReadSize(string text) =>
        text.Split('x') is [var w, var h] && int.TryParse(w, out var width) && int.TryParse(h, out var height)
        && width is >= 320 and <= 16384 && height is >= 240 and <= 16384
            ? (width, height)
            : throw new InvalidOptionException($"\"{text}\" is not a valid size, such as 1920x1080.");

    static byte[] ReadKey(string text)
    {
        var digits = File.Exists(text) ? File.ReadAllText(text).Trim() : text;
        try { if (digits.Length == 160) return Convert.FromHexString(digits); }
        catch (FormatException) { }
        throw new InvalidOptionException("The frame key is neither 160 hex digits nor a file that contains them.");
    }

    static bool ReadSwitch(string text) => text switch
    {
        "on" or "yes" or "true" or "1" => true,
        "off" or "no" or "false" or "0" => false,
        _ => throw new InvalidOptionException($"\"{text}\" is neither on nor off."),
    };
}
