using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Monsters and the people of the towns, from the texts of Monsters.txt and Merchants.txt.</summary>
public static class Beasts
{
    public static readonly Dictionary<string, Recipe> Recipes = RecipeReader.Load("Monsters.txt");
    public static readonly Dictionary<string, Recipe> Merchants = RecipeReader.Load("Merchants.txt");
    static readonly Dictionary<string, Clip> Motions = Clip.Load("BeastMotion.txt");

    // The states that creatures are asked for, and the clips that serve them.
    static readonly (string State, string Clip, string Ending)[] States =
    [
        ("Idle01", "idle", "loop"), ("Idle02", "idle", "loop"), ("Idle03", "idle", "loop"), ("Walk", "walk", "loop"),
        ("Attack01", "attack", "once"), ("Attack02", "attack", "once"), ("Interrupt", "hit", "once"), ("Die", "die", "hold"),
        .. Enumerable.Range(0, 11).Select(i => ($"SpecialAttack{i}", "attack", "once")),
    ];

    public static void AddTo(ArtBook book)
    {
        foreach (var creature in Creature.All)
        {
            book.Add(Catalog.CreatureBundle(creature.Id), bundle =>
            {
                var model = Build(creature);
                bundle.Add($"Monster{creature.Id}.glb", ModelFile.Write(model));
                bundle.Add($"Monster{creature.Id}.states.tsv", string.Concat(States.Select(state => $"{state.State}\t{state.Clip}\t{state.Ending}\t\n")));
            });
        }
        book.AddSheet("monsters", () => Sheet.Draw(Creature.All.Select(creature => (creature.Name, Build(creature))), 360, 5));
    }

    public static Model Build(Creature creature)
    {
        if (creature.Kind == "npc")
            return BuildPerson(People.Complete(Merchants[creature.Model]).With([], creature.Colors), creature.Size);

        var recipe = Recipes[creature.Model].With([], creature.Colors);
        if (!recipe.Joints.Any(joint => joint.Parent == "root"))
            return BuildPerson(recipe, creature.Size * 1.16f);

        var height = recipe.Number("height", 1) * creature.Size;
        var rig = new Rig(recipe.Joints);
        var faces = Baker.Bake(recipe, rig, Finish.Beast(recipe.Number("height", 1)));
        var main = rig.Joints[1].Name;
        return new Model
        {
            Rig = rig,
            Faces = faces,
            Soles = [.. faces.SelectMany(face => face.Corners.Select(corner => (face.Bone, corner))).Distinct()],
            Clips = [.. new[] { "idle", "walk", "attack", "hit", "die" }.Select(name =>
                Motions.TryGetValue($"{creature.Model}, {name}", out var own) ? own with { Name = name } : Motions[$"any, {name}"].For(name, main, recipe.Number("height", 1)))],
            Scale = creature.Size,
            Height = height,
            Radius = height / 3,
        };
    }

    // People share the skeleton and the clips of players.
    static Model BuildPerson(Recipe recipe, float size) => new()
    {
        Rig = People.Rig,
        Faces = Baker.Bake(recipe, People.Rig, Finish.Person),
        Soles = People.Soles,
        Clips = [.. new[] { ("idle", "idle"), ("walk", "walk"), ("attack", "cleave"), ("hit", "hit"), ("die", "die") }
            .Select(clip => People.Motions[clip.Item2] with { Name = clip.Item1 })],
        Scale = size,
        Height = 1.8f * size,
        Radius = .4f * size,
    };
}
