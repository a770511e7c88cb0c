using System.Numerics;
using System.Text.Json.Nodes;
using SkiaSharp;
using Talveria.Art.Icons;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Builds the models of all creatures. Ids without a row in Bestiary.txt get one from <see cref="CreatureVariants"/>.</summary>
public static class Creatures
{
    /// <summary>How many ids have a model.</summary>
    public const int Count = 400;

    const int PortraitSize = 128;

    // The part of a person that a portrait shows, from the top.
    const float Bust = .71f;

    public static readonly Dictionary<string, Recipe> Monsters = RecipeReader.Load("Monsters.txt");
    public static readonly Dictionary<string, Recipe> Townspeople = RecipeReader.Load("Merchants.txt");

    static readonly Dictionary<int, Creature> s_known = Creature.All.ToDictionary(creature => creature.Id);

    // The animation states that the game plays on creatures, with their clips.
    static readonly string s_states = string.Concat(
    [
        "Idle01\tidle\tloop\t\n", "Idle02\tlook\tloop\t\n", "Idle03\tidle\tloop\t\n", "Walk\twalk\tloop\t\n",
        "Attack01\tattack\tonce\t\n", "Attack02\tswipe\tonce\t\n", "Interrupt\thit\tonce\t\n", "Die\tdie\thold\t\n",
        .. Enumerable.Range(0, 11).Select(i => $"SpecialAttack{i}\t{(i % 2 == 0 ? "roar" : "attack")}\tonce\t\n"),
    ]);

    public static void AddTo(ArtBook book)
    {
        foreach (var creature in Enumerable.Range(0, Count).Select(Find))
        {
            book.Add(Catalog.CreatureBundle(creature.Id), bundle =>
                Figure.Write(bundle, $"Monster{creature.Id}", WithHeadroom(Build(creature)), s_states, Components(creature)));
        }
        book.Add("icon_monster", bundle => IconAtlas().WriteTo(bundle, "Icons/MonsterAtlas"));
        book.AddSheet("monsters", () =>
            Sheet.Draw(Creature.All.Where(creature => !creature.IsNpc).Select(creature => (creature.Name, Build(creature))), 360, 6));
        book.AddSheet("beast motions", () =>
        {
            var families = Creature.All.Where(creature => !creature.IsNpc).DistinctBy(creature => creature.Model).Select(Build);
            var beasts = families.Where(model => model.Rig != People.Rig);
            return Sheet.DrawClips(beasts.SelectMany(model => model.Clips.Select(clip => (model, clip))));
        });
        book.AddSheet("creature variants", () =>
            Sheet.Draw(Enumerable.Range(100, 60).Select(CreatureVariants.Invent).Select(creature => (creature.Name, Build(creature))), 220, 10));
        book.AddSheet("townspeople", () =>
            Sheet.Draw(Creature.All.Where(creature => creature.IsNpc).Select(creature => (creature.Name, Build(creature))), 400, 5));
    }

    public static Creature Find(int id) => s_known.GetValueOrDefault(id) ?? CreatureVariants.Invent(id);

    /// <summary>Further components of a monster's template. "shoots" is the bone from which a tower shoots.</summary>
    static IEnumerable<JsonObject> Components(Creature creature)
    {
        if (Monsters.GetValueOrDefault(creature.Model)?.Settings is not { } words) yield break;
        if (words.GetValueOrDefault("shoots") is [var bone]) yield return Template.Component("CastleSiegeTower", ("towerAttackBone", bone));
        // Variants only reuse the model. They are ordinary monsters.
        if (words.ContainsKey("lifeless") && s_known.ContainsKey(creature.Id)) yield return Template.Component("Lifeless");
    }

    /// <summary>Raises the height of the name, so that the model doesn't cover it. From above, parts behind the centre appear higher.</summary>
    static Model WithHeadroom(Model model)
    {
        const float Rise = .7f;
        var places = model.Rig.Pose(model.Clips[0].PoseAt(0, model.Rig, model.Soles));
        // Of people only the head counts, or a long weapon would push the name up.
        var top = model.Faces.Where(face => model.Rig != People.Rig || face.Bone == People.Rig["head"])
            .SelectMany(face => face.Corners.Select(corner => Vector3.Transform(corner, places[face.Bone])))
            .Select(corner => corner.Y + Rise * new Vector2(corner.X, corner.Z).Length()).DefaultIfEmpty().Max();
        return model with { Height = MathF.Max(model.Height, top * model.Scale) };
    }

    // Variants share the portrait of the first creature with their model.
    static Atlas IconAtlas()
    {
        var atlas = new Atlas(PortraitSize);
        var families = Creature.All.GroupBy(creature => creature.Model).ToDictionary(family => family.Key, family => family.First());
        for (var id = 0; id < Count; id++)
        {
            var shown = s_known.GetValueOrDefault(id) ?? families[CreatureVariants.Invent(id).Model];
            atlas.Add($"Monster_{id}", shown, (canvas, place) =>
            {
                var model = Build(shown);
                using var portrait = Portraits.Render(model, PortraitSize, model.Rig == People.Rig ? Bust : 1);
                canvas.DrawBitmap(portrait, place, new SKSamplingOptions(SKFilterMode.Linear));
            });
        }

        // Icons for the rank of a monster in the target frame, from 0 (common) to 5 (boss).
        string[] ranks = ["paw", "fangs", "claw-marks", "skull", "angry-mask", "dragon"];
        for (var rank = 0; rank < ranks.Length; rank++)
        {
            var sign = ranks[rank];
            atlas.Add($"{rank}", sign, (canvas, place) => Drawing.SkillIcon(canvas, place, $"skill/{sign}", "steel"));
        }
        return atlas;
    }

    public static Model Build(Creature creature)
    {
        if (creature.IsNpc)
            return BuildPerson(People.Complete(Townspeople[creature.Model]).Copy(colors: creature.Colors), creature.Size);

        IEnumerable<Piece> pieces = Monsters[creature.Model].Pieces;
        // Ghosts glow, or they would be invisible in the fog of their map.
        if (creature.Kind == "ghost") pieces = pieces.Select(piece => piece with { Glow = MathF.Max(piece.Glow, .55f) });
        var recipe = Monsters[creature.Model].Copy(pieces, creature.Colors);
        var isBeast = recipe.Joints.Count > 0;
        return isBeast
            ? Beasts.Build(recipe, creature.Size)
            : BuildPerson(recipe, creature.Size * recipe.Number("size", 1));
    }

    // Human creatures use the skeleton and the clips of players.
    static Model BuildPerson(Recipe recipe, float size)
    {
        var stands = recipe.Settings.TryGetValue("stands", out var pose) ? pose[0] : "";
        var idle = stands switch { "" => "idle", "talk" => "talk", _ => $"stand {stands}" };
        return new()
        {
            Rig = People.Rig,
            Faces = Baker.Bake(recipe, People.Rig, Finish.Person),
            Soles = People.Soles,
            Clips = [.. new[]
            {
                ("idle", idle), ("look", idle), ("walk", "walk"), ("attack", "cleave"),
                ("swipe", "sweep"), ("roar", "slam"), ("hit", "hit"), ("die", "die"),
            }.Select(clip => Motions.All[clip.Item2] with { Name = clip.Item1 })],
            Scale = size,
            Height = People.Height * size,
            Radius = People.Radius * size,
        };
    }
}
