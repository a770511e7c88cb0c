using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using Talveria.Art.Effects;

namespace Talveria.Art.Places;

/// <summary>A light that never moves; its colour is linear.</summary>
public sealed record Lamp(Vector3 At, Vector3 Color, float Strength, float Reach);

/// <summary>A finished map: its plan, the land made from it, and everything that stands there.</summary>
public sealed class Place
{
    readonly Weather _weather;

    public Place(string file)
    {
        Plan = Plan.Load(file);
        var words = Plan.Weather.Split('/');
        _weather = new Weather(words[0], words[1]);
        Land = new Land(Plan);
        Spots = [.. Plan.Spots, .. Growing.Grow(Plan, Land)];
        Cells = Places.Cells.Make(Plan, Land, Spots);
        Lamps = _weather.HasLamplight ? [.. Spots.SelectMany(Shine)] : [];
        Surface = new Surface(Plan, Land, _weather, Spots, Lamps);
    }

    public Plan Plan { get; }
    public IReadOnlyList<Spot> Spots { get; }

    /// <summary>Three bytes that nobody reads, then a byte for each cell, row by row along z.</summary>
    public byte[] Cells { get; }

    public IReadOnlyList<Lamp> Lamps { get; }
    internal Land Land { get; }
    internal Surface Surface { get; }
    internal Weather Weather => _weather;

    /// <summary>The ground under a thing; what carries people lies on the land at its two ends.</summary>
    public float HeightOf(Spot spot)
    {
        var thing = Thing.All[spot.Thing];
        var half = thing.Carries ? thing.FloorSize.Y / 2 : 0;
        return (Land.HeightAt(Thing.Onto(spot, 0, half)) + Land.HeightAt(Thing.Onto(spot, 0, -half))) / 2 + spot.Lift;
    }

    public void Write(Bundle bundle)
    {
        bundle.Add("Scene.json", Template.Text(Scene()));
        bundle.Add("Ground.ground", Surface.Write());
        bundle.Add("Cells.bytes", Cells);
        bundle.Add("Props.txt", Props());
        foreach (var effect in Effects().Select(effect => effect.Thing).Distinct())
            Objects.Add(bundle, EffectBook.Make(effect, effect));
        bundle.Add("Lamps.txt", Table(Lamps.Select(lamp => (object[])[lamp.At.X, lamp.At.Y, lamp.At.Z, lamp.Color.X, lamp.Color.Y, lamp.Color.Z, lamp.Strength, lamp.Reach])));
        bundle.Add("Marks.txt", Table(Plan.Marks.Select(mark => (object[])[mark.Name, mark.At.X, mark.At.Y, mark.Yaw, mark.Radius])));
    }

    JsonObject Scene() => Template.Node("Scene",
    [
        .. _weather.Components,
        Template.Component("Props", ("table", "Props"), ("lamps", "Lamps")),
        Template.Component("MapEditor", ("attributesAsset", "Cells"), ("backgroundColor", _weather.Background)),
    ]).With(Spots.Where(spot => Thing.All[spot.Thing].Carries).Select(Floor));

    JsonObject Floor(Spot spot)
    {
        var thing = Thing.All[spot.Thing];
        var floor = Template.Component("Floor", ("size", Template.List(thing.FloorSize.X * spot.Scale, thing.FloorSize.Y * spot.Scale)));
        return Template.Node(spot.Thing + "Floor", floor).At(spot.At.X, HeightOf(spot) + thing.FloorHeight * spot.Scale, spot.At.Y, spot.Yaw);
    }

    string Props()
    {
        var things = Spots.Select(spot => Row(Thing.All[spot.Thing].IsGrass ? 2 : 0, spot, HeightOf(spot)));
        var effects = Effects().Select(effect => Row(1, effect, effect.Lift));
        return Table(things.Concat(effects).Concat(Plan.Decals.Select(spot => Row(3, spot, Land.HeightAt(spot.At)))));

        static object[] Row(int kind, Spot spot, float height) =>
            [kind, spot.Thing, spot.At.X, height, spot.At.Y, spot.Yaw, spot.Scale, spot.A, spot.B];
    }

    // Smoke over chimneys and flames over hearths; their lift is their height on the map.
    IEnumerable<Spot> Effects()
    {
        foreach (var spot in Spots)
        {
            var thing = Thing.All[spot.Thing];
            if (thing.Smoke is [var x, var y, var z])
                yield return new Spot("Smoke", Thing.Onto(spot, x, z), 0) { Lift = HeightOf(spot) + y * spot.Scale };
            if (thing.Recipe.Words.ContainsKey("fire"))
                yield return new Spot("Campfire", spot.At, 0) { Lift = HeightOf(spot) };
        }
    }

    IEnumerable<Lamp> Shine(Spot spot)
    {
        var lamp = Thing.All[spot.Thing].Lamp;
        if (lamp.Length == 0)
            yield break;
        var at = Thing.Onto(spot, 0, lamp[6]);
        yield return new Lamp(new Vector3(at.X, HeightOf(spot) + lamp[5] * spot.Scale, at.Y), new Vector3(lamp[0], lamp[1], lamp[2]), lamp[3], lamp[4]);
    }

    static string Table(IEnumerable<object[]> rows)
    {
        var text = new StringBuilder();
        foreach (var row in rows)
        {
            for (var i = 0; i < row.Length; i++)
                text.Append(i == 0 ? "" : "\t").Append(row[i] is float number ? Template.Round(number).ToString(CultureInfo.InvariantCulture) : row[i]);
            text.Append('\n');
        }
        return text.ToString();
    }
}
