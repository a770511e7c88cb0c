namespace Talveria.Client.Ui;

/// <summary>Downloads images and caches them. Simultaneous requests for a URL share one download.</summary>
public static class WebPictures
{
    const int MAX_IMAGES = 64;

    /// <summary>The largest image that is accepted: one that fills a very large screen.</summary>
    const int MAX_PIXELS = 4096 * 2304;

    /// <summary>The limit for all cached images together.</summary>
    const int MAX_CACHED_PIXELS = 4 * MAX_PIXELS;

    static readonly OrderedDictionary<string, Sprite> s_sprites = [];
    static readonly Dictionary<string, Action<Sprite?>> s_waiting = [];

    static WebPictures() => Game.OnRestart(static () =>
    {
        s_sprites.Clear();
        s_waiting.Clear();
    });

    /// <summary>Passes on an image, immediately if it is cached, or null if it cannot be loaded. The next request then tries again.</summary>
    public static void Load(string url, Action<Sprite?> arrived)
    {
        if (s_sprites.TryGetValue(url, out var known)) arrived(known);
        else if (!s_waiting.TryAdd(url, arrived)) s_waiting[url] += arrived;
        else Http.Get(url, Decode);
    }

    /// <summary>Removes an image that will not be requested again, so that it does not displace others.</summary>
    public static void Forget(string url) => s_sprites.Remove(url);

    static void Decode(HttpGet get)
    {
        if (get.Error is not null) Finish(get.Url, null);
        else Game.When(Background.Run(() => Read(get.Bytes)), sprite => Finish(get.Url, sprite));
    }

    static Sprite? Read(byte[] file)
    {
        try { return new(PictureFile.Decode(file, MAX_PIXELS)); }
        catch (InvalidDataException e)
        {
            Log.Write($"An image from the web cannot be decoded. {e.Message}");
            return null;
        }
    }

    static void Finish(string url, Sprite? sprite)
    {
        if (sprite is not null) s_sprites[url] = sprite;
        else AssetLoader.ReportMissing("An image from the web cannot be loaded.");
        while (s_sprites.Count > MAX_IMAGES || s_sprites.Values.Sum(static kept => kept.Width * kept.Height) > MAX_CACHED_PIXELS) s_sprites.RemoveAt(0);
        if (s_waiting.Remove(url, out var waiting)) waiting(sprite);
    }
}

/// <summary>Shows the image of a URL, and a spinner while it loads.</summary>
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

    /// <summary>Setting the same URL again retries a failed download.</summary>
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
