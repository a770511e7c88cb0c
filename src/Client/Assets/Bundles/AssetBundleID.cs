using System.Globalization;
using System.Text.RegularExpressions;

namespace Talveria.Client.Assets;

/// <summary>The ids of bundles, and the rules for finding an asset's bundle.</summary>
public static partial class AssetBundleID
{
    public const string BUILT_IN = "built_in";
    public const string PLAYER = "player";
    public const string SOUND = "sound";
    public const string EFFECT = "effect";
    public const string BUFF_EFFECT = "buff_effect";
    public const string VISUAL_EFFECT = "visual_effect";
    public const string EFFECT_MONSTER = "effect_monster";
    public const string EFFECT_ITEM = "effect_item";
    public const string ICON_SKILL = "icon_skill";
    public const string ICON_MONSTER = "icon_monster";
    public const string ICON_UPGRADE = "icon_upgrade";
    public const string ICON_GEM_SOCKET = "icon_gem_socket";
    public const string ICON_STATS = "icon_stats";
    public const string DB = "database";
    public const string WORLD = "world";
    public const string PROJECTORS = "projectors";
    public const string LOOT = "loot";
    public const string GATES = "gates";
    public const string SKILL = "skill";
    public const string SKILL_EFFECT = "skill_effect";
    public const string SKILL_SPECIAL = "skill_special";
    public const string CHARACTER_PORTRAIT = "character_portrait";
    public const string EVENT_BANNER = "event_banner";
    public const string ACHIEVEMENTS = "achievements";
    public const string DAILIES = "dailies";
    public const string PVPUI = "pvp_ui";
    public const string TOURNAMENT_REWARDS = "tournament_rewards";
    public const string SHOP_RIBBON = "shop_ribbon";
    public const string NPC_DIALOG = "npc_dialog";
    public const string SOUND_UI = "sound_ui";

    /// <summary>The prefix of a cinematic's bundle, followed by its name in lower case.</summary>
    public const string CINEMATIC = "cinematic_";
    public const string SERVER = "server";
    public const string INGAMESHOP_SECTION = "ingameshop_section";
    public const string UI_EFFECT = "ui_effect";

    /// <summary>The bundle with the texts of the current language.</summary>
    public static string DB_LANG => TextsOf(LanguageManager.CurrentSystemLanguage);
    public static string TextsOf(string language) => language == SystemLanguage.English ? DB : $"{DB}_{language.ToLowerInvariant()}";

    /// <summary>The number of the current map in bundle ids. Set by the map code.</summary>
    public static int DisplayWorld { get; set; }
    public static string CURRENT_WORLD => $"{WORLD}{DisplayWorld}";
    public static string CURRENT_CLASSIC_WORLD => $"{WORLD}{DisplayWorld}_c";

    /// <summary>Whether a bundle stays loaded until the game ends: true for tables and texts.</summary>
    public static bool KeepInMemory(string bundleId) => bundleId.StartsWith(DB, StringComparison.Ordinal);

    /// <summary>Whether a bundle is a single map. WORLD holds assets shared by all maps.</summary>
    public static bool IsMap(string bundleId) => bundleId != WORLD && bundleId.Contains(WORLD, StringComparison.Ordinal);

    // Where an id is divided by 10, ten consecutive ids share a bundle.
    public static string GetMonsterBundle(int id, int version) => $"m_{version}_{id / 10}";
    public static string GetItemIconBundle(int atlas, int version) => $"icon_item_v{version}_{atlas}";
    public static string GetCharacterIconBundle(int version) => $"icon_character_v{version}";
    public static string GetBuffIconBundle(int version) => $"icon_buff_v{version}";
    public static string GetBuffBundle(int id, int version) => $"b_{version}_{id / 10}";
    public static string GetSkillBundle(int id) => $"{SKILL}_{id / 10}";
    public static string GetSkillSpecialBundle(int id) => $"{SKILL_SPECIAL}_{id / 10}";
    public static string GetSkillEffectBundle(int id) => $"{SKILL_EFFECT}_{id / 10}";
    public static string GetUIEffectBundle(int id) => $"{UI_EFFECT}_{id / 10}";

    /// <summary>Finds an effect's bundle by the skill id in its name, if there is one.</summary>
    public static string GetSkillEffectBundle(string? asset) =>
        SkillNumber().Match(asset ?? "") is { Success: true } found && int.TryParse(found.Groups[1].Value, CultureInfo.InvariantCulture, out var id)
            ? GetSkillEffectBundle(id) : SKILL_EFFECT;

    public static string GetItemModelBundle(int version, string model) => $"i_{version}_{GetItemModelBundle(model)}{model.Length}";

    /// <summary>The model's part of that id: the first three letters of its name, and the number in it divided by 10.</summary>
    public static string GetItemModelBundle(string file)
    {
        if (file == "") return "";
        var part = file[..Math.Min(3, file.Length)];
        if (int.TryParse(Digits().Match(file).Value, CultureInfo.InvariantCulture, out var number)) part += $"_{number / 10}";
        return part.ToLowerInvariant() + "_";
    }

    public static string GetSoundBundle(string? file) => ByFirstLetters(SOUND, file);
    public static string GetUISoundBundle(string? file) => ByFirstLetters(SOUND_UI, file);
    public static string GetNpcDialogBundle(string? file) => ByFirstLetters(NPC_DIALOG, file);
    public static string GetInGameShopSection(string? name) => string.IsNullOrEmpty(name) ? "" : $"{INGAMESHOP_SECTION}_{name.ToLowerInvariant()}";

    static string ByFirstLetters(string kind, string? file) =>
        string.IsNullOrEmpty(file) ? "" : $"{kind}_{file[..Math.Min(2, file.Length)].ToLowerInvariant()}";

    [GeneratedRegex("^(?:SkillEffect|ChainSingle|ChainEffect)_([^_]*)")]
    private static partial Regex SkillNumber();

    [GeneratedRegex("[0-9]+")]
    private static partial Regex Digits();
}
