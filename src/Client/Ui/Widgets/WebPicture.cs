namespace Talveria.Client.Ui;

/// <summary>Pictures from web addresses. Each is fetched once, however many want it.</summary>
public static class WebPictures
{
    const int MOST = 64;

    /// <summary>A picture may fill the largest screen.</summary>
    const int MOST_PIXELS = 4096 * 2304;

    /// <summary>All pictures that are kept may together fill four such screens.</summary>
    const int MOST_PIXELS_KEPT = 4 * MOST_PIXELS;

    static readonly OrderedDictionary<string, Sprite> s_sprites = [];
    static readonly Dictionary<string, Action<Sprite?>> s_waiting = [];

    static WebPictures() => Game.OnRestart(static () =>
    {
        s_sprites.Clear();
        s_waiting.Clear();
    });

    /// <summary>Brings a picture, at once if it is here, or none when it can't be had now; the next request tries again.</summary>
    public static void Load(string url, Action<Sprite?> arrived)
    {
        if (s_sprites.TryGetValue(url, out var known)) arrived(known);
        else if (!s_waiting.TryAdd(url, arrived)) s_waiting[url] += arrived;
        else Http.Get(url, Decode);
    }

    /// <summary>Drops the picture of an address that is never asked for again: it would only push others out.</summary>
    public static void Forget(string url) => s_sprites.Remove(url);

    static void Decode(HttpGet get)
    {
        if (get.Error is not null) Take(get.Url, null);
        else Game.When(Background.Run(() => Read(get.Bytes)), sprite => Take(get.Url, sprite));
    }

    static Sprite? Read(byte[] file)
    {
        try { return new(PictureFile.Decode(file, MOST_PIXELS)); }
        catch (InvalidDataException e)
        {
            Log.Write($"A picture from the web is left out. {e.Message}");
            return null;
        }
    }

    static void Take(string url, Sprite? sprite)
    {
        if (sprite is not null) s_sprites[url] = sprite;
        else AssetLoader.Miss("A picture from the web cannot be had.");
        while (s_sprites.Count > MOST || s_sprites.Values.Sum(static kept => kept.Width * kept.Height) > MOST_PIXELS_KEPT) s_sprites.RemoveAt(0);
        if (s_waiting.Remove(url, out var waiting)) waiting(sprite);
    }
}

/// <summary>Shows the picture of an address, and a spinner until it is there or has failed.</summary>
public sealed class WebPicture : Stack
{
    readonly Picture _picture;
    readonly Spinner _spinner;
    string _url = "";

    public WebPicture()
    {
        _picture = Add(new Picture { Place = Place.Fill() });
        _spinner = Add(new Spinner { Place = Place.On(Corner.Centre), Visible = false });
    }

    public bool IsLoaded => _picture.Sprite is not null;

    /// <summary>Setting the same address again tries again.</summary>
    public string Url
    {
        get => _url;
        set
        {
            _url = value;
            _picture.Sprite = null;
            _spinner.Visible = value != "";
            if (value != "") WebPictures.Load(value, sprite => Show(value, sprite));
        }
    }

    void Show(string url, Sprite? sprite)
    {
        if (IsDestroyed || url != _url) return;
        _picture.Sprite = sprite;
        _spinner.Visible = false;
    }
}
