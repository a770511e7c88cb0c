using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Effects;

/// <summary>Effects from the tables of Effects.txt, under every name by which the game asks for them.</summary>
public static class EffectBook
{
    static readonly string[] Emitters = ["dot", "flame", "puff", "star", "shard", "plus", "streak"];

    sealed record Effect(string Family, List<string[]> Lines);

    static readonly Dictionary<string, Effect> Effects = Load();

    public static IEnumerable<(string Bundle, string Name, string Family, string Color)> Names =>
        from effect in Effects.Values
        from line in effect.Lines
        where line[0] == "in"
        select (line[1], line[2], effect.Family, line.Length > 3 ? line[3] : "#ffffff");

    /// <summary>The template of an effect.</summary>
    public static JsonObject Make(string family, string name, string color = "#ffffff")
    {
        var lines = Effects[family].Lines;
        var ends = lines.Any(line => line[0] == "ends");
        var up = lines.FirstOrDefault(line => line[0] == "up") is { } lifted ? Number(lifted[1]) : 0;
        var children = new List<JsonObject>();
        foreach (var line in lines)
        {
            try
            {
                if (Emitters.Contains(line[0]))
                    children.Add(Template.Node($"{line[0]}{children.Count}", ends ? [Emitter(line, color), Template.Component("ParticleCallback")] : [Emitter(line, color)]).At(0, up, 0));
                else if (line[0] == "decal")
                    children.Add(Template.Node($"{line[1]}{children.Count}", Decal(line, color)));
                else if (line[0] == "lamp")
                    children.Add(Template.Node("Lamp", Template.Component("Lamp", ("color", Numbers(line[1])), ("strength", Value(line[2])), ("reach", Value(line[3])))).At(0, .9f, 0));
                else if (line[0] == "bolt")
                    children.AddRange(Bolt(line));
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException)
            {
                throw new FormatException($"Effects.txt, {family}: {e.Message} in \"{string.Join(' ', line)}\"", e);
            }
        }
        return Template.Node(name, ends ? [Template.Component("ParticleCallbackManager")] : []).With(children);
    }

    static JsonObject Emitter(string[] line, string color)
    {
        var emitter = Template.Component("Emitter", ("sprite", line[0]), ("count", Value(line[1])), ("birth", Value(line[2])),
            ("life", Numbers(line[3])), ("size", Numbers(line[4])), ("long", Value(line[5])), ("start", Numbers(line[6])), ("speed", Numbers(line[7])),
            ("pull", Value(line[8])), ("colors", Colors(line[9], color)), ("alphas", Numbers(line[10])), ("blend", line[11]), ("glow", Value(line[12])));
        AddOptions(emitter, line.Skip(13));
        return emitter;
    }

    static JsonObject Decal(string[] line, string color)
    {
        var decal = Template.Component("Decal", ("sprite", line[1]), ("width", Value(line[2])), ("color", Tint(line[3], color)), ("blend", line[4]));
        AddOptions(decal, line.Skip(5));
        return decal;
    }

    // A jagged line from the sky to the ground, and a paler, wider one round it.
    static IEnumerable<JsonObject> Bolt(string[] line)
    {
        var height = Number(line[1]);
        yield return Template.Node("Foot");
        yield return Strip("Bolt", .16f, line[2], 1, true);
        yield return Strip("Halo", .58f, line[3], .35f, false);

        JsonObject Strip(string name, float width, string color, float alpha, bool main) => Template.Node(name,
            Template.Component("LighteningScript", ("target", "Foot"), ("autoStart", true), ("main", main), ("points", 9), ("pointsDisplacement", .45f), ("distanceBasedDisplacement", false),
                ("lineScale", Template.Round(width)), ("framesPerSecond", 20), ("gradient", Colors($"{color},{color}", "")), ("alpha", Template.Round(alpha)))).At(.2f, height, .2f);
    }

    static void AddOptions(JsonObject component, IEnumerable<string> options)
    {
        foreach (var option in options)
        {
            var parts = option.Split('=');
            component[parts[0]] = parts.Length == 1 ? true : parts[1].Contains(',') ? Numbers(parts[1]) : Value(parts[1]);
        }
    }

    static JsonNode Value(string number) => Template.Round(Number(number));

    static JsonArray Numbers(string numbers) => Template.List([.. numbers.Split(',').Select(Number)]);

    static JsonArray Colors(string colors, string color) => new([.. colors.Split(',').Select(role => (JsonNode)Tint(role, color))]);

    // "A" is the colour asked for, "A+" lies half-way to white, "A-" half-way to dusk; two more digits are an alpha.
    static string Tint(string role, string color)
    {
        if (role[0] != 'A')
            return role;
        return role[1..] switch
        {
            "+" => Mix(color, 255, 255, 244),
            "-" => Mix(color, 60, 50, 80),
            var alpha => color + alpha,
        };
    }

    static string Mix(string color, int r, int g, int b)
    {
        var value = Convert.ToInt32(color[1..], 16);
        return $"#{((value >> 16) + r) / 2:x2}{((value >> 8 & 255) + g) / 2:x2}{((value & 255) + b) / 2:x2}";
    }

    static Dictionary<string, Effect> Load()
    {
        var effects = new Dictionary<string, Effect>();
        Effect? effect = null;
        foreach (var line in RecipeReader.Text("Effects.txt").Split('\n').Select(line => line.Trim()).Where(line => line.Length > 0 && !line.StartsWith("//")))
        {
            if (line[0] == '#')
                effects.Add(line[1..].Trim(), effect = new Effect(line[1..].Trim(), []));
            else
                effect!.Lines.Add(line.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        }
        return effects;
    }
}
