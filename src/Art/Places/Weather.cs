using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>The light, ground and water of a map. Its plan names the entries of Weather.txt, for example "day/town".</summary>
sealed class Weather(string light, string ground)
{
    static readonly Dictionary<string, Recipe> s_recipes = RecipeReader.Load("Weather.txt");

    /// <summary>Whether the third ground material is paving. Only these two pattern textures contain it.</summary>
    public bool HasPaving => s_recipes[ground + " Ground"].Settings["patterns"] is ["GroundTown" or "GroundSalt"];
    public bool IsSnow => ground == "snow";

    /// <summary>Whether lamps light the ground; in daylight ("glow" below 1) they do not.</summary>
    public bool HasLamplight => s_recipes[light + " Light"].Number("glow", 1) == 1;

    /// <summary>The light colour of the minimap: a blue dusk for snow.</summary>
    public Vector3 MinimapLight => IsSnow ? new(.36f, .36f, .62f) : Vector3.One;

    /// <summary>The colour of the water on a minimap.</summary>
    public Vector3 Water => Vector3.Lerp(WaterColor("shallow"), WaterColor("deep"), .7f);

    /// <summary>The slope from which the ground is bare rock.</summary>
    public float MinRockSlope => IsSnow ? .20f : .13f;

    /// <summary>How clearly paths stand out.</summary>
    public float PathStrength => IsSnow ? .63f : 1;

    /// <summary>Colour factors for the pale and the deep patches of the first ground material.</summary>
    public (Vector3 Pale, Vector3 Deep) PatchTints =>
        IsSnow ? (new(1.14f, 1.12f, 1.04f), new(.70f, .88f, 1.02f)) : (new(1.38f, 1.14f, 1.08f), new(.72f, .84f, .98f));

    /// <summary>The background is the colour of the fog.</summary>
    public string Background => s_recipes[light + " Light"].Settings["fogColor"][0];

    public Vector3[] Materials { get; } = [.. s_recipes[ground + " Ground"].Settings["colors"].Select(Palette.Linear)];

    public IEnumerable<JsonObject> Components(string asset)
    {
        var floor = Component("Ground", ground);
        floor["asset"] = asset;
        return [Component("Light", light), floor, Component("Water", ground)];
    }

    Vector3 WaterColor(string word) => Palette.Linear(s_recipes[ground + " Water"].Settings[word][0]);

    static JsonObject Component(string type, string name)
    {
        var component = Template.Component(type);
        foreach (var (word, values) in s_recipes[$"{name} {type}"].Settings)
            component[word] = Template.Value(values);
        return component;
    }
}
