/*
 * Turns rows of text recipes into templates of skills, effects and buffs, and adds them to an
 * ArtBook, mostly in bundles numbered by id / 10. AddTo adds the buffs, then reads one Look per
 * skill icon, from which Skill makes a template that refers to effects by asset name.
 * EffectCollection makes these names and builds the effects behind them. Skill bundles receive
 * just the names and the shared bundle the effects, so both must come from the same looks and
 * naming rule.
 */
using System.Text.Json.Nodes;
using Talveria.Art.Places;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Effects;

/// <summary>Builds the effects of skills from SkillLooks.txt, and those of buffs from StateLooks.txt.</summary>
static class Skills
{
    // How long the game shows a skill, in seconds.
    const double Duration = 1.4;
    const string SharedBundle = "skill_effect";

    // The skills of AttackManager.IsPredicted. The client shows them before the server answers, and must not show them twice.
    static readonly HashSet<int> s_predicted =
        [19, 20, 21, 22, 23, 47, 55, 217, 218, 219, 221, 222, 236, 260, 261, 263, 265, 274, 276, 282, 285, 289, 344, 461, 495, 631, 642, 661, 2023, 2032];

    /// <summary>
    /// The keys must cover the schools in Icons/Buffs.txt, as AddStates fails on an unknown one.
    /// </summary>
    static readonly Dictionary<string, string> s_buffColorsBySchool = new()
    {
        ["red"] = "#ff7a4a", ["blue"] = "#7fc8ff", ["green"] = "#8fe06a", ["amber"] = "#ffc04a", ["violet"] = "#b890e0", ["steel"] = "#d8e2ea",
    };

    // Effects that the game loads by a fixed asset name. BundleOf derives their bundles from the names.
    static readonly (string Asset, string Effect, string Element)[] s_named =
    [
        ("ArrowFire", "Arrow.Flying", "light"), ("ArrowPenetration", "Arrow.Flying", "ice"),
        ("FireMissileMOB", "Missile", "fire"), ("LifeMissileMOB", "Missile", "life"),
        ("LightMissileMOB", "Missile", "storm"), ("CastleSiegeTower_Attack", "Shot", "storm"),
        ("DarkRaven_Attack", "Peck", "dark"), ("ReaperSpawn", "Rift", "dark"), ("ReaperDespawn", "Fog", "dark"),
        ("ChainEffect_76", "Link", "storm"), ("ChainSingle_76", "Strike", "storm"),
        ("ChainEffect_215", "Link", "storm"), ("ChainSingle_215", "Jolt", "storm"), ("SkillEffect_215", "Link", "storm"),
        ("ChainEffect_426", "Stream", "life"), ("ChainSingle_426", "Halo", "life"), ("SkillEffect_426_1", "Cast", "life"),
        ("SkillEffect_223_2", "Blast", "fire"), ("SkillEffect_285_1", "Hand", "storm"), ("SkillEffect_285_2", "Storm", "storm"),
    ];

    // Special attacks of monsters, by the last digit of their id. Only id 0 itself is not made here: it is "Slam" in Effects.txt.
    static readonly (string Effect, string Element)[] s_specials =
    [
        ("Smash", "earth"), ("Quake", "earth"), ("Wave", "water"), ("FireRing", "fire"), ("Spears", "ice"),
        ("Bog", "poison"), ("Storm", "storm"), ("Nova", "dark"), ("Whirl", "blood"), ("Breath", "fire"),
    ];

    static readonly ElementRow[] s_elements =
    [
        .. Source.Rows("Recipes/SkillElements.txt").Select(row =>
            new ElementRow(new(row[0], row[1], row[2], row[3], row[4]), Sound: row[5], School: row.ElementAtOrDefault(6))),
    ];

    /// <summary>
    /// School is null if the row has no seventh column. Such an element is not picked for skills
    /// without a row of their own.
    /// </summary>
    sealed record ElementRow(EffectStyle Style, string Sound, string? School);

