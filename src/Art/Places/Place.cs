using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>A light that never moves; its colour is linear.</summary>
public sealed record Lamp(Vector3 At, Vector3 Color, float Strength, float Reach);

/// <summary>A finished map: its plan, the land made from it, and everything that stands there.</summary>
public sealed class Place
{
    // The first column of Props.txt.
    const int ModelProp = 0, TemplateProp = 1, GrassProp = 2, DecalProp = 3;

    public Place(string file)
    {
        Plan = Plan.Load(file);
        var words = Plan.Weather.Split('/');
        Weather = new Weather(words[0], words[1]);
        Land = new Land(Plan);
        Spots = [.. Plan.Spots, .. Growing.Grow(Plan, Land)];
        Cells = Places.Cells.Make(Plan, Land, Spots);
        Lamps = Weather.HasLamplight ? [.. Spots.SelectMany(Shine)] : [];
        Surface = new Surface(Plan, Land, Weather, Spots, Lamps);
    }

    public Plan Plan { get; }
    public IReadOnlyList<Spot> Spots { get; }

    /// <summary>Three bytes that nobody reads, then a byte for each cell, row by row along z.</summary>
    public byte[] Cells { get; }

    public IReadOnlyList<Lamp> Lamps { get; }
    internal Land Land { get; }
    internal Surface Surface { get; }
    internal Weather Weather { get; }

    /// <summary>The height at which a thing stands. A bridge lies midway between the land at its two ends.</summary>
    public float HeightOf(Spot spot)
    {
        if (spot.Height is { } height)
            return height;
        var thing = Thing.All[spot.Thing];
        var half = thing.Carries ? thing.FloorSize.Y / 2 : 0;
        return (Land.HeightAt(Thing.Onto(spot, 0, half)) + Land.HeightAt(Thing.Onto(spot, 0, -half))) / 2 + spot.Lift;
    }

    /// <summary>Writes the place as a map, the only scene of its bundle.</summary>
    public void WriteMap(Bundle bundle)
    {
        Write(bundle, "Scene", "");
        bundle.Add("Cells.bytes", Cells);
        bundle.Add("Marks.txt", Table(Plan.Marks.Select(mark => (object[])[mark.Name, mark.At.X, mark.At.Y, mark.Yaw, mark.Radius])));
    }

    /// <summary>Writes the place as one scene among others; its files begin with its name.</summary>
    public void Write(Bundle bundle, string scene, string prefix)
    {
        bundle.Add(Scene(scene, prefix));
        bundle.Add(prefix + "Ground.ground", Surface.Write());
        bundle.Add(prefix + "Props.txt", Props());
        bundle.Add(prefix + "Lamps.txt", Table(Lamps.Select(lamp =>
            (object[])[lamp.At.X, lamp.At.Y, lamp.At.Z, lamp.Color.X, lamp.Color.Y, lamp.Color.Z, lamp.Strength, lamp.Reach])));
    }

    // A place with an eye is a backdrop: nobody walks there, and its screen chooses the music.
    JsonObject Scene(string name, string prefix) => Template.Node(name,
    [
        .. Weather.Components(prefix + "Ground"),
        Template.Component("Props", ("table", prefix + "Props"), ("lamps", prefix + "Lamps")),
        .. Plan.Eye is null ? [Sound(), Template.Component("MapRoofManager")] : Array.Empty<JsonObject>(),
        .. Plan.Drift is { } drift ? [Template.Component("MapEnvironmentManager", ("prefabs", new JsonArray(drift)))] : Array.Empty<JsonObject>(),
        .. Plan.Eye is null
            ? [Template.Component("MapEditor", ("attributesAsset", "Cells"), ("backgroundColor", Weather.Background))]
            : Array.Empty<JsonObject>(),
    ]).With(
    [
        .. Spots.Where(spot => Thing.All[spot.Thing].Carries).Select(Floor),
        .. Spots.Select(spot => Buildings.Make(spot, HeightOf(spot))).OfType<JsonObject>(),
        .. Plan.Groups.Select(group => Buildings.Make(group, Land.HeightAt(group.Spot.At))),
        .. Plan.Eye is { } eye ? View(eye) : [],
    ]);

