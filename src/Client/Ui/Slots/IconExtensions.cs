using System.Runtime.CompilerServices;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Loads images from bundles into elements. An element is hidden while it loads, and shows only the last requested image.</summary>
public static class IconExtensions
{
    sealed record Request(string Bundle, string Asset, string Sprite);

    static readonly ConditionalWeakTable<Picture, Request> s_requests = [];

    public static void SetItemIcon(this Picture image, Item? item)
    {
        if (item is null) image.ClearImage();
        else image.SetItemIcon(item.IconId, item.Version);
    }

    public static void SetItemIcon(this Picture image, ushort? iconId, int version = 1)
    {
        if (iconId is not { } id)
        {
            image.ClearImage();
            return;
        }
        var (bundle, atlas, sprite) = ItemIcon(id, version);
        image.LoadIcon(bundle, atlas, sprite);
    }

    /// <summary>Loads the icon of an item for something other than a <see cref="Picture"/>, such as an item on the ground.</summary>
    public static void LoadItemIcon(Item item, Action<Sprite> arrived) => Load(ItemIcon(item.IconId, item.Version), arrived);

    // The upper 7 bits of an icon's id are the number of the atlas, the lower 9 the index in it.
    static Request ItemIcon(ushort id, int version) =>
        new(AssetBundleID.GetItemIconBundle(id >> 9, version), $"Atlas_{id >> 9}", $"Item_{id >> 9}_{id & 511}");

    /// <summary>Shows the emblem of a class. The icons are numbered from 1, the classes from 0.</summary>
    public static void SetCharacterIcon(this Picture image, CharacterClassData? classData)
    {
        if (classData is { } data) image.LoadIcon(AssetBundleID.GetCharacterIconBundle(data.Version), "Atlas", $"Class_{data.Id + 1}");
        else image.ClearImage();
    }

    public static void SetSkillIcon(this Picture image, int skillId) => image.LoadIcon(AssetBundleID.ICON_SKILL, "SkillsAtlas", $"{skillId}");
    public static void SetBuffIcon(this Picture image, int buffId, int version) =>
        image.LoadIcon(AssetBundleID.GetBuffIconBundle(version), "Atlas", $"Buff_{buffId}");
    public static void SetMonsterIcon(this Picture image, string spriteName) => image.LoadIcon(AssetBundleID.ICON_MONSTER, "MonsterAtlas", spriteName);
    public static void SetMonsterIcon(this Picture image, int monsterId, Action? arrived = null) =>
        image.LoadIcon(AssetBundleID.ICON_MONSTER, "MonsterAtlas", $"Monster_{monsterId}", arrived);
    public static void SetStatIcon(this Picture image, int statId) => image.LoadIcon(AssetBundleID.ICON_STATS, "StatsAtlas", $"{statId}");
    public static void SetUpgradeIcon(this Picture image, int upgradeId) =>
        image.LoadIcon(AssetBundleID.ICON_UPGRADE, "UpgradeAtlas", $"Upgrade_{upgradeId}");
    public static void SetShopRibbonIcon(this Picture image, string spriteName) => image.LoadIcon(AssetBundleID.SHOP_RIBBON, "Ribbons", spriteName);
    public static void SetTournamentRewardIcon(this Picture image, string spriteName) =>
        image.LoadIcon(AssetBundleID.TOURNAMENT_REWARDS, "TournamentRewardsAtlas", spriteName);
    public static void SetAchievementIcon(this Picture image, string spriteName) =>
        image.LoadIcon(AssetBundleID.ACHIEVEMENTS, "AchievementsAtlas", spriteName);
    public static void SetDailyIcon(this Picture image, string spriteName) => image.LoadIcon(AssetBundleID.DAILIES, "DailiesAtlas", spriteName);

    /// <summary>Shows a gem socket in its colour. The old icon stays until the new one has loaded, so that the socket does not flicker.</summary>
    public static void SetGemSocketIcon(this Picture image, byte colorId) =>
        image.LoadIcon(AssetBundleID.ICON_GEM_SOCKET, "GemSocketAtlas", $"{colorId}", hide: false);

