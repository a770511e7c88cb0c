using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>Light and ground of a map, named in its plan as "day/town": the entries of Weather.txt with these names.</summary>
sealed class Weather(string light, string ground)
{
    static readonly Dictionary<string, Recipe> s_recipes = RecipeReader.Load("Weather.txt");

    /// <summary>Whether its third material is paving: these two pictures have the pattern for it.</summary>
    public bool HasPaving => s_recipes[ground + " Ground"].Words["patterns"] is ["GroundTown" or "GroundSalt"];
    public bool IsSnow => ground == "snow";

    /// <summary>Whether lamps light the ground. By day they only glow a little.</summary>
    public bool HasLamplight => s_recipes[light + " Light"].Number("glow", 1) == 1;

    /// <summary>The colour of the light on a minimap. The snow lies in the blue of dusk.</summary>
    public Vector3 Hour => IsSnow ? new(.36f, .36f, .62f) : Vector3.One;

    /// <summary>The colour of the water on a minimap.</summary>
    public Vector3 Water => Vector3.Lerp(WaterColor("shallow"), WaterColor("deep"), .7f);

    /// <summary>The slope at which the ground turns to rock.</summary>
    public float RockFrom => IsSnow ? .20f : .13f;

    /// <summary>How clearly paths stand out.</summary>
    public float Trodden => IsSnow ? .63f : 1;

    /// <summary>What the first material is multiplied by in its pale and in its deep patches.</summary>
    public (Vector3 Pale, Vector3 Deep) Moods =>
        IsSnow ? (new(1.14f, 1.12f, 1.04f), new(.70f, .88f, 1.02f)) : (new(1.38f, 1.14f, 1.08f), new(.72f, .84f, .98f));

    /// <summary>Behind everything stands the fog.</summary>
    public string Background => s_recipes[light + " Light"].Words["fogColor"][0];

    public Vector3[] Materials { get; } = [.. s_recipes[ground + " Ground"].Words["colors"].Select(Palette.Linear)];

    public IEnumerable<JsonObject> Components(string asset)
    {
        var floor = Component("Ground", ground);
        floor["asset"] = asset;
        return [Component("Light", light), floor, Component("Water", ground)];
    }

    Vector3 WaterColor(string word) => Palette.Linear(s_recipes[ground + " Water"].Words[word][0]);

    static JsonObject Component(string type, string name)
    {
        var component = Template.Component(type);
        foreach (var (word, values) in s_recipes[$"{name} {type}"].Words)
            component[word] = Template.Value(values);
        return component;
    }
}
