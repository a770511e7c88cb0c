using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>A static light with a linear colour.</summary>
public sealed record Lamp(Vector3 Position, Vector3 Color, float Strength, float Reach);

/// <summary>A finished map or backdrop: its plan, and the terrain and things generated from it.</summary>
public sealed class Place
{
    // The kinds of props, in the first column of Props.txt.
    const int ModelProp = 0, TemplateProp = 1, GrassProp = 2, DecalProp = 3;

    public Place(string file)
    {
        Plan = Plan.Load(file);
        var words = Plan.Weather.Split('/');
        Weather = new Weather(words[0], words[1]);
        Land = new Land(Plan);
        Spots = [.. Plan.Spots, .. Growing.Grow(Plan, Land)];
        Cells = Places.Cells.Make(Plan, Land, Spots);
        Lamps = Weather.HasLamplight ? [.. Spots.SelectMany(LampsOf)] : [];
        Surface = new Surface(Plan, Land, Weather, Spots, Lamps);
    }

    public Plan Plan { get; }
    public IReadOnlyList<Spot> Spots { get; }

    /// <summary>Three unused bytes, then a byte for each cell, row by row along z.</summary>
    public byte[] Cells { get; }

    public IReadOnlyList<Lamp> Lamps { get; }
    internal Land Land { get; }
    internal Surface Surface { get; }
    internal Weather Weather { get; }

    /// <summary>The height of a thing. For a bridge, it is the average of the ground at its two ends.</summary>
    public float HeightOf(Spot spot)
    {
        if (spot.Height is { } height)
            return height;
        var thing = Thing.All[spot.Thing];
        var half = thing.IsWalkable ? thing.FloorSize.Y / 2 : 0;
        return (Land.HeightAt(Thing.ToMap(spot, 0, half)) + Land.HeightAt(Thing.ToMap(spot, 0, -half))) / 2 + spot.Lift;
    }

    /// <summary>Writes a map, which has a bundle of its own.</summary>
    public void WriteMap(Bundle bundle)
    {
        Write(bundle, "Scene", "");
        bundle.Add("Cells.bytes", Cells);
        bundle.Add("Marks.txt", Table(Plan.Marks.Select(mark => (object[])[mark.Name, mark.Position.X, mark.Position.Y, mark.Yaw, mark.Radius])));
    }

    /// <summary>Writes the scene and its files, whose names begin with the prefix.</summary>
    public void Write(Bundle bundle, string scene, string prefix)
    {
        bundle.Add(Scene(scene, prefix));
        bundle.Add(prefix + "Ground.ground", Surface.Write());
        bundle.Add(prefix + "Props.txt", Props());
        bundle.Add(prefix + "Lamps.txt", Table(Lamps.Select(lamp =>
            (object[])[lamp.Position.X, lamp.Position.Y, lamp.Position.Z, lamp.Color.X, lamp.Color.Y, lamp.Color.Z, lamp.Strength, lamp.Reach])));
    }

    JsonObject Scene(string name, string prefix) => Template.Node(name,
    [
        .. Weather.Components(prefix + "Ground"),
        Template.Component("Props", ("table", prefix + "Props"), ("lamps", prefix + "Lamps")),
        .. Plan.BackdropCamera is null ? MapComponents() : [],
    ]).With(
    [
        .. Spots.Where(spot => Thing.All[spot.Thing].IsWalkable).Select(Floor),
        .. Spots.Select(spot => Buildings.Make(spot, HeightOf(spot))).OfType<JsonObject>(),
        .. Plan.Groups.Select(group => Buildings.Make(group, Land.HeightAt(group.Spot.Position))),
        .. Plan.BackdropCamera is { } eye ? View(eye) : [],
    ]);

    // Nobody walks in a backdrop, and its screen chooses the music.
    IEnumerable<JsonObject> MapComponents()
    {
        yield return Sound();
        yield return Template.Component("MapRoofManager");
        if (Plan.AmbientEffect is { } effect)
            yield return Template.Component("MapEnvironmentManager", ("prefabs", new JsonArray(effect)));
        yield return Template.Component("MapEditor", ("attributesAsset", "Cells"), ("backgroundColor", Weather.Background));
    }

