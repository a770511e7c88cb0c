using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace Talveria.Engine;

/// <summary>Makes models, pictures and templates out of the files of bundles: each once, on any thread, and kept as long as its bundle.</summary>
public static class Assets
{
    /// <summary>How long a chain of assets that name one another may be.</summary>
    const int MostDepth = 8;

    [ThreadStatic] static int t_depth;

    static readonly ConditionalWeakTable<Bundle, ConcurrentDictionary<(Type, string), Lazy<object?>>> s_made = [];
    static readonly ConcurrentDictionary<Type, Func<Bundle, string, object?>> s_readers = [];
    static readonly Lazy<Bundle?> s_builtIn = new(OpenBuiltIn);

    static Assets()
    {
        Register((bundle, name) => bundle.Find(name, AssetKind.Model) is { } file
            ? ModelAsset.Read(name, file.Read(), bundle.Find(name, AssetKind.States)?.ReadText())
            : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Picture) is { } file ? Texture.Read(file.Read()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Picture) is { } file && bundle.Find(name, AssetKind.Atlas) is { } table
            ? Atlas.Read(file.Read(), table.ReadText())
            : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Sound) is { } file ? AudioClip.Read(name, file.Read()) : null);
        Register((bundle, name) =>
            bundle.Find(name, AssetKind.Film) is { } file ? new VideoClip(file.Read(), (AudioClip?)Make(typeof(AudioClip), bundle, name)) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Ground) is { } file ? GroundMap.Read(file.Read()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Data)?.Read());
        Register((bundle, name) => bundle.Find(name, AssetKind.Template) is { } file ? Template.Read(bundle, name, file.Read()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Table) is { } file ? PropTable.Read(bundle, file.ReadText()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Table) is { } file ? LampTable.Read(file.ReadText()) : null);
    }

    /// <summary>Finds the other bundles that content names, such as "sounds" in "sounds/Bell".</summary>
    public static Func<string, Bundle?> FindBundle { get; set; } = static _ => null;

    /// <summary>The bundle that ships with the program.</summary>
    public static Bundle? BuiltIn => s_builtIn.Value;

    /// <summary>Says how one type of asset is made; the answer null means that the bundle has none of this name.</summary>
    public static void Register<T>(Func<Bundle, string, T?> read) where T : class => s_readers[typeof(T)] = read;

    internal static bool IsAsset(Type type) => s_readers.ContainsKey(type);

    /// <summary>
    /// An asset by the name that content of a bundle gives it: one of its own, or "bundle/name", or else a built-in one.
    /// A damaged file throws <see cref="InvalidDataException"/>.
    /// </summary>
    public static T? Get<T>(Bundle home, string name) where T : class => (T?)Get(typeof(T), home, name);

    internal static object? Get(Type type, Bundle home, string name)
    {
        var slash = name.IndexOf('/');
        if (slash < 0)
        {
            if (Make(type, home, name) is { } own) return own;
            return BuiltIn is { } builtIn && builtIn != home ? Make(type, builtIn, name) : null;
        }
        var bundle = FindFrom(home, name[..slash]);
        return bundle is null ? null : Make(type, bundle, name[(slash + 1)..]);
    }

    static Bundle? FindFrom(Bundle home, string id)
    {
        if (id == home.Name) return home;
        return id == "built_in" ? BuiltIn : FindBundle(id);
    }

    static object? Make(Type type, Bundle bundle, string name)
    {
        try
        {
            if (++t_depth > MostDepth) throw new InvalidDataException($"\"{name}\" lies too deep among assets that name one another.");
            // Two threads may make the same thing, and the first one counts: a lock would hold assets that name each other for ever.
            var made = s_made.GetOrCreateValue(bundle);
            return made.GetOrAdd((type, name), _ => new(() => s_readers[type](bundle, name), LazyThreadSafetyMode.PublicationOnly)).Value;
        }
        finally { t_depth--; }
    }

    static Bundle? OpenBuiltIn()
    {
        try
        {
            return new Bundle("built_in", File.ReadAllBytes(Path.Combine(ArtFolder.Path ?? "", "built_in.zip")));
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            Log.Write($"The art that ships with the game is missing: {e.Message}");
            return null;
        }
    }
}