    public static void LoadSpritePvP(this Picture image, string asset, Action? arrived = null) => image.LoadSprite(AssetBundleID.PVPUI, asset, arrived);
    public static void LoadSpriteEventBanner(this Picture image, string asset, Action? arrived = null) =>
        image.LoadSprite(AssetBundleID.EVENT_BANNER, asset, arrived);

    public static void LoadServerBackground(this Picture image, string tenant, bool disabled)
    {
        var name = tenant.ToLowerInvariant();
        image.LoadSprite($"{AssetBundleID.SERVER}_{name}", $"background_{name}{(disabled ? "_disabled" : "")}");
    }

    public static void LoadInGameShopSectionBackground(this Picture image, string name) =>
        image.LoadSprite(AssetBundleID.GetInGameShopSection(name), $"{name}_background");
    public static void LoadInGameShopSectionButton(this Picture image, string name) =>
        image.LoadSprite(AssetBundleID.GetInGameShopSection(name), $"{name}_button");

    /// <summary>Shows the image of a map from above.</summary>
    /// <param name="arrived">Called with whether the classic map was requested, when the image has loaded or is missing.</param>
    public static void LoadSpriteMiniMap(this Picture image, int mapId, bool isClassic = false, Action<bool>? arrived = null)
    {
        isClassic &= GameDefines.IsClassicMaps;
        image.LoadSprite(AssetBundleID.WORLD, $"MiniMap_{mapId}{(isClassic ? "_c" : "")}", () => arrived?.Invoke(isClassic));
    }

    /// <summary>Shows the classic map if classic maps are enabled and it exists, otherwise the normal one.</summary>
    /// <param name="arrived">Called once, when the final image has loaded or is missing.</param>
    public static void LoadMap(this Picture image, int mapId, Action? arrived = null) => image.LoadSpriteMiniMap(mapId, isClassic: true, wasClassic =>
    {
        if (image.Sprite is null && wasClassic) image.LoadSpriteMiniMap(mapId, arrived: _ => arrived?.Invoke());
        else arrived?.Invoke();
    });

    /// <summary>Shows an image that is not part of an atlas, or nothing if it is missing.</summary>
    public static void LoadSprite(this Picture image, string bundle, string asset, Action? arrived = null)
    {
        if (image.Register(new(bundle, asset, ""), arrived) is not { } request) return;
        image.Alpha = 0;
        AssetLoader.Load<Sprite>(bundle, asset, sprite => image.Show(request, sprite, arrived));
    }

    static void LoadIcon(this Picture image, string bundle, string atlas, string sprite, Action? arrived = null, bool hide = true)
    {
        if (image.Register(new(bundle, atlas, sprite), arrived) is not { } request) return;
        if (hide) image.Alpha = 0;
        Load(request, found => image.Show(request, found, arrived));
    }

    static void Load(Request request, Action<Sprite> arrived) => AssetLoader.Load<SpriteAtlas>(request.Bundle, request.Asset, sprites =>
    {
        var sprite = sprites?.Find(request.Sprite);
        if (sprites is not null && sprite is null) AssetLoader.ReportMissing($"There is no \"{request.Sprite}\" in {request.Asset} of bundle {request.Bundle}.");
        arrived(sprite ?? SpriteAtlas.Missing);
    });

    /// <summary>Registers the requested image. Returns null if it is already shown or loading, and there is no callback.</summary>
    static Request? Register(this Picture image, Request request, Action? arrived)
    {
        if (arrived is null && s_requests.TryGetValue(image, out var last) && last == request) return null;
        s_requests.AddOrUpdate(image, request);
        return request;
    }

    static void Show(this Picture image, Request request, Sprite? sprite, Action? arrived)
    {
        // A newer request replaces this one, even if it is for the same image.
        if (image.IsDestroyed || !s_requests.TryGetValue(image, out var last) || !ReferenceEquals(last, request)) return;
        image.Sprite = sprite;
        image.Alpha = 1;
        // A missing image is requested again the next time, because it may exist by then.
        if (sprite is null || sprite == SpriteAtlas.Missing) s_requests.Remove(image);
        arrived?.Invoke();
    }

    /// <summary>Hides the element, and ignores an image that is still loading.</summary>
    public static void ClearImage(this Picture image)
    {
        s_requests.Remove(image);
        image.Alpha = 0;
    }
}
