/*
 * Turns the lines of a recipe into a tree of template nodes with components. Make starts with
 * Children, which passes each line of a family to Nodes and comes back for the families that a
 * line uses. On the way, components for the root and the end times of particles and decals collect
 * in fields, from every depth. Make reads them afterwards to decide how the effect reports its
 * end. They are never reset, so each effect needs its own instance.
 */
using System.Text.Json.Nodes;
using Talveria.Art.Places;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Effects;

/// <summary>Builds the template of an effect from the lines of its recipe.</summary>
/// <param name="ends">Whether the effect returns to its pool when it is over.</param>
sealed class EffectMaker(Dictionary<string, List<string[]>> book, EffectStyle style, bool ends, Func<string, string>? addEffect)
{
    /// <summary>
    /// Takes the "part" lines of nested families too, since these components belong on the root of
    /// the effect, not on the node of the family.
    /// </summary>
    readonly List<JsonObject> _rootComponents = [];

    /// <summary>When the last particle dies, if each has the shortest lifetime.</summary>
    float _particlesEnd;

    /// <summary>When the last decal has faded.</summary>
    float _decalsEnd;

    /// <param name="path">The path to the effect in a larger template, such as "Link/".</param>
    public JsonObject Make(string family, string name, string path = "")
    {
        // Must run first, because it fills the fields that the rest of this method reads.
        var children = Children(family, 0, path);
        // Decals don't report their end. An invisible particle with the lifetime of the last decal does it for them.
        if (ends && _decalsEnd > _particlesEnd)
            children.Add(Template.Node("Wait", Template.Component("Emitter", ("count", 1), ("shows", false),
                ("life", Template.List(_decalsEnd, _decalsEnd))), Template.Component("ParticleCallback")));
        // The counterpart of the ParticleCallback that each emitter gets under the same condition.
        if (ends)
            _rootComponents.Add(Template.Component("ParticleCallbackManager"));
        return Template.Node(name, _rootComponents).With(children);
    }

    List<JsonObject> Children(string family, float delay, string path)
    {
        // Its count numbers the nodes: two "dot" lines at the start become dot0 and dot1. A "part"
        // line adds no node and leaves the count as it is.
        var children = new List<JsonObject>();
        // Lifts only the emitters of this family. A family that it uses looks for its own "up"
        // line.
        var up = book[family].Find(line => line[0] == "up") is { } lifted ? Number(lifted[1]) : 0;
        foreach (var line in book[family])
        {
            try
            {
                if (line[0] == "part")
                    _rootComponents.Add(Template.Component(line[1]).Set(line[2..], addEffect));
                else
                    children.AddRange(Nodes(line, $"{line[0]}{children.Count}", up, delay, path));
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException or ArgumentOutOfRangeException or KeyNotFoundException)
            {
                // An error in a nested family is wrapped again at each level, so the message shows
                // the chain of lines that led to it.
                throw new FormatException($"The effect {family}: {e.Message} in \"{string.Join(' ', line)}\"", e);
            }
        }
        return children;
    }

    IEnumerable<JsonObject> Nodes(string[] line, string name, float up, float delay, string path)
    {
        // Delays add up: a line with delay=.2 in a family used with delay=.5 starts at .7. Lamps,
        // trails, bolts and links ignore it.
        delay += Numbers(line, "delay")?[0] ?? 0;
        var at = Numbers(line, "at") ?? [0, 0, 0];
        // The first four words are settings that are read elsewhere and make no node. Any word
        // without a case counts as the sprite of an emitter, so a misspelt keyword ends up there.
        return line[0] switch
        {
            "in" or "ends" or "up" or "air" => [],
            "use" => [Placed(Template.Node(name).With(Children(line[1], delay, $"{path}{name}/")))],
            "decal" => [Placed(Template.Node(name, Decal(line, delay)))],
            "lamp" => [Template.Node("Lamp", Template.Component("Lamp")
                .Set([$"color={line[1]}", $"strength={line[2]}", $"reach={line[3]}"])).At(0, .9f, 0)],
            "trail" => [Template.Node("Trail", Template.Component("Trail").Set([$"width={line[1]}", $"time={line[2]}", $"color={style.Tint(line[3])}"]))],
            "bolt" => Bolt(line, path),
            "link" => Link(line, path),
            _ => [Template.Node(name, Emitter(line, delay)).At(at[0], at[1] + up, at[2])],
        };

        JsonObject Placed(JsonObject node) => node.At(at[0], at[1], at[2], Numbers(line, "yaw")?[0] ?? 0, Numbers(line, "scale")?[0] ?? 1);
    }