    /// <summary>
    /// Style is the element's style with the skill's own icon. Words are the raw options, which
    /// Skill sorts and interprets.
    /// </summary>
    sealed record Look(int Id, EffectStyle Style, string[] Words);

    /// <summary>Collects the effects to which templates refer. Each is built only once.</summary>
    sealed class EffectCollection
    {
        /// <summary>
        /// Ordinal sorting keeps the order in the bundle independent of the order in which skills
        /// ask for effects.
        /// </summary>
        public readonly SortedDictionary<string, JsonObject> All = new(StringComparer.Ordinal);

        /// <summary>
        /// The callback lets an effect request others in the same style, which enter All too.
        /// Families must not refer to each other in a circle: an effect enters All only after it is
        /// built, so the calls would not end.
        /// </summary>
        public JsonObject Make(string family, string name, EffectStyle style) =>
            EffectBook.MakeForSkill(family, name, style, other => Add(other, style));

        /// <summary>Adds an effect, and returns the name of its asset.</summary>
        public string Add(string family, EffectStyle style)
        {
            // Skills of one element can have different icons, so the icon is part of the name
            // where it is visible. Other families share one effect per element.
            var name = EffectBook.ShowsIcon(family) ? $"{family}_{style.Name}_{style.Icon}" : $"{family}_{style.Name}";
            if (!All.ContainsKey(name))
                All[name] = Make(family, name, style);
            return name;
        }
    }

    public static void AddTo(ArtBook book)
    {
        AddStates(book);
        var looks = Looks();
        foreach (var group in looks.GroupBy(look => look.Id / 10))
        {
            book.Add($"skill_{group.Key}", bundle =>
            {
                // The new collection is thrown away after each skill: only the names that it
                // returns end up in the template.
                foreach (var look in group)
                    bundle.Add(Skill(look, new()));
            });
        }

        (string Asset, string Effect, EffectStyle Style)[] named =
        [
            .. s_named.Select(effect => (effect.Asset, effect.Effect, StyleOf(effect.Element))),
            .. looks.Select(look => ($"SkillEffect_{look.Id}_Hit", "Pop", look.Style)),
            .. Enumerable.Range(1, 2 * s_specials.Length - 1).Select(id =>
                ($"SpecialSkill_{id}", s_specials[id % s_specials.Length].Effect, StyleOf(s_specials[id % s_specials.Length].Element))),
        ];
        foreach (var group in named.GroupBy(effect => BundleOf(effect.Asset)))
        {
            book.Add(group.Key, bundle =>
            {
                var effects = new EffectCollection();
                // Make, unlike Add, uses the fixed asset name and leaves the effect itself out of
                // All. Effects that it refers to do go into All.
                foreach (var (asset, effect, style) in group)
                    bundle.Add(effects.Make(effect, asset, style));
                if (group.Key != SharedBundle)
                    return;
                // The shared bundle also contains all effects to which skills refer. Building the skills again collects them.
                foreach (var look in looks)
                    Skill(look, effects);
                foreach (var effect in effects.All.Values)
                    bundle.Add(effect);
            });
        }
    }

    /// <summary>
    /// SkillEffect_285_1 goes to skill_effect_28, and SpecialSkill_12 to skill_special_1. Names of
    /// other forms, such as DarkRaven_Attack, go to the shared bundle. The part after the prefix
    /// must be a number, or int.Parse throws.
    /// </summary>
    static string BundleOf(string asset) => asset.Split('_') switch
    {
        ["SkillEffect" or "ChainEffect" or "ChainSingle", var id, ..] => $"{SharedBundle}_{int.Parse(id) / 10}",
        ["SpecialSkill", var id] => $"skill_special_{int.Parse(id) / 10}",
        _ => SharedBundle,
    };

    static EffectStyle StyleOf(string element) => RowOf(element).Style;

    static ElementRow RowOf(string element) =>
        Array.Find(s_elements, row => row.Style.Name == element) ?? throw new FormatException($"SkillElements.txt has no {element}");

