using System.Collections.Concurrent;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Builds models with a skeleton of their own: monsters, pets, mounts and wings.</summary>
public static class Beasts
{
    static readonly Dictionary<string, Clip> s_written = Clip.Load("BeastMotion.txt");

    // Models by the name of their recipe. Creatures with the same recipe differ only in colour and size.
    static readonly ConcurrentDictionary<string, Lazy<Model>> s_baked = [];

    /// <param name="tier">For wings, whose colours depend on the gear tier.</param>
    public static Model Build(Recipe recipe, float size = 1, int tier = 0)
    {
        var baked = s_baked.GetOrAdd(recipe.Name, _ => new(() => Bake(recipe))).Value;
        return baked with
        {
            Faces = [.. baked.Faces.Select(face => face.Paint(Palette.Find(recipe, face.Piece.Color, tier)))],
            Scale = size,
            Height = baked.Height * size,
            Radius = baked.Radius * size,
        };
    }

    static Model Bake(Recipe recipe)
    {
        var height = recipe.Number("height", 1);
        var rig = new Rig(recipe.Joints);
        var faces = Baker.Bake(recipe, rig, Finish.Beast(height));
        var moves = recipe.Settings.TryGetValue("moves", out var words) ? words[0] : recipe.Name;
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
            var substitute = recipe.Settings.ContainsKey("floats") ? ClipWithWings(name) : name;
            if (s_written.TryGetValue($"{moves}, {name}", out var own)) return own with { Name = name };
            if (s_written.TryGetValue($"{moves}, {substitute}", out own)) return own with { Name = name };
            return s_written[$"any, {substitute}"].AdaptTo(name, rig.MainJoint, height);
        }

        // The "any" clips don't move wings, so a flying beast repeats one of its own clips instead.
        static string ClipWithWings(string name) => name switch
        {
            "look" => "idle",
            "swipe" or "roar" => "attack",
            _ => name,
        };
    }
}
