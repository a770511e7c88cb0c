using System.Collections.Concurrent;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Everything with joints of its own: monsters, pets, mounts, wings.</summary>
public static class Beasts
{
    static readonly Dictionary<string, Clip> s_written = Clip.Load("BeastMotion.txt");

    // Shape, occlusion and clips are worked out once for all recipes of a name; relatives differ in colour and size.
    static readonly ConcurrentDictionary<string, Lazy<Model>> s_baked = [];

    /// <summary>A beast with all its clips, from the table under its recipe's name or else from the common one.</summary>
    public static Model Build(Recipe recipe, float size = 1)
    {
        var like = s_baked.GetOrAdd(recipe.Name, _ => new(() => Bake(recipe))).Value;
        return like with
        {
            Faces = [.. like.Faces.Select(face => face.Paint(Palette.Find(recipe, face.Piece.Color)))],
            Scale = size,
            Height = like.Height * size,
            Radius = like.Radius * size,
        };
    }

    static Model Bake(Recipe recipe)
    {
        var height = recipe.Number("height", 1);
        var rig = new Rig(recipe.Joints);
        var faces = Baker.Bake(recipe, rig, Finish.Beast(height));
        var moves = recipe.Words.TryGetValue("moves", out var words) ? words[0] : recipe.Name;
        return new Model
        {
            Rig = rig,
            Faces = faces,
            Soles = [.. faces.SelectMany(face => face.Corners.Select(corner => (face.Bone, corner))).Distinct()],
            Clips = [.. new[] { "idle", "look", "walk", "attack", "swipe", "roar", "hit", "die" }.Select(Find)],
            Height = height,
            Radius = height / 3,
        };

        Clip Find(string name)
        {
            var like = recipe.Words.ContainsKey("floats") ? InTheAir(name) : name;
            if (s_written.TryGetValue($"{moves}, {name}", out var own)) return own with { Name = name };
            if (s_written.TryGetValue($"{moves}, {like}", out own)) return own with { Name = name };
            return s_written[$"any, {like}"].For(name, rig.MainJoint, height);
        }

        // In the common tables wings beat only in some clips; these stand in for the others.
        static string InTheAir(string name) => name switch
        {
            "look" => "idle",
            "swipe" or "roar" => "attack",
            _ => name,
        };
    }
}