    JsonObject Sound()
    {
        // Track 0 is the map's own music, -1 plays under roofs, 1 during events and 2 when an event has ended.
        (int Id, string Clip)[] tracks = [(0, Plan.Music), (-1, "RoofTheme"), (1, "EventTheme"), (2, "EndTheme")];
        var background = tracks.Select(track => new JsonObject { ["id"] = track.Id, ["audioClip"] = track.Clip });
        var ambience = Plan.AmbientSounds.Where(sound => sound.IsEverywhere)
            .Select(sound => new JsonObject { ["audioAsset"] = sound.Asset, ["battle"] = sound.InBattle });
        var areas = Plan.AmbientSounds.Where(sound => !sound.IsEverywhere).Select(Area);
        return Template.Component("MapSoundManager",
            ("background", new JsonArray([.. background])), ("ambience", new JsonArray([.. ambience])), ("area", new JsonArray([.. areas])));

        static JsonObject Area(AmbientSound sound)
        {
            var low = Vector2.Min(sound.From, sound.To);
            var high = Vector2.Max(sound.From, sound.To);
            return new() { ["x1"] = low.X, ["y1"] = low.Y, ["x2"] = high.X, ["y2"] = high.Y, ["audioAsset"] = sound.Asset };
        }
    }

    // The camera of a backdrop, and a node for each character that the game places in front of it.
    IEnumerable<JsonObject> View(BackdropCamera eye)
    {
        yield return Template.Node("Eye", Template.Component("Camera", ("position", Template.List(eye.Position.X, eye.Position.Y, eye.Position.Z)),
            ("target", Template.List(eye.Target.X, eye.Target.Y, eye.Target.Z)), ("field", Template.Round(eye.Field)),
            ("shift", Template.Round(eye.Shift)), ("far", 330)));
        // The Radius of a backdrop's mark is its height above the ground.
        foreach (var mark in Plan.Marks)
            yield return Template.Node(mark.Name).At(mark.Position.X, Land.HeightAt(mark.Position) + mark.Radius, mark.Position.Y, mark.Yaw);
    }

    JsonObject Floor(Spot spot)
    {
        var thing = Thing.All[spot.Thing];
        var floor = Template.Component("Floor", ("size", Template.List(thing.FloorSize.X * spot.Scale, thing.FloorSize.Y * spot.Scale)));
        return Template.Node(spot.Thing + "Floor", floor).At(spot.Position.X, HeightOf(spot) + thing.FloorHeight * spot.Scale, spot.Position.Y, spot.Yaw);
    }

    string Props()
    {
        var things = Spots.Select(spot => Row(Thing.All[spot.Thing].IsGrass ? GrassProp : ModelProp, spot, HeightOf(spot)));
        var effects = Effects().Select(effect => Row(TemplateProp, effect, effect.Lift));
        var decals = Plan.Decals.Concat(Footprints()).Select(spot => Row(DecalProp, spot, Land.HeightAt(spot.Position)));
        return Table(things.Concat(effects).Concat(decals));

        static object[] Row(int kind, Spot spot, float height) =>
            [kind, spot.Thing, spot.Position.X, height, spot.Position.Y, spot.Yaw, spot.Scale, spot.A, spot.B];
    }

    // Snowy paths have footprints. One in five is left out at random.
    IEnumerable<Spot> Footprints()
    {
        foreach (var path in Weather.IsSnow ? Plan.Paths : [])
        {
            for (var i = 1; i < path.Points.Length; i++)
            {
                if (Noise.Hash(i, 0, 45) >= .8f)
                    continue;
                var point = path.Points[i];
                var direction = point - path.Points[i - 1];
                var side = .5f * Land.Random(point.X, point.Y, 5, 36);
                var at = point + new Vector2(direction.Y, -direction.X) * side * 3;
                yield return new Spot("foot", at, MathF.Atan2(direction.X, direction.Y) * 180 / MathF.PI) { Scale = .62f, A = "#6a5f7a90" };
            }
        }
    }

    // The plan's effects and those of things, such as chimney smoke. Their Lift is the final height.
    IEnumerable<Spot> Effects()
    {
        foreach (var effect in Plan.Effects)
            yield return effect with { Lift = effect.Height ?? Land.HeightAt(effect.Position) + effect.Lift };
        foreach (var spot in Spots)
        {
            var thing = Thing.All[spot.Thing];
            if (thing.Smoke is [var x, var y, var z])
                yield return new Spot("ChimneySmoke", Thing.ToMap(spot, x, z), 0) { Lift = HeightOf(spot) + y * spot.Scale };
            if (thing.Recipe.Settings.ContainsKey("fire"))
                yield return new Spot("Campfire", spot.Position, 0) { Lift = HeightOf(spot) };
            if (thing.Effect is var (name, height))
                yield return new Spot(name, spot.Position, 0) { Lift = HeightOf(spot) + height * spot.Scale };
        }
    }

    IEnumerable<Lamp> LampsOf(Spot spot)
    {
        if (Thing.All[spot.Thing].Lamp is not [var red, var green, var blue, var strength, var reach, var height, var forward])
            yield break;
        var at = Thing.ToMap(spot, 0, forward);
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
