using System.Text.Json.Nodes;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>The colours, particle sprite and icon of an effect. Skills have one style for each element.</summary>
/// <param name="ParticleSprite">The sprite that recipes name E.</param>
/// <param name="Icon">The icon that recipes name S.</param>
sealed record EffectStyle(string Name, string Color, string Light, string Dark, string ParticleSprite = "dot", string Icon = "")
{
    /// <summary>Derives the lighter and the darker colour from one colour.</summary>
    public static EffectStyle Of(string color) => new("", color, Mix(color, 255, 255, 244), Mix(color, 60, 50, 80));

    /// <summary>Replaces W, A, A+ or A- in a recipe by its colour. Two digits behind an A are the alpha.</summary>
    public string Tint(string role) => role switch
    {
        "W" => "#ffffff",
        ['A', '+', .. var alpha] => Light + alpha,
        ['A', '-', .. var alpha] => Dark + alpha,
        ['A', .. var alpha] => Color + alpha,
        _ => role,
    };

    static string Mix(string color, int r, int g, int b)
    {
        var value = Convert.ToInt32(color[1..], 16);
        return $"#{((value >> 16) + r) / 2:x2}{((value >> 8 & 255) + g) / 2:x2}{((value & 255) + b) / 2:x2}";
    }
}

/// <summary>Builds the effects of Effects.txt and SkillEffects.txt. A family is the recipe of one or more effects.</summary>
public static class EffectBook
{
    static readonly Dictionary<string, List<string[]>> s_effects = Source.Sections("Recipes/Effects.txt");
    static readonly Dictionary<string, List<string[]>> s_ofSkills = Source.Sections("Recipes/SkillEffects.txt");

    public static IEnumerable<(string Bundle, string Name, string Family, string Color)> Names =>
        from effect in s_effects
        from line in effect.Value
        where line[0] == "in"
        select (line[1], line[2], effect.Key, line.Length > 3 ? line[3] : "#ffffff");

    /// <summary>Builds an effect of Effects.txt.</summary>
    public static JsonObject Make(string family, string name, string color = "#ffffff") =>
        new EffectMaker(s_effects, EffectStyle.Of(color), s_effects[family].Exists(line => line[0] == "ends"), null).Make(family, name);

    /// <summary>Builds an effect of SkillEffects.txt.</summary>
    /// <param name="addEffect">Called for each other effect that this one names; returns the name of its asset.</param>
    internal static JsonObject MakeForSkill(string family, string name, EffectStyle style, Func<string, string> addEffect)
    {
        var effect = new EffectMaker(s_ofSkills, style, !AllLines(family).Any(line => line.Contains("loop")), addEffect).Make(family, name);
        var components = effect["components"]!.AsArray();
        // An effect that follows a bone stays upright when the bone turns.
        components.Add(Template.Component("Follow", ("rotate", false)));
        // KeepAboveTerrain is the first component, because a SkillMotion reads its start position in its first update.
        if (!s_ofSkills[family].Exists(line => line[0] == "air"))
            components.Insert(0, Template.Component("KeepAboveTerrain"));
        return effect;
    }

    /// <summary>Builds an effect as a child of another template. It ends together with that template.</summary>
    internal static JsonObject MakePart(string family, EffectStyle style) =>
        new EffectMaker(s_ofSkills, style, false, null).Make(family, family, family + "/");

    internal static bool ShowsIcon(string family) => AllLines(family).Any(line => line[0] == "S");

    static IEnumerable<string[]> AllLines(string family) => s_ofSkills[family].SelectMany(line => line[0] == "use" ? AllLines(line[1]) : [line]);

    /// <summary>Sets properties from words such as loop, speed=3, start=0,1 and asset=@Burst.</summary>
    internal static JsonObject Set(this JsonObject component, IEnumerable<string> options, Func<string, string>? addEffect = null)
    {
        foreach (var parts in options.Select(option => option.Split('=')))
            component[parts[0]] = parts.Length == 1 ? true : Value(parts[1]);
        return component;

        JsonNode Value(string text)
        {
            if (text[0] == '@') return addEffect!(text[1..]);
            if (text.Contains(';')) return new JsonArray([.. text.Split(';').Select(Value)]);
            return Template.Value(text.Split(','));
        }
    }
}
