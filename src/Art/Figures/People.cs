using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Players: the skeleton with its clips, and what each class wears.</summary>
public static class People
{
    /// <summary>The classes by their number.</summary>
    public static readonly string[] Names =
        ["wizard", "knight", "archer", "spellblade", "lord", "summoner", "brawler", "lancer", "runecaster", "dual-wielder", "gunner", "sunpriest", "orbmage", "masked"];

    public static readonly Dictionary<string, Recipe> Blocks = RecipeReader.Load("People.txt");
    public static readonly Dictionary<string, Recipe> Classes = RecipeReader.Load("Classes.txt");
    public static readonly Dictionary<string, Clip> Motions = Clip.Load("Motion.txt");
    public static readonly Rig Rig = new(Blocks["skeleton"].Joints);

    // Heel and toe of both feet.
    public static readonly (int, Vector3)[] Soles = [.. new[] { "footL", "footR" }
        .SelectMany(foot => new[] { (Rig[foot], new Vector3(0, -.09f, -.06f)), (Rig[foot], new Vector3(0, -.09f, .14f)) })];

    // The part that covers a bone.
    static readonly Dictionary<string, string> Parts = new()
    {
        ["head"] = "Helm", ["chest"] = "Armor", ["cape"] = "Armor", ["arm"] = "Armor", ["hips"] = "Pants", ["leg"] = "Pants",
        ["fore"] = "Gloves", ["hand"] = "Gloves", ["shin"] = "Boots", ["foot"] = "Boots",
    };

    public static void AddTo(ArtBook book)
    {
        book.Add("player", bundle =>
        {
            bundle.Add("player.glb", ModelFile.Write(new Model { Rig = Rig, Faces = [], Clips = [.. Motions.Values], Soles = Soles, Height = 1.8f, Radius = .4f }));
            bundle.Add("player.states.tsv", States());
        });
        for (var id = 0; id < Names.Length; id++)
        {
            if (!Classes.ContainsKey(Names[id]))
                continue;
            for (var tier = 0; tier <= 5; tier++)
            {
                var (number, name, change) = (id, Names[id], tier);
                book.Add(Catalog.ClassBundle(id, tier), bundle =>
                {
                    foreach (var (part, model) in Split(Dress(name, Math.Clamp(1 + change / 2, 1, 3))))
                    {
                        var file = ModelFile.Write(model);
                        for (var gender = 0; gender < 2; gender++)
                            bundle.Add($"{part}_{number}_{change}_{gender}.glb", file);
                    }
                });
            }
        }
        book.AddSheet("classes", () => Sheet.Draw(Classes.Keys.SelectMany(name => Enumerable.Range(1, 3).Select(tier => (name + tier, Dress(name, tier)))), 360, 6));
    }

    /// <summary>An outfit on the blocks it keeps.</summary>
    public static Recipe Complete(Recipe outfit) =>
        outfit.With(outfit.Words.GetValueOrDefault("keep", []).SelectMany(block => Blocks[block].Pieces));

    public static Model Dress(string name, int tier) =>
        new() { Rig = Rig, Faces = Baker.Bake(Complete(Classes[name]), Rig, Finish.Person, tier), Soles = Soles, Height = 1.8f, Radius = .4f };

    /// <summary>A dressed figure as the parts that are worn one by one.</summary>
    public static IEnumerable<(string Part, Model Model)> Split(Model figure) => figure.Faces
        .GroupBy(face => Parts[Rig.Joints[face.Bone].Name.TrimEnd('L', 'R')])
        .OrderBy(part => part.Key, StringComparer.Ordinal)
        .Select(part => (part.Key, new Model { Rig = Rig, Faces = [.. part], Height = 1.8f, Radius = .4f }));

    // The states of the skeleton are numbered; each leads to the nearest clip.
    static string States()
    {
        var lines = new string[419];
        foreach (var words in RecipeReader.Text("Actions.txt").Split('\n').Where(line => line.Length > 0 && line[0] != '/').Select(line => line.Split(' ')))
        {
            var range = words[0].Split('-').Select(int.Parse).ToArray();
            if (!Motions.ContainsKey(words[1]))
                throw new FormatException($"Actions.txt: no clip {words[1]}");
            for (var state = range[0]; state <= range[^1]; state++)
                lines[state] = $"Unk{state}\t{words[1]}\t{words[2]}\t\n";
        }
        return string.Concat(lines.Select((line, state) => line ?? throw new FormatException($"Actions.txt: action {state} has no clip")));
    }
}