    IEnumerable<JsonObject> Emitter(string[] line, float delay)
    {
        // The columns after the sprite. Options follow them.
        string[] columns = ["count", "birth", "life", "size", "long", "start", "speed", "pull", "colors", "alphas", "blend", "glow"];
        var sprite = line[0] switch
        {
            "E" => style.ParticleSprite,
            "S" => $"sign_{style.Icon}",
            _ => line[0],
        };
        // All twelve columns are required; a shorter line throws, and Children reports it. Options
        // are set after the columns and so replace a column of the same name.
        var emitter = Template.Component("Emitter", ("sprite", sprite))
            .Set(columns.Select((column, i) => $"{column}={line[i + 1]}")).Set(Properties(line[(columns.Length + 1)..]));
        // Column 9 holds roles such as A+ or W, which Set has just stored as they are. They are
        // replaced here by the colours of the style.
        var roles = line[9].Split(',');
        emitter["colors"] = Colors(roles);
        if (delay > 0)
            emitter["delay"] = Template.Round(delay);

        var count = Number(line[1]);
        var birth = Number(line[2]);
        var shortestLife = Number(line[3].Split(',')[0]);
        // Births are spread evenly and the first comes at once: 5 particles over 1 second are born
        // at 0 to .8. With a delay of .3 and a life of .5, the end is 1.6.
        var lastBirth = delay + birth * (1 - 1 / count);
        _particlesEnd = Math.Max(_particlesEnd, lastBirth + shortestLife);

        List<JsonObject> components = [emitter];
        // Matches only a single number; without the option there is no homing.
        if (Numbers(line, "homing") is [var speed])
            components.Add(Template.Component("ParticleHoming", ("speed", Template.Round(speed)), ("homingAndStop", true), ("destroyOnTarget", true)));
        if (ends)
            components.Add(Template.Component("ParticleCallback"));
        return components;
    }

    JsonObject Decal(string[] line, float delay)
    {
        var decal = Template.Component("Decal", ("sprite", line[1]), ("color", style.Tint(line[3])), ("blend", line[4]))
            .Set([$"width={line[2]}", .. Properties(line[5..])]);
        if (delay > 0)
            decal["delay"] = Template.Round(delay);
        // The life is given in phases, which are added: delay .2 and life=.1,.5,.4 end at 1.2.
        // Without a life, only the delay counts.
        _decalsEnd = Math.Max(_decalsEnd, delay + (Numbers(line, "life")?.Sum() ?? 0));
        return decal;
    }

    // A lightning bolt from the sky to the ground, with a wider and paler halo.
    IEnumerable<JsonObject> Bolt(string[] line, string path)
    {
        // Foot is an empty node that both strips aim at. They find it by its path from the root,
        // so the path must include every family around it.
        return [Template.Node("Foot"), FromSky("Bolt", .16f, line[2], 1), FromSky("Halo", .58f, line[3], .35f)];

        JsonObject FromSky(string name, float width, string color, float alpha) =>
            Template.Node(name, Strip(width, 9, .45f, color, alpha).Set([$"target={path}Foot", "autoStart"])).At(.2f, Number(line[1]), .2f);
    }

    // A lightning bolt to a target that the game sets at run time, with sparks at its tip.
    IEnumerable<JsonObject> Link(string[] line, string path)
    {
        var width = Number(line[1]);
        var points = (int)Number(line[2]);
        var jump = Number(line[3]);
        // Fork is three times as wide and shows the zap sprite, whose sheet has four bolts side by
        // side, hence columns=4. The sparks come from the family Spark, which the same book must
        // contain.
        return
        [
            Template.Node("Bolt", Strip(width, points, jump, "A+", 1).Set(["main", $"tip={path}Tip", $"halo={style.Color}"]))
                .With(Template.Node("Fork", Strip(width * 3, points, jump, "A", 1).Set(["sprite=zap", "columns=4", "randomize"]))),
            Template.Node("Tip").With(Children("Spark", .04f, $"{path}Tip/")),
        ];
    }

    JsonObject Strip(float width, int points, float jump, string color, float alpha) =>
        Template.Component("LighteningScript", ("points", points), ("pointsDisplacement", Template.Round(jump)), ("distanceBasedDisplacement", false),
            ("lineScale", Template.Round(width)), ("framesPerSecond", 20), ("gradient", Colors(color, color)), ("alpha", Template.Round(alpha)));

    /// <summary>
    /// Tint returns anything that isn't a role unchanged, so recipes can also give a colour
    /// directly.
    /// </summary>
    JsonArray Colors(params string[] roles) => new([.. roles.Select(role => (JsonNode)style.Tint(role))]);

    /// <summary>
    /// Null if the line lacks the option, which lets callers choose their default with ??.
    /// </summary>
    static float[]? Numbers(string[] line, string name) => Option(line, name)?.Split(',').Select(Number).ToArray();

    /// <summary>
    /// Leaves out the options that this class handles itself: the position goes to the node, the
    /// delay is summed, and homing becomes a component of its own.
    /// </summary>
    static IEnumerable<string> Properties(string[] options) => options.Where(option => option.Split('=')[0] is not ("at" or "delay" or "homing"));
}