    static List<Look> Looks()
    {
        // One row can serve several skills, with ids separated by commas. An id that occurs twice
        // makes ToDictionary throw.
        var rows = (from row in Source.Rows("Recipes/SkillLooks.txt") from id in row[0].Split(',') select (int.Parse(id), row)).ToDictionary();
        // The icon list decides which skills exist; a row in SkillLooks.txt whose id has no icon
        // is ignored.
        return [.. Source.Rows("Icons/Skills.txt").Select(icon =>
        {
            var id = int.Parse(icon[0]);
            // Skills without a row are buffs.
            var row = rows.GetValueOrDefault(id) ?? ["", Array.Find(s_elements, element => element.School == icon[2])!.Style.Name, "@Boon sound=Buff"];
            // Words must be separated by exactly one space, since KindOf reads the first character
            // and fails on an empty word.
            var words = row[2].Split(' ');
            // The with expression copies the style, so the icon does not leak into the shared
            // element row.
            return new Look(id, StyleOf(row[1]) with { Icon = Option(words, "sign") ?? icon[1] }, words);
        })];
    }

    /// <summary>
    /// Besides returning the template, this adds the effects that it names to the given collection.
    /// AddTo relies on that when it fills the shared bundle.
    /// </summary>
    static JsonObject Skill(Look look, EffectCollection effects)
    {
        var words = look.Words.SelectMany(word => word.Split('=') switch
        {
            // The script Skill_344 shows its second effect at the point where the skill is aimed.
            ["aim", var effect] => ["Skill_344", $"effect2Asset={effect}"],
            ["shot", var effect] => ["Skill_Projectile", "applyRotation", $"asset={effect}"],
            ["sign" or "sound" or "part", _] => [],
            _ => new[] { word },
        }).ToLookup(KindOf);

        var sound = Option(look.Words, "sound") ?? RowOf(look.Style.Name).Sound;
        // SingleOrDefault throws if there are two scripts, so a row cannot combine "aim" with
        // "shot".
        var script = Template.Component(words["script"].SingleOrDefault("SkillTemplate"),
            ("duration", Duration), ("checkInitial", s_predicted.Contains(look.Id)),
            ("fixDirection", false), ("fixRotation", true), ("lookAtTarget", true), ("startAudioClipAssets", new JsonArray(sound)),
            ("effectAssets", new JsonArray([.. words["effects"].Select(effect => (JsonNode)effects.Add(effect[1..], look.Style))])));
        return Template.Node($"Skill_{look.Id}", script.Set(words["properties"], effect => effects.Add(effect, look.Style)))
            .With(Option(look.Words, "part") is { } part ? [EffectBook.MakePart(part, look.Style)] : []);

        static string KindOf(string word)
        {
            // The test for @ comes first, so an effect's name may start with "Skill". A property's
            // name may not, or it would count as the script.
            if (word[0] == '@') return "effects";
            return word.StartsWith("Skill") ? "script" : "properties";
        }
    }

    static void AddStates(ArtBook book)
    {
        // The row "*" is required: it is looked up as the fallback for each buff, even one that
        // has its own look.
        var looks = Source.Rows("Recipes/StateLooks.txt").ToDictionary(row => row[0]);
        foreach (var group in Source.Rows("Icons/Buffs.txt").GroupBy(row => int.Parse(row[0]) / 10))
        {
            book.Add($"b_1_{group.Key}", bundle =>
            {
                // A buff with two names yields two templates from the same row.
                foreach (var (row, name) in group.SelectMany(row => Names(row[0]), (row, name) => (row, name)))
                {
                    var look = looks.GetValueOrDefault(row[1], looks["*"]);
                    var state = EffectBook.Make(look[1], name, s_buffColorsBySchool[row[2]]);
                    state["components"]!.AsArray().Add(Template.Component("BuffTemplate", ("place", look[2]), ("clipAsset", look[3])));
                    bundle.Add(state);
                }
            });
        }

        // One edition loads this buff under another name.
        static string[] Names(string id) => id == "28" ? ["Buff_28", "Buff_28_China"] : [$"Buff_{id}"];
    }
}
