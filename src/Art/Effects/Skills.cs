using System.Text.Json.Nodes;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Gives every skill and every lasting state an effect that fits its icon: the drawing tells the kind, the school its colour.</summary>
static class Skills
{
    const float Shown = 2.5f;

    // Their effects begin before the server has answered, and must not be shown twice.
    static readonly HashSet<int> Foretold =
        [19, 20, 21, 22, 23, 47, 55, 217, 218, 219, 221, 222, 236, 260, 261, 263, 265, 274, 276, 282, 285, 289, 344, 461, 495, 631, 642, 661, 2023, 2032];

    static readonly Dictionary<string, string> Schools = new()
    {
        ["red"] = "#ff7a4a", ["blue"] = "#7fc8ff", ["green"] = "#8fe06a", ["amber"] = "#ffc04a", ["violet"] = "#b890e0", ["steel"] = "#d8e2ea",
    };

    public static void AddTo(ArtBook book)
    {
        AddStates(book);
        var looks = Source.Rows("Recipes/SkillLooks.txt").ToDictionary(row => row[0], row => (Effect: row[1], Sound: row[2]));
        var skills = Source.Rows("Icons/Skills.txt").Select(row => (Id: int.Parse(row[0]), Look: looks.GetValueOrDefault(row[1], looks["*"]), School: row[2])).ToList();

        foreach (var shelf in skills.GroupBy(skill => skill.Id / 10))
        {
            book.Add($"skill_{shelf.Key}", bundle =>
            {
                foreach (var (id, look, school) in shelf)
                    Objects.Add(bundle, Template.Node($"Skill_{id}", Template.Component("SkillTemplate", ("duration", Shown), ("fixDirection", false),
                        ("checkInitial", Foretold.Contains(id)), ("effectAssets", new JsonArray($"{look.Effect}_{school}")), ("startAudioClipAssets", new JsonArray(look.Sound)))));
            });
        }

        book.Add("skill_effect", bundle =>
        {
            foreach (var (effect, school) in skills.Select(skill => (skill.Look.Effect, skill.School)).Distinct())
                Objects.Add(bundle, EffectBook.Make(effect, $"{effect}_{school}", Schools[school]));
            foreach (var (name, color) in new[] { ("ArrowFire", "#ff9a3c"), ("ArrowPenetration", "#7fc8ff"), ("FireMissileMOB", "#ff7a4a"), ("LifeMissileMOB", "#8fe06a"), ("LightMissileMOB", "#b8ccff") })
                Objects.Add(bundle, EffectBook.Make("Flight", name, color));
        });
    }

    static void AddStates(ArtBook book)
    {
        var looks = Source.Rows("Recipes/StateLooks.txt").ToDictionary(row => row[0]);
        foreach (var shelf in Source.Rows("Icons/Buffs.txt").GroupBy(row => int.Parse(row[0]) / 10))
        {
            book.Add($"b_1_{shelf.Key}", bundle =>
            {
                foreach (var row in shelf)
                {
                    var look = looks.GetValueOrDefault(row[1], looks["*"]);
                    var state = EffectBook.Make(look[1], $"Buff_{row[0]}", Schools[row[2]]);
                    state["components"]!.AsArray().Add(Template.Component("BuffTemplate", ("place", look[2]), ("clipAsset", look[3])));
                    Objects.Add(bundle, state);
                }
            });
        }
    }
}
