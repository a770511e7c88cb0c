using System.Collections.Concurrent;
using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Builds the models of players: the skeleton with its clips, and the outfit of each class.</summary>
public static class People
{
    public const float Height = 1.8f, Radius = .4f;

    const int Ranks = 6;

    /// <summary>The number of actions in the client's CharacterAction.</summary>
    const int Actions = 419;

    /// <summary>The number of bones at which upgraded armour glows.</summary>
    const int GlowPoints = 11;

    /// <summary>The classes by id.</summary>
    public static readonly string[] ClassNames =
        ["wizard", "knight", "archer", "spellblade", "lord", "summoner", "brawler", "lancer", "runecaster",
            "dual-wielder", "gunner", "sunpriest", "orbmage", "masked"];

    public static readonly Dictionary<string, Recipe> Blocks = RecipeReader.Load("People.txt");
    public static readonly Dictionary<string, Recipe> Classes = RecipeReader.Load("Classes.txt");
    public static readonly Rig Rig = new(Blocks["skeleton"].Joints);

    // Heel and toe of both feet.
    public static readonly (int, Vector3)[] Soles = [.. new[] { "footL", "footR" }
        .SelectMany(foot => new[] { (Rig[foot], new Vector3(0, -.09f, -.06f)), (Rig[foot], new Vector3(0, -.09f, .14f)) })];

    // The armour part that covers each bone.
    static readonly Dictionary<string, string> s_parts = new()
    {
        ["head"] = "Helm", ["chest"] = "Armor", ["cape"] = "Armor", ["arm"] = "Armor", ["hips"] = "Pants", ["leg"] = "Pants",
        ["fore"] = "Gloves", ["hand"] = "Gloves", ["shin"] = "Boots", ["foot"] = "Boots",
    };

    static readonly Vector3 s_front = Vector3.Normalize(new(.3f, .3f, 1));

    // Cached, because class bodies and armour items are parts of the same models.
    static readonly ConcurrentDictionary<(string, int), Lazy<Model>> s_dressed = [];

    public static void AddTo(ArtBook book)
    {
        book.Add("player", bundle =>
        {
            var skeleton = new Model { Rig = Rig, Faces = [], Clips = [.. Motions.All.Values], Soles = Soles, Height = Height, Radius = Radius };
            Figure.Write(bundle, "player", skeleton, States() + StageStates(), Template.Component("BoneReference"), Template.Component("BoneStorage",
                ("weaponRest", ModelFile.NameOf("rest")),
                ("special", Bones("head", "chest", "handR", "handL")),
                ("levelPoints", Bones([.. Enumerable.Range(0, GlowPoints).Select(i => $"glow{i}")]))));
        });
        foreach (var id in Enumerable.Range(0, ClassNames.Length))
        {
            foreach (var rank in Enumerable.Range(0, Ranks))
                book.Add(Catalog.ClassBundle(id, rank), bundle => AddBody(bundle, id, rank));
        }
        // The knight on the start screen.
        book.Add("built_in", bundle => Figure.Write(bundle, "Knight", Freeze(id: 1, tier: 2, "stand guard"), null));
        book.AddSheet("classes", () =>
            Sheet.Draw(Classes.Keys.SelectMany(name => Enumerable.Range(1, 3).Select(tier => (name + tier, ModelOf(name, tier)))), 300, 9));
        foreach (var (number, clips) in Motions.All.Values.Chunk(24).Index())
            book.AddSheet($"motions{number + 1}", () =>
                Sheet.DrawClips(clips.Select(clip => (ModelOf("knight", 2), clip)), Gear.BuildWeapon("sword", 2), Gear.BuildWeapon("shield", 2)));
        book.AddSheet("party", () => Sheet.DrawParty(1));
        book.AddSheet("heroes", () => Sheet.Draw(Classes.Keys.Select(name => (name, ModelOf(name, 2))), 480, 5));
    }

    static void AddBody(Bundle bundle, int id, int rank)
    {
        // Each tier belongs to two ranks of a class.
        var tier = 1 + rank / 2;
        foreach (var (part, model) in Split(ModelOf(ClassNames[id], tier)))
        {
            // Both genders use the same model.
            var name = $"{part}_{id}_{rank}";
            Figure.Write(bundle, $"{name}_0", model, null, Template.Component("BoneRemap"));
            bundle.Add($"{name}_1.json", Figure.Describe($"{name}_0", Template.Component("BoneRemap")));
        }
    }

    /// <summary>Adds the blocks of People.txt that an outfit keeps.</summary>
    public static Recipe Complete(Recipe outfit) =>
        outfit.Copy(outfit.Settings.GetValueOrDefault("keep", []).SelectMany(block => Blocks[block].Pieces).Concat(outfit.Pieces));

    public static Model ModelOf(string name, int tier) => s_dressed.GetOrAdd((name, tier), _ => new(() => Bake(name, tier))).Value;

