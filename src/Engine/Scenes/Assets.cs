using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace Talveria.Engine;

/// <summary>Loads assets, such as models, textures and templates, from bundles. Each is cached as long as its bundle. Any thread may load.</summary>
public static class Assets
{
    /// <summary>How deeply assets may be nested that reference one another.</summary>
    const int MaxDepth = 8;

    [ThreadStatic] static int t_depth;

    static readonly ConditionalWeakTable<Bundle, ConcurrentDictionary<(Type, string), Lazy<object?>>> s_cache = [];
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
            bundle.Find(name, AssetKind.Film) is { } file ? new VideoClip(file.Read(), (AudioClip?)Load(typeof(AudioClip), bundle, name)) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Ground) is { } file ? GroundMap.Read(file.Read()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Data)?.Read());
        Register((bundle, name) => bundle.Find(name, AssetKind.Template) is { } file ? Template.Read(bundle, name, file.Read()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Table) is { } file ? PropTable.Read(bundle, file.ReadText()) : null);
        Register((bundle, name) => bundle.Find(name, AssetKind.Table) is { } file ? LampTable.Read(file.ReadText()) : null);
    }

    /// <summary>Finds a bundle by its id, such as "sounds" for the asset "sounds/Bell".</summary>
    public static Func<string, Bundle?> FindBundle { get; set; } = static _ => null;

    /// <summary>The bundle that ships with the program.</summary>
    public static Bundle? BuiltIn => s_builtIn.Value;

    /// <summary>Registers the loader for a type of asset. It returns null if the bundle has no asset of this name.</summary>
    public static void Register<T>(Func<Bundle, string, T?> read) where T : class => s_readers[typeof(T)] = read;

    internal static bool IsAsset(Type type) => s_readers.ContainsKey(type);

    /// <summary>
    /// Returns an asset by the name that the content of a bundle uses. "bundle/name" is an asset of another bundle. A plain name is one
    /// of the same bundle, or else a built-in one. A damaged file throws <see cref="InvalidDataException"/>.
    /// </summary>
    public static T? Get<T>(Bundle home, string name) where T : class => (T?)Get(typeof(T), home, name);

    internal static object? Get(Type type, Bundle home, string name)
    {
        var slash = name.IndexOf('/');
        if (slash < 0)
        {
            if (Load(type, home, name) is { } own) return own;
            return BuiltIn is { } builtIn && builtIn != home ? Load(type, builtIn, name) : null;
        }
        var bundle = FindFrom(home, name[..slash]);
        return bundle is null ? null : Load(type, bundle, name[(slash + 1)..]);
    }

    static Bundle? FindFrom(Bundle home, string id)
    {
        if (id == home.Name) return home;
        return id == "built_in" ? BuiltIn : FindBundle(id);
    }

    static object? Load(Type type, Bundle bundle, string name)
    {
        try
        {
            if (++t_depth > MaxDepth) throw new InvalidDataException($"\"{name}\" is nested too deeply in assets that reference one another.");
            // Two threads may load the same asset; the first result is kept. A lock could deadlock when assets reference each other.
            var assets = s_cache.GetOrCreateValue(bundle);
            return assets.GetOrAdd((type, name), _ => new(() => s_readers[type](bundle, name), LazyThreadSafetyMode.PublicationOnly)).Value;
        }
        finally { t_depth--; }
    }

    static Bundle? OpenBuiltIn()
    {
        try
        {
            var folder = ArtFolder.Path ?? throw new DirectoryNotFoundException("There is no folder \"art\".");
            return new Bundle("built_in", File.ReadAllBytes(Path.Combine(folder, "built_in.zip")));
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            Log.Write($"The art that ships with the game is missing: {e.Message}");
            return null;
        }
    }
}
