using System.Text.Json.Nodes;
using Talveria.Art.Places;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Effects;

/// <summary>Gives every skill the effect that SkillLooks.txt describes, and every lasting state one that fits its icon.</summary>
static class Skills
{
    // Seconds for which the game shows a skill.
    const double Shown = 1.4;
    const string Shared = "skill_effect";

    // The skills of AttackManager.IsForetold. The game shows them before the server has answered, and must not show them twice.
    static readonly HashSet<int> s_foretold =
        [19, 20, 21, 22, 23, 47, 55, 217, 218, 219, 221, 222, 236, 260, 261, 263, 265, 274, 276, 282, 285, 289, 344, 461, 495, 631, 642, 661, 2023, 2032];

    static readonly Dictionary<string, string> s_schools = new()
    {
        ["red"] = "#ff7a4a", ["blue"] = "#7fc8ff", ["green"] = "#8fe06a", ["amber"] = "#ffc04a", ["violet"] = "#b890e0", ["steel"] = "#d8e2ea",
    };

    // What the game asks for by a name of its own: asset, effect, element. Their bundles follow from the names.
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

    // The great blows of monsters, by the last digit of their numbers. Number 0 is the slam of Effects.txt, which warns first.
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

    sealed record ElementRow(Stuff Stuff, string Sound, string? School);

    sealed record Look(int Id, Stuff Stuff, string[] Words);

    /// <summary>The effects that templates name, each made once.</summary>
    sealed class Needs
    {
        public readonly SortedDictionary<string, JsonObject> Effects = new(StringComparer.Ordinal);

        public JsonObject Make(string family, string name, Stuff stuff) => EffectBook.MakeForSkill(family, name, stuff, other => Name(other, stuff));

        public string Name(string family, Stuff stuff)
        {
            var name = EffectBook.ShowsSign(family) ? $"{family}_{stuff.Name}_{stuff.Sign}" : $"{family}_{stuff.Name}";
            if (!Effects.ContainsKey(name))
                Effects[name] = Make(family, name, stuff);
            return name;
        }
    }

    public static void AddTo(ArtBook book)
    {
        AddStates(book);
        var looks = Looks();
        foreach (var shelf in looks.GroupBy(look => look.Id / 10))
        {
            book.Add($"skill_{shelf.Key}", bundle =>
            {
                foreach (var look in shelf)
                    bundle.Add(Skill(look, new()));
            });
        }

        (string Asset, string Effect, Stuff Stuff)[] named =
        [
            .. s_named.Select(effect => (effect.Asset, effect.Effect, Element(effect.Element))),
            .. looks.Select(look => ($"SkillEffect_{look.Id}_Hit", "Pop", look.Stuff)),
            .. Enumerable.Range(1, 2 * s_specials.Length - 1).Select(id =>
                ($"SpecialSkill_{id}", s_specials[id % s_specials.Length].Effect, Element(s_specials[id % s_specials.Length].Element))),
        ];
        foreach (var shelf in named.GroupBy(effect => BundleOf(effect.Asset)))
        {
            book.Add(shelf.Key, bundle =>
            {
                var needs = new Needs();
                foreach (var (asset, effect, stuff) in shelf)
                    bundle.Add(needs.Make(effect, asset, stuff));
                if (shelf.Key != Shared)
                    return;
                // The shared bundle also holds every effect that a skill names. Making the skills once more tells which.
                foreach (var look in looks)
                    Skill(look, needs);
                foreach (var effect in needs.Effects.Values)
                    bundle.Add(effect);
            });
        }
    }

    static string BundleOf(string asset) => asset.Split('_') switch
    {
        ["SkillEffect" or "ChainEffect" or "ChainSingle", var id, ..] => $"{Shared}_{int.Parse(id) / 10}",
        ["SpecialSkill", var id] => $"skill_special_{int.Parse(id) / 10}",
        _ => Shared,
    };

    static Stuff Element(string name) => RowOf(name).Stuff;

    static ElementRow RowOf(string element) =>
        Array.Find(s_elements, row => row.Stuff.Name == element) ?? throw new FormatException($"SkillElements.txt has no {element}");

    static List<Look> Looks()
    {
        var rows = (from row in Source.Rows("Recipes/SkillLooks.txt") from id in row[0].Split(',') select (int.Parse(id), row)).ToDictionary();
        return [.. Source.Rows("Icons/Skills.txt").Select(icon =>
        {
            var id = int.Parse(icon[0]);
            // A skill without a row strengthens somebody.
            var row = rows.GetValueOrDefault(id) ?? ["", Array.Find(s_elements, element => element.School == icon[2])!.Stuff.Name, "@Boon sound=Buff"];
            var words = row[2].Split(' ');
            return new Look(id, Element(row[1]) with { Sign = Option(words, "sign") ?? icon[1] }, words);
        })];
    }

    static JsonObject Skill(Look look, Needs needs)
    {
        var words = look.Words.SelectMany(word => word.Split('=') switch
        {
            // The script Skill_344 shows its second effect where the skill is aimed.
            ["aim", var effect] => ["Skill_344", $"effect2Asset={effect}"],
            ["shot", var effect] => ["Skill_Projectile", "applyRotation", $"asset={effect}"],
            ["sign" or "sound" or "part", _] => [],
            _ => new[] { word },
        }).ToLookup(KindOf);

        var sound = Option(look.Words, "sound") ?? RowOf(look.Stuff.Name).Sound;
        var script = Template.Component(words["script"].SingleOrDefault("SkillTemplate"),
            ("duration", Shown), ("checkInitial", s_foretold.Contains(look.Id)),
            ("fixDirection", false), ("fixRotation", true), ("lookAtTarget", true), ("startAudioClipAssets", new JsonArray(sound)),
            ("effectAssets", new JsonArray([.. words["effects"].Select(effect => (JsonNode)needs.Name(effect[1..], look.Stuff))])));
        return Template.Node($"Skill_{look.Id}", script.Set(words["properties"], effect => needs.Name(effect, look.Stuff)))
            .With(Option(look.Words, "part") is { } part ? [EffectBook.MakePart(part, look.Stuff)] : []);

        static string KindOf(string word)
        {
            if (word[0] == '@') return "effects";
            return word.StartsWith("Skill") ? "script" : "properties";
        }
    }

    static void AddStates(ArtBook book)
    {
        var looks = Source.Rows("Recipes/StateLooks.txt").ToDictionary(row => row[0]);
        foreach (var shelf in Source.Rows("Icons/Buffs.txt").GroupBy(row => int.Parse(row[0]) / 10))
        {
            book.Add($"b_1_{shelf.Key}", bundle =>
            {
                foreach (var (row, name) in shelf.SelectMany(row => Names(row[0]), (row, name) => (row, name)))
                {
                    var look = looks.GetValueOrDefault(row[1], looks["*"]);
                    var state = EffectBook.Make(look[1], name, s_schools[row[2]]);
                    state["components"]!.AsArray().Add(Template.Component("BuffTemplate", ("place", look[2]), ("clipAsset", look[3])));
                    bundle.Add(state);
                }
            });
        }

        // One edition asks for this state by another name.
        static string[] Names(string id) => id == "28" ? ["Buff_28", "Buff_28_China"] : [$"Buff_{id}"];
    }
}
