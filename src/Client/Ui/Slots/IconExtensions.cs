using System.Runtime.CompilerServices;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Pictures that come out of bundles. An element is hidden until its picture is there, and shows only what it was last asked for.</summary>
public static class IconExtensions
{
    sealed record Request(string Bundle, string Asset, string Sprite);

    static readonly ConditionalWeakTable<Picture, Request> s_wanted = [];

    public static void SetItemIcon(this Picture image, Item? item)
    {
        if (item is null) image.Forget();
        else image.SetItemIcon(item.IconId, item.Version);
    }

    public static void SetItemIcon(this Picture image, ushort? iconId, int version = 1)
    {
        if (iconId is not { } id)
        {
            image.Forget();
            return;
        }
        var (bundle, atlas, sprite) = ItemIcon(id, version);
        image.LoadIcon(bundle, atlas, sprite);
    }

    /// <summary>Brings the icon of an item to whatever shows it outside a window.</summary>
    public static void LoadItemIcon(Item item, Action<Sprite> arrived) => Load(ItemIcon(item.IconId, item.Version), arrived);

    // The upper seven bits of an icon's id name the atlas, the lower nine the place in it.
    static Request ItemIcon(ushort id, int version) =>
        new(AssetBundleID.GetItemIconBundle(id >> 9, version), $"Atlas_{id >> 9}", $"Item_{id >> 9}_{id & 511}");

    /// <summary>Shows the emblem of a class. The pictures are numbered from 1, the classes from 0.</summary>
    public static void SetCharacterIcon(this Picture image, CharacterClassData? classData)
    {
        if (classData is { } data) image.LoadIcon(AssetBundleID.GetCharacterIconBundle(data.Version), "Atlas", $"Class_{data.Id + 1}");
        else image.Forget();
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

    /// <summary>Shows the socket of a colour. The old picture stays until the new one is there, so that the socket does not blink.</summary>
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

    /// <summary>Shows a map from above.</summary>
    /// <param name="arrived">Called with whether the classic map was asked for, once the picture is there or cannot be had.</param>
    public static void LoadSpriteMiniMap(this Picture image, int mapId, bool isClassic = false, Action<bool>? arrived = null)
    {
        isClassic &= GameDefines.IsClassicMaps;
        image.LoadSprite(AssetBundleID.WORLD, $"MiniMap_{mapId}{(isClassic ? "_c" : "")}", () => arrived?.Invoke(isClassic));
    }

    /// <summary>Shows the classic map if the game is played with those and there is one, else the plain map.</summary>
    /// <param name="arrived">Called once, for the map that is shown in the end.</param>
    public static void LoadMap(this Picture image, int mapId, Action? arrived = null) => image.LoadSpriteMiniMap(mapId, isClassic: true, wasClassic =>
    {
        if (image.Sprite is null && wasClassic) image.LoadSpriteMiniMap(mapId, arrived: _ => arrived?.Invoke());
        else arrived?.Invoke();
    });

    /// <summary>Shows a picture that has a file of its own, or nothing when it cannot be had.</summary>
    public static void LoadSprite(this Picture image, string bundle, string asset, Action? arrived = null)
    {
        if (image.Want(new(bundle, asset, ""), arrived) is not { } request) return;
        image.Alpha = 0;
        AssetLoader.Load<Sprite>(bundle, asset, sprite => image.Show(request, sprite, arrived));
    }

    static void LoadIcon(this Picture image, string bundle, string atlas, string sprite, Action? arrived = null, bool hide = true)
    {
        if (image.Want(new(bundle, atlas, sprite), arrived) is not { } request) return;
        if (hide) image.Alpha = 0;
        Load(request, found => image.Show(request, found, arrived));
    }

    static void Load(Request request, Action<Sprite> arrived) => AssetLoader.Load<SpriteAtlas>(request.Bundle, request.Asset, sprites =>
    {
        var sprite = sprites?.Find(request.Sprite);
        if (sprites is not null && sprite is null) AssetLoader.Miss($"There is no \"{request.Sprite}\" in {request.Asset} of bundle {request.Bundle}.");
        arrived(sprite ?? SpriteAtlas.Missing);
    });

    /// <summary>Remembers what the element is to show. Gives null if it shows or awaits that already, and nobody wants to hear of the arrival.</summary>
    static Request? Want(this Picture image, Request request, Action? arrived)
    {
        if (arrived is null && s_wanted.TryGetValue(image, out var last) && last == request) return null;
        s_wanted.AddOrUpdate(image, request);
        return request;
    }

    static void Show(this Picture image, Request request, Sprite? sprite, Action? arrived)
    {
        if (image.IsDestroyed || !s_wanted.TryGetValue(image, out var last) || !ReferenceEquals(last, request)) return;
        image.Sprite = sprite;
        image.Alpha = 1;
        // A missing picture is asked for again the next time, because it may have come by then.
        if (sprite is null || sprite == SpriteAtlas.Missing) s_wanted.Remove(image);
        arrived?.Invoke();
    }

    /// <summary>Shows nothing, and ignores a picture that is still on its way.</summary>
    public static void Forget(this Picture image)
    {
        s_wanted.Remove(image);
        image.Alpha = 0;
    }
}
