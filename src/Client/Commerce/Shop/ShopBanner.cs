/*
 * Shows the shop's banners in turn while the window is open. A packet replaces both the banners
 * and the steps of the rotation, and its first value decides whether the panel is visible. The
 * packet and each change of the window's state lead to RunBanner, which stops the running rotation
 * before it may start another. Rotate then sets _current and has LoadBannerImage show the cached
 * sprite or download it.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A banner image of the shop, cached after its download.</summary>
public sealed record InGameShopBannerData(int Id, string Url)
{
    public Sprite? Sprite { get; set; }
}

/// <summary>A step of the rotation: a banner's id and its duration in seconds.</summary>
public sealed record InGameShopBannerTimeData(int Id, float Time);

/// <summary>Rotates the shop's banners while the shop is open. A default poster shows until the first is downloaded.</summary>
public sealed class ShopBanner(UIWindow window) : Panel
{
    const float MIN_SECONDS = 1;

    readonly Dictionary<int, InGameShopBannerData> _bannerUrl = [];
    readonly HashSet<string> _loading = [];
    List<InGameShopBannerTimeData> _bannerTime = [];
    InGameShopBannerData? _current;
    Routine? _rotation;
    Picture _bannerImage = null!;

    protected override Element Layout() => new Poster(new("Shop", Mood.Frost, Skyline.Masts))
    {
        Height = 153,
        Padding = 0,
        Clicked = () => { if (_bannerTime.Count > 0) Channels.BannerClick.Invoke(); },
        Children = [_bannerImage = new Picture { Place = Place.Fill(), KeepsAspectRatio = false, Corner = Theme.Corner }],
    };

    protected override void OnCreate()
    {
        Visible = false;
        On(PacketCode.IN_GAME_SHOP_BANNER, HandleReceiveBanner);
        Listen(window.OnStateChangeEvent, RunBanner);
    }

    void HandleReceiveBanner(InPacket packet)
    {
        _bannerUrl.Clear();
        _bannerTime = [];
        Visible = packet.GetBool();
        if (Visible)
        {
            var banners = packet.List(packet.GetUInt8(), static packet => new InGameShopBannerData(packet.GetUInt8(), packet.GetString()));
            foreach (var banner in banners) _bannerUrl[banner.Id] = banner;
            // Steps without a banner are dropped, because Rotate looks up each id without a check:
            // with banners 1 and 2, the steps 1, 9, 2 become 1, 2.
            _bannerTime = packet.List(packet.GetUInt8(), static packet => new InGameShopBannerTimeData(packet.GetUInt8(), packet.GetFloat()))
                .FindAll(step => _bannerUrl.ContainsKey(step.Id));
        }
        RunBanner(window.IsOpen);
    }

    void RunBanner(bool isOpen)
    {
        _rotation?.Stop();
        // Without a current banner, a download that ends while the shop is closed is cached but
        // not shown.
        _current = null;
        if (!isOpen) return;
        _bannerImage.Sprite = null;
        // With an empty list, Rotate would loop forever without reaching its yield.
        if (_bannerTime.Count > 0) _rotation = Run(Rotate());
    }

    IEnumerator<Wait> Rotate()
    {
        while (true)
            foreach (var step in _bannerTime)
            {
                _current = _bannerUrl[step.Id];
                LoadBannerImage(_current);
                yield return Wait.Seconds(Math.Max(step.Time, MIN_SECONDS));
            }
    }

    void LoadBannerImage(InGameShopBannerData banner)
    {
        if (banner.Sprite is not null) _bannerImage.Sprite = banner.Sprite;
        else if (_loading.Add(banner.Url)) WebPictures.Load(banner.Url, sprite =>
        {
            // The URL is released even if the sprite is null, so that the banner's next turn can
            // try again.
            _loading.Remove(banner.Url);
            banner.Sprite = sprite;
            // The rotation may have moved on to another banner during the download.
            if (sprite is not null && !IsDestroyed && _current?.Url == banner.Url) _bannerImage.Sprite = sprite;
        });
    }
}
