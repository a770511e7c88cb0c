using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Everything with joints of its own: monsters, pets, mounts, wings.</summary>
public static class Beasts
{
    static readonly string[] ClipNames = ["idle", "walk", "attack", "hit", "die"];
    static readonly Dictionary<string, Clip> Motions = Clip.Load("BeastMotion.txt");

    /// <summary>A beast with all its clips, from the table under its recipe's name or else from the common one.</summary>
    public static Model Build(Recipe recipe, float size = 1)
    {
        var height = recipe.Number("height", 1);
        var rig = new Rig(recipe.Joints);
        var faces = Baker.Bake(recipe, rig, Finish.Beast(height));
        var main = rig.Joints[1].Name;
        return new Model
        {
            Rig = rig,
            Faces = faces,
            Soles = [.. faces.SelectMany(face => face.Corners.Select(corner => (face.Bone, corner))).Distinct()],
            Clips = [.. ClipNames.Select(Find)],
            Scale = size,
            Height = height * size,
            Radius = height * size / 3,
        };

        Clip Find(string name)
        {
            var like = recipe.Words.TryGetValue("moves", out var moves) ? moves[0] : recipe.Name;
            return Motions.TryGetValue($"{like}, {name}", out var own) ? own with { Name = name } : Motions[$"any, {name}"].For(name, main, height);
        }
    }
}
