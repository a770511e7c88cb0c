using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>Builds the JSON of object templates and scenes.</summary>
public static class Template
{
    static readonly JsonSerializerOptions s_plain = new()
    {
        WriteIndented = true, IndentSize = 1, NewLine = "\n", Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    public static JsonObject Node(string name, params IEnumerable<JsonObject> components) =>
        new() { ["name"] = name, ["components"] = new JsonArray([.. components]) };

    public static JsonObject Component(string type, params (string Name, JsonNode? Value)[] properties)
    {
        var component = new JsonObject { ["type"] = type };
        foreach (var (name, value) in properties)
            component[name] = value;
        return component;
    }

    public static JsonObject Model(string asset, params (string Name, JsonNode? Value)[] properties) =>
        Component("Model", [("asset", asset), .. properties]);

    /// <summary>A model that isn't a prop, because it moves or can disappear. It turns half transparent where it would hide the player.</summary>
    public static JsonObject Scenery(string asset, params (string Name, JsonNode? Value)[] properties) =>
        Model(asset, [("yields", true), .. properties]);

    /// <summary>A box with the node at the centre of its bottom.</summary>
    public static JsonObject Collider(float width, float height, float depth) =>
        Component("Collider", ("center", List(0, height / 2, 0)), ("size", List(width, height, depth)));

    /// <summary>Adds a template to a bundle, under the name of its root.</summary>
    public static void Add(this Bundle bundle, JsonObject template) => bundle.Add(template["name"] + ".json", Text(template));

    public static JsonObject At(this JsonObject node, float x, float y, float z, float yaw = 0, float scale = 1)
    {
        if (x != 0 || y != 0 || z != 0)
            node["position"] = List(x, y, z);
        if (yaw != 0)
            node["rotation"] = List(0, yaw, 0);
        if (scale != 1)
            node["scale"] = List(scale, scale, scale);
        return node;
    }

    public static JsonObject With(this JsonObject node, params IEnumerable<JsonObject> children)
    {
        var list = new JsonArray([.. children]);
        if (list.Count > 0)
            node["children"] = list;
        return node;
    }

    public static JsonArray List(params float[] numbers) => new([.. numbers.Select(number => JsonValue.Create(Round(number)))]);

    /// <summary>The words of a recipe as a property: a number, truth value, text or colour, or a list of them.</summary>
    public static JsonNode Value(string[] words) => words.Length == 1 ? Value(words[0]) : new JsonArray([.. words.Select(Value)]);

    static JsonNode Value(string word) => word switch
    {
        "true" => true,
        "false" => false,
        _ when char.IsLetter(word[0]) || word[0] == '#' => word,
        _ => Round(RecipeReader.Number(word)),
    };

    public static double Round(float number) => Math.Round(number, 3);

    public static string Text(JsonObject tree) => tree.ToJsonString(s_plain) + "\n";
}