    JsonObject Sound()
    {
        // Track 0 is the map's own music, -1 sounds under roofs, 1 during events and 2 when an event has ended.
        (int Id, string Clip)[] tracks = [(0, Plan.Music), (-1, "RoofTheme"), (1, "EventTheme"), (2, "EndTheme")];
        var background = tracks.Select(track => new JsonObject { ["id"] = track.Id, ["audioClip"] = track.Clip });
        var ambience = Plan.Airs.Where(air => air.IsEverywhere)
            .Select(air => new JsonObject { ["audioAsset"] = air.Sound, ["battle"] = air.InBattle });
        var areas = Plan.Airs.Where(air => !air.IsEverywhere).Select(Area);
        return Template.Component("MapSoundManager",
            ("background", new JsonArray([.. background])), ("ambience", new JsonArray([.. ambience])), ("area", new JsonArray([.. areas])));

        static JsonObject Area(Air air)
        {
            var low = Vector2.Min(air.From, air.To);
            var high = Vector2.Max(air.From, air.To);
            return new() { ["x1"] = low.X, ["y1"] = low.Y, ["x2"] = high.X, ["y2"] = high.Y, ["audioAsset"] = air.Sound };
        }
    }

    // The camera, and where the game puts the figures that belong into the view.
    IEnumerable<JsonObject> View(Eye eye)
    {
        yield return Template.Node("Eye", Template.Component("Camera", ("position", Template.List(eye.Position.X, eye.Position.Y, eye.Position.Z)),
            ("target", Template.List(eye.Target.X, eye.Target.Y, eye.Target.Z)), ("field", Template.Round(eye.Field)),
            ("shift", Template.Round(eye.Shift)), ("far", 330)));
        // The marks of a view have a height above the ground in place of a radius.
        foreach (var mark in Plan.Marks)
            yield return Template.Node(mark.Name).At(mark.At.X, Land.HeightAt(mark.At) + mark.Radius, mark.At.Y, mark.Yaw);
    }

    JsonObject Floor(Spot spot)
    {
        var thing = Thing.All[spot.Thing];
        var floor = Template.Component("Floor", ("size", Template.List(thing.FloorSize.X * spot.Scale, thing.FloorSize.Y * spot.Scale)));
        return Template.Node(spot.Thing + "Floor", floor).At(spot.At.X, HeightOf(spot) + thing.FloorHeight * spot.Scale, spot.At.Y, spot.Yaw);
    }

    string Props()
    {
        var things = Spots.Select(spot => Row(Thing.All[spot.Thing].IsGrass ? GrassProp : ModelProp, spot, HeightOf(spot)));
        var effects = Effects().Select(effect => Row(TemplateProp, effect, effect.Lift));
        var decals = Plan.Decals.Concat(Footprints()).Select(spot => Row(DecalProp, spot, Land.HeightAt(spot.At)));
        return Table(things.Concat(effects).Concat(decals));

        static object[] Row(int kind, Spot spot, float height) =>
            [kind, spot.Thing, spot.At.X, height, spot.At.Y, spot.Yaw, spot.Scale, spot.A, spot.B];
    }

    // In snow, those who went before leave footprints on the paths. The wind has filled one in five.
    IEnumerable<Spot> Footprints()
    {
        foreach (var path in Weather.IsSnow ? Plan.Paths : [])
        {
            for (var i = 1; i < path.Points.Length; i++)
            {
                if (Noise.Hash(i, 0, 45) >= .8f)
                    continue;
                var point = path.Points[i];
                var way = point - path.Points[i - 1];
                var side = .5f * Land.Random(point.X, point.Y, 5, 36);
                var at = point + new Vector2(way.Y, -way.X) * side * 3;
                yield return new Spot("foot", at, MathF.Atan2(way.X, way.Y) * 180 / MathF.PI) { Scale = .62f, A = "#6a5f7a90" };
            }
        }
    }

    // Smoke over chimneys and flames over hearths; their lift is their height on the map.
    IEnumerable<Spot> Effects()
    {
        foreach (var effect in Plan.Effects)
            yield return effect with { Lift = effect.Height ?? Land.HeightAt(effect.At) + effect.Lift };
        foreach (var spot in Spots)
        {
            var thing = Thing.All[spot.Thing];
            if (thing.Smoke is [var x, var y, var z])
                yield return new Spot("ChimneySmoke", Thing.Onto(spot, x, z), 0) { Lift = HeightOf(spot) + y * spot.Scale };
            if (thing.Recipe.Words.ContainsKey("fire"))
                yield return new Spot("Campfire", spot.At, 0) { Lift = HeightOf(spot) };
            if (thing.Effect is var (name, height))
                yield return new Spot(name, spot.At, 0) { Lift = HeightOf(spot) + height * spot.Scale };
        }
    }

    IEnumerable<Lamp> Shine(Spot spot)
    {
        if (Thing.All[spot.Thing].Lamp is not [var red, var green, var blue, var strength, var reach, var height, var forward])
            yield break;
        var at = Thing.Onto(spot, 0, forward);
        var color = Thing.All[spot.Thing].IsTinted ? Palette.Linear(spot.A) : new Vector3(red, green, blue);
        yield return new Lamp(new Vector3(at.X, HeightOf(spot) + height * spot.Scale, at.Y), color, strength, reach);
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