    static Model Bake(string name, int tier) => new()
    {
        Rig = Rig, Faces = Baker.Bake(Tiers.Apply(Complete(Classes[name]), tier), Rig, Finish.Person, tier),
        Soles = Soles, Height = Height, Radius = Radius,
    };

    /// <summary>Merges a character and its weapons into one static model.</summary>
    static Model Freeze(int id, int tier, string stance)
    {
        var figure = ModelOf(ClassNames[id], tier);
        var places = Rig.Pose(Motions.All[stance].PoseAt(0, Rig, Soles));
        var (weapon, other) = Gear.WeaponsOf(id, tier);
        var faces = figure.Faces.Select(face => Put(face, places[face.Bone]))
            .Concat(Gear.Build(weapon).Faces.Select(face => Put(face, places[Rig["gripR"]])));
        if (other is not null)
            faces = faces.Concat(Gear.Build(other).Faces.Select(face => Put(face, places[Rig["gripL"]])));
        return new Model { Rig = new Rig([]), Faces = [.. faces], Height = Height, Radius = Radius };

        static Face Put(Face face, Matrix4x4 place) => new()
        {
            Corners = [.. face.Corners.Select(corner => Vector3.Transform(corner, place))],
            Bone = 0, Piece = face.Piece, Color = face.Color, Shade = face.Shade, Openness = face.Openness, Slot = face.Slot,
        };
    }

    public static string PartOf(string bone) => s_parts[bone.TrimEnd('L', 'R')];

    static string PartOf(Face face) => PartOf(Rig.Joints[face.Bone].Name);

    /// <summary>Splits a character into the parts of its armour.</summary>
    public static IEnumerable<(string Part, Model Model)> Split(Model figure) => figure.Faces
        .GroupBy(PartOf)
        .OrderBy(part => part.Key, StringComparer.Ordinal)
        .Select(part => (part.Key, new Model { Rig = Rig, Faces = [.. part], Height = Height, Radius = Radius }));

    /// <summary>The most visible colours of an armour part from the front: one of its material, one of its fittings. Skin and hair don't count.</summary>
    public static Vector3[] VisibleColorsOf(string part, string name, int tier)
    {
        var places = Rig.Pose(Finish.Person.Pose);
        var faces = ModelOf(name, tier).Faces.ConvertAll(face =>
            (Face: face, Corners: Array.ConvertAll(face.Corners, corner => Vector3.Transform(corner, places[face.Bone]))));
        var scene = new RayScene(faces.Select(face => face.Corners));
        var colors = faces.Where(face => PartOf(face.Face) == part && !face.Face.IsBody)
            .GroupBy(face => (face.Face.Color, IsFitting: Tiers.IsFitting(face.Face.Piece.Color)))
            .OrderByDescending(same => same.Sum(face => Seen(face.Corners))).Select(same => same.Key).ToList();
        // OrderBy is stable, so the most visible colour of each kind stays first.
        var material = colors.OrderBy(color => color.IsFitting).First().Color;
        var others = colors.Where(color => color.Color != material).OrderByDescending(color => color.IsFitting);
        return [material, others.Select(color => color.Color).FirstOrDefault(material)];

        float Seen(Vector3[] corners)
        {
            var area = Face.FaceArea(corners);
            var centre = corners.Aggregate(Vector3.Zero, (sum, corner) => sum + corner) / corners.Length;
            var open = corners.Count(corner => !scene.Blocked(Vector3.Lerp(centre, corner, .6f) + Vector3.Normalize(area) * .002f, s_front, 9));
            return MathF.Max(0, Vector3.Dot(area, s_front)) * open / corners.Length;
        }
    }

    static JsonArray Bones(params string[] joints) => new([.. joints.Select(joint => JsonValue.Create(ModelFile.NameOf(joint)))]);

    // In character selection, the state depends on the kind of the weapon and its number of hands.
    static string StageStates() => string.Concat(ItemEntry.All.Where(item => item.Slot == ItemEntry.RightHand)
        .Select(weapon => $"Stage{weapon.Kind}_{weapon.Hands}\t{Motions.StanceOf(weapon)}\tloop\t\n").Distinct());

    // The states of all actions, with their clips from Actions.txt.
    public static string States()
    {
        var lines = new string[Actions];
        foreach (var words in Source.Words("Recipes/Actions.txt"))
        {
            var numbers = words[0];
            var clip = string.Join(' ', words[1..]);
            if (!Motions.All.TryGetValue(clip, out var motion))
                throw new FormatException($"Actions.txt: no clip {clip}");
            foreach (var range in numbers.Split(',').Select(part => part.Split('-').Select(int.Parse).ToArray()))
            {
                for (var state = range[0]; state <= range[^1]; state++)
                    lines[state] = $"Unk{state}\t{clip}\t{motion.Ending.ToString().ToLowerInvariant()}\t\n";
            }
        }
        return string.Concat(lines.Select((line, state) => line ?? throw new FormatException($"Actions.txt: action {state} has no clip")));
    }
}
