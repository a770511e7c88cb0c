using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>An object for maps from Things.txt: its model, the cells that it closes, its light and its shade.</summary>
public sealed class Thing
{
    public static readonly IReadOnlyDictionary<string, Thing> All = Load().ToDictionary(entry => entry.Key, entry => new Thing(entry.Value));

    /// <summary>The area that a solid thing closes: width, depth.</summary>
    readonly float[] _block;

    /// <summary>The surface on which players walk: width, depth, height.</summary>
    readonly float[] _floor;

    /// <summary>The roof that hides players below it: width, depth, and the offset of its middle to the front.</summary>
    readonly float[] _roof;

    /// <summary>The walls of a house or gate: width, depth, and the width of the entrance.</summary>
    readonly float[] _walls;

    /// <summary>A ship: width, height, length.</summary>
    readonly float[] _ship;

    readonly Lazy<Model> _model;

    Thing(Recipe recipe)
    {
        Recipe = recipe;
        _block = Numbers("block");
        _floor = Numbers("floor");
        _roof = Numbers("roof");
        _walls = Numbers("walls");
        _ship = Numbers("ship");
        Round = recipe.Number("round", 0);
        Shade = recipe.Number("shade", 0);
        Lamp = Numbers("lamp");
        Smoke = Numbers("smoke");
        _model = new Lazy<Model>(Build);
    }

    public Recipe Recipe { get; }

    /// <summary>The radius of the area that a round thing closes.</summary>
    public float Round { get; }

    /// <summary>How far the thing darkens the ground around it.</summary>
    public float Shade { get; }

    /// <summary>Red, green, blue, strength, reach, height, distance in front; empty for things that don't shine.</summary>
    public float[] Lamp { get; }

    /// <summary>Where smoke rises: x, y, z in the recipe's space.</summary>
    public float[] Smoke { get; }

    /// <summary>Whether its lamp has the colour <see cref="Spot.A"/> instead of that of <see cref="Lamp"/>.</summary>
    public bool IsTinted => Recipe.Settings.ContainsKey("tinted");

    /// <summary>The effect above it, such as a flame, and the height of that.</summary>
    public (string Name, float Height)? Effect => Recipe.Settings.TryGetValue("effect", out var words) ? (words[0], RecipeReader.Number(words[1])) : null;

    /// <summary>Whether players can rest on it. They walk to the middle of a cell, so a seat is placed there and leaves the cell open.</summary>
    public bool IsSeat => Recipe.Settings.ContainsKey("rest");

    public bool Blocks => _block.Length > 0 || Round > 0 || _walls.Length > 0;

    /// <summary>Whether players can stand in its middle, as in a house or gate.</summary>
    public bool IsOpen => _walls.Length > 0;
    public bool IsWalkable => _floor.Length > 0;
    public float FloorHeight => _floor[2];
    public Vector2 FloorSize => new(_floor[0], _floor[1]);

    /// <summary>Whether players can see and shoot over it.</summary>
    public bool IsLow => Recipe.Settings.TryGetValue("block", out var block) && block[^1] == "low"
        || Recipe.Settings.TryGetValue("round", out var round) && round[^1] == "low";

    public bool IsGrass => Recipe.Settings.ContainsKey("grass");
    public bool IsBuilt => _roof.Length > 0 || _walls.Length > 0 || _ship.Length > 0;

    /// <summary>Whether players can find their way by it. Only tests use this: a landmark must be visible from every point of a road.</summary>
    public bool IsLandmark => Recipe.Settings.ContainsKey("landmark");

    /// <summary>Whether it is a tree that sways in the wind.</summary>
    public bool IsTree => Recipe.Settings.ContainsKey("leans");

    /// <summary>Whether all its normals point up, so that it is lit evenly.</summary>
    public bool NormalsUp => Recipe.Settings.ContainsKey("up");

    public Model Model => _model.Value;

    /// <summary>The radius of a circle around its footprint.</summary>
    public float Reach
    {
        get
        {
            if (_walls.Length > 0) return new Vector2(_walls[0], _walls[1]).Length() / 2;
            if (_block.Length > 0) return new Vector2(_block[0], _block[1]).Length() / 2;
            return Round;
        }
    }

    /// <summary>The distance from the edge of the thing to a point of the map; negative inside.</summary>
    public float Distance(Spot spot, Vector2 point)
    {
        if (_walls.Length > 0) return ToBox(spot, point, _walls[0], _walls[1], 0);
        if (_block.Length > 0) return ToBox(spot, point, _block[0] * Breadth(spot, point), _block[1], 0);
        return Vector2.Distance(point, spot.Position) - Round * spot.Scale;
    }

    // The thing's width beside a point, as a part of its full width. Only ships become narrower towards their ends.
    float Breadth(Spot spot, Vector2 point)
    {
        if (_ship.Length == 0) return 1;
        // Both vectors are scaled with the spot, so the product contains the scale twice.
        var along = Vector2.Dot(point - spot.Position, ToMap(spot, 0, 1) - spot.Position);
        return Shipwright.Breadth(along / (spot.Scale * spot.Scale * _ship[2]));
    }

    /// <summary>Whether the thing closes a cell. Walls are one cell thick and have an entrance.</summary>
    public bool BlocksCell(Spot spot, Vector2 middle)
    {
        const float Margin = .3f;
        if (_walls.Length == 0)
            return Distance(spot, middle) < Margin;
        // A gate is open on both sides, a house only at the front.
        var depth = _walls[1];
        var isHouse = depth > 2;
        var isInEntrance = ToBox(spot, middle, _walls[2], depth + 2, isHouse ? depth / 2 : 0) < 0;
        return !isInEntrance && Distance(spot, middle) is > -.95f and < 0;
    }

    public bool IsOnFloor(Spot spot, Vector2 point) => IsWalkable && ToBox(spot, point, _floor[0], _floor[1], 0) < 0;

    /// <summary>Whether its roof would hide a player at a point of the map. Only tests use this.</summary>
    public bool IsUnderRoof(Spot spot, Vector2 point) => _roof.Length > 0 && ToBox(spot, point, _roof[0], _roof[1], _roof[2]) < 0;

    /// <summary>Converts a point of the recipe to a point of the map. Recipes are right-handed, so x is negated.</summary>
    public static Vector2 ToMap(Spot spot, float x, float z)
    {
        var (sin, cos) = MathF.SinCos(spot.Yaw * MathF.PI / 180);
        return spot.Position + new Vector2(-x * cos + z * sin, x * sin + z * cos) * spot.Scale;
    }

    /// <summary>The distance from a point to a box that is rotated and scaled with the thing; negative inside.</summary>
    /// <param name="forward">The offset of the box's middle to the front.</param>
    static float ToBox(Spot spot, Vector2 point, float wide, float deep, float forward)
    {
        var (sin, cos) = MathF.SinCos(spot.Yaw * MathF.PI / 180);
        var offset = (point - spot.Position) / spot.Scale;
        var outside = new Vector2(MathF.Abs(offset.X * cos - offset.Y * sin) - wide / 2, MathF.Abs(offset.X * sin + offset.Y * cos - forward) - deep / 2);
        return (Vector2.Max(outside, Vector2.Zero).Length() + MathF.Min(0, MathF.Max(outside.X, outside.Y))) * spot.Scale;
    }

    Model Build()
    {
        var rig = new Rig(Recipe.Joints);
        var places = rig.Pose();
        if (_ship is [var wide, var high, var length])
            return ModelOf([.. Shipwright.Ship(Recipe, new Vector3(wide, high, length)),
                .. Recipe.Pieces.Count > 0 ? Baker.Bake(Recipe, rig, Finish.Thing(high)) : []]);
        if (Numbers("hold") is [var across, var up, var frames, var apart])
            return ModelOf(Shipwright.Hold(Recipe, new Vector2(across, up), (int)frames, apart));

        var corners =
            from piece in Recipe.Pieces
            from face in Shapes.Build(piece)
            from corner in face.Corners
            select Vector3.Transform(corner, places[rig[piece.Bone]]);
        var height = corners.Max(corner => corner.Y);
        return new Model
        {
            Rig = rig, Faces = Baker.Bake(Recipe, rig, Finish.Thing(height)), Height = height,
            Radius = Reach, NormalsUp = NormalsUp, Material = _ => IsGrass || IsTree ? "foliage" : "solid",
        };
    }

    static Model ModelOf(List<Face> faces) => new() { Rig = new Rig([]), Faces = faces, Height = faces.Max(face => face.Corners.Max(corner => corner.Y)) };

    float[] Numbers(string word) =>
        Recipe.Settings.TryGetValue(word, out var values) ? [.. values.Where(value => value != "low").Select(RecipeReader.Number)] : [];

    static Dictionary<string, Recipe> Load()
    {
        var recipes = RecipeReader.Load("Things.txt");
        recipes.Remove("common", out var common);
        foreach (var (role, color) in common!.Colors)
        {
            foreach (var recipe in recipes.Values)
                recipe.Colors.TryAdd(role, color);
        }
        return recipes;
    }
}
