/*
 * Turns the lines of a recipe text into the things, roads, water, areas and marks of one map or
 * backdrop. Load passes the file's words to Read line by line, and the first word of a line picks
 * what the rest of it becomes. Lines share state and run from top to bottom: an origin line moves
 * and turns the coordinates of those after it, through Place and Yaw, while wayside and wilds fit
 * scenes around what has been added so far. A scene is itself a list of lines that goes through
 * the same Read, with its own origin, rotation and mirroring until it ends.
 */
using System.Numerics;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Places;

/// <summary>The plan of a map or backdrop, read from a text file. Terrain and plants are generated from it.</summary>
public sealed partial class Plan
{
    public string Name { get; private set; } = "";
    public string Weather { get; private set; } = "";

    /// <summary>The height of the rolling hills.</summary>
    public float Hills { get; private set; }

    /// <summary>The height of each step of the plateaus.</summary>
    public float Plateaus { get; private set; }

    /// <summary>How much of the ground is sand.</summary>
    public float Dunes { get; private set; }

    /// <summary>The camera of a backdrop; null for a map.</summary>
    public BackdropCamera? BackdropCamera { get; private set; }

    public string Music { get; private set; } = "";
    public List<AmbientSound> AmbientSounds { get; } = [];
    /// <summary>
    /// Hulks, bunting and crops are expanded into single spots here. TryAddSight looks each of them
    /// up in Thing.All to see whether it blocks a scene.
    /// </summary>
    public List<Spot> Spots { get; } = [];

    /// <summary>The first mark of a map is where players arrive.</summary>
    public List<Mark> Marks { get; } = [];

    /// <summary>
    /// The points of creeks, paths and streets have been through Smooth, so they lie about half a
    /// cell apart. TryAddSight relies on this: it measures the distance to the points only, not to
    /// the lines between them.
    /// </summary>
    public List<Line> Creeks { get; } = [];
    public List<Line> Paths { get; } = [];
    public List<Line> Streets { get; } = [];
    public List<Disc> Flats { get; } = [];
    public List<Disc> Bluffs { get; } = [];
    public List<Patch> Patches { get; } = [];
    public List<Disc> Ponds { get; } = [];
    public List<Disc> Squares { get; } = [];
    /// <summary>
    /// Besides the clearing lines, each hulk adds one, which keeps later scenes out of the wreck.
    /// </summary>
    public List<Disc> Clearings { get; } = [];
    public List<Disc> Havens { get; } = [];
    public List<Field> Crops { get; } = [];
    public List<Spot> Decals { get; } = [];
    public List<Spot> Effects { get; } = [];
    public List<Growth> Growths { get; } = [];

    // The origin of the coordinates that are being read.
    Vector2 _origin;

    // The rotation of the axes in degrees. At -45, x points right and z up on the screen.
    float _turn;

    // -1 while a mirrored sight is read.
    int _mirror = 1;

    public static Plan Load(string file)
    {
        var plan = new Plan();
        plan.Read(Source.Words("Recipes/" + file), file);
        return plan;
    }

    void Read(IEnumerable<string[]> lines, string file)
    {
        foreach (var line in lines)
        {
            try
            {
                Read(line);
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException)
            {
                // A line with too few words fails with an IndexOutOfRangeException, so that counts
                // as a format error too. Scenes are read from within a wayside or wilds line, so
                // an error in one is wrapped twice: with the scene's name and line, then with
                // those of the file.
                throw new FormatException($"{file}: {e.Message} in \"{string.Join(' ', line)}\"", e);
            }
        }
    }

    void Read(string[] words)
    {
        switch (words[0])
        {
            case "map":
                Name = words[1];
                Weather = words[3];
                break;
            case "land":
                Hills = Number(words[1]);
                Plateaus = Number(words[2]);
                break;
            case "origin":
                // "origin" alone returns to the map's own coordinates.
                var isGiven = words.Length >= 4;
                // These numbers don't go through Place, so an origin is measured from the middle
                // of the map's own axes and never adds to the one before it.
                _origin = isGiven ? new Vector2(Number(words[1]), Number(words[2])) : default;
                _turn = isGiven ? Number(words[3]) : 0;
                break;
            case "dunes": Dunes = Number(words[1]); break;
            case "eye": BackdropCamera = new BackdropCamera(Point(words[1]), Point(words[2]), Number(words[3]), Number(words[4])); break;
            case "music": Music = words[1]; break;
            case "air":
                // With two corners the sound belongs to a rectangle and also plays in havens.
                // Without them both corners stay equal, which is what IsEverywhere tests, and a
                // last word "battle" silences it in havens.
                AmbientSounds.Add(words.Length > 3
                    ? new AmbientSound(words[1], false, Place(words[2]), Place(words[3]))
                    : new AmbientSound(words[1], words[^1] == "battle", default, default));
                break;
            case "flat": Flats.Add(Disc()); break;
            case "bluff": Bluffs.Add(Disc()); break;
            case "patch": Patches.Add(new Patch(Place(words[2]), Number(words[3]), Material(words[1]), words.ElementAtOrDefault(4))); break;
            case "room": Rooms.Add(Disc()); break;
            // Only roads that were read before this line are lined with scenes, and only what was
            // read before it is kept free. The same goes for wilds, so both belong after the lines
            // they must respect.
            case "wayside": LineRoads(Number(words[1]), words[2].Split(','), words[3].Split(',')); break;
            case "wilds": FillWilds(Number(words[1]), words[2].Split(',')); break;
            case "rug": LayRug(Spot()); break;
            case "pond": Ponds.Add(Disc()); break;
            case "square": Squares.Add(Disc()); break;
            case "clearing": Clearings.Add(Disc()); break;
            case "haven": Havens.Add(Disc()); break;
            case "crops": Sow(Field(Place(words[2])), words[1]); break;
            case "creek": Creeks.Add(Curve()); break;
            case "path": Paths.Add(Curve()); break;
            case "street": Streets.Add(Curve()); break;
            case "mark": Marks.Add(Mark(Place(words[2]))); break;
            case "decal": Decals.Add(Spot()); break;
            case "effect": Effects.Add(Spot()); break;
            case "put": CurrentSpots.Add(Spot()); break;
            case "row": CurrentSpots.AddRange(Row(Number(words[2]), first: 3)); break;
            case "hulk": Spots.AddRange(Hulk()); break;
            case "bunting": Spots.AddRange(Bunting()); break;
            case "grow": Growths.Add(Growth()); break;
            // Growth takes words[3] as the kind of place, but here it is the middle of the ring,
            // so Where is replaced. "strew Stone 20 5,5 3 8" scatters 20 stones between 3 and 8
            // cells from 5,5.
            case "strew": Growths.Add(Growth() with { Where = "ring", Ring = new Disc(Place(words[3]), Radius: Number(words[5]), Value: Number(words[4])) }); break;
            default: ReadRareWord(words); break;
        }

        Vector3 Point(string text)
        {
            // The height comes last in the text but is Y in the vector: without an origin, "3,5,2"
            // becomes (3, 2, 5). Only the other two numbers are moved and turned.
            var at = Place(text);
            var height = Number(text.Split(',')[2]);
            return new Vector3(at.X, height, at.Y);
        }

        Disc Disc() => new(Place(words[1]), Number(words[2]), words.Length > 3 ? Number(words[3]) : 0);

        Field Field(Vector2 at) => new(at, new Vector2(Number(words[3]), Number(words[4])), Yaw(words, 5, at));

        Mark Mark(Vector2 at) => new(words[1], at, Yaw(words, 3, at), words.Length > 4 ? Number(words[4]) : 0);

        Line Curve() => new(Number(words[1]), Smooth([.. words.Skip(2).Select(Place)]));

        Spot Spot()
        {
            var at = Place(words[2]);
            // Seats snap to the middle of their cell, so 3.2 becomes 3.5 and -0.3 becomes -0.5.
            // This comes before Yaw, so that a seat with a ">" target faces it from where it
            // really stands. Names that Thing.All doesn't have pass unchanged, which lets a rug
            // line put the name of its mark here.
            if (Thing.All.GetValueOrDefault(words[1]) is { IsSeat: true })
                at = new(MathF.Floor(at.X) + .5f, MathF.Floor(at.Y) + .5f);
            return Options(new Spot(words[1], at, Yaw(words, 3, at)), words);
        }

        // "row Fence 2.1 0,0 8,0 8,6": a fence about every 2.1 cells along the line, facing across it. Its points start at words[first].
        IEnumerable<Spot> Row(float step, int first)
        {
            var points = words.Skip(first).TakeWhile(word => !word.Contains('=')).Select(Place).ToArray();
            for (var i = 0; i + 1 < points.Length; i++)
            {
                var from = points[i];
                var to = points[i + 1];
                // The step is stretched or squeezed to fill each stretch evenly, with at least one
                // piece. For 8 cells and a step of 2.1, 3.8 rounds to 4 pieces, and the .5 below
                // centres them at 1, 3, 5 and 7.
                var count = Math.Max(1, (int)MathF.Round(Vector2.Distance(from, to) / step));
                for (var k = 0; k < count; k++)
                {
                    var along = Vector2.Normalize(to - from);
                    yield return Options(new Spot(words[1], Vector2.Lerp(from, to, (k + .5f) / count), Degrees(new Vector2(along.Y, -along.X))), words);
                }
            }
        }

        // "hulk 9 0,0 30 1.2": nine pairs of a wreck's ribs, which lean towards each other. Some are missing at random.
        IEnumerable<Spot> Hulk()
        {
            var count = int.Parse(words[1]);
            var at = Place(words[2]);
            var yaw = Yaw(words, 3, at);
            var breadth = words.Length > 4 ? Number(words[4]) : 1;
            Clearings.Add(new Disc(at, count * .6f * breadth, 0));
            var (sin, cos) = MathF.SinCos(yaw * MathF.PI / 180);
            for (var i = 0; i < count; i++)
            {
                var along = (i + .5f) / count * 2 - 1;
                // Ribs shrink towards both ends along a half ellipse. With nine pairs and a
                // breadth of 1, the middle pair has a size of 1.06 and the outermost, where along
                // is .89, about .84.
                var size = (.66f + .4f * MathF.Sqrt(1 - along * along)) * breadth;
                for (var side = -1; side <= 1; side += 2)
                {
                    // The gaps depend only on the rib, the side and the whole part of the wreck's
                    // x, so a plan looks the same each time it is loaded.
                    if (Noise.Hash(i, side, (int)at.X) < .16f)
                        continue;
                    var across = side * 2.3f * size;
                    var ahead = along * count * .88f * breadth;
                    var offset = new Vector2(across * cos + ahead * sin, ahead * cos - across * sin);
                    yield return new Spot("HullRib", at + offset, yaw - side * 90) { Scale = size };
                }
            }
        }

        // "bunting 3 -4,6 4,6": small flags on a rope that sags by a tenth of its length.
        IEnumerable<Spot> Bunting()
        {
            string[] colors = ["#ead9b2", "#3b7488", "#e3b04c", "#cf5340"];
            // Row names its spots after words[1], which is the height of the rope here, so Thing
            // is replaced below. The array is needed because the number of flags must be known
            // before the first one is placed.
            var flags = Row(step: .62f, first: 2).ToArray();
            var sag = .1f * Vector2.Distance(Place(words[2]), Place(words[3]));
            return flags.Select((flag, i) => (Flag: flag, Along: (i + .5f) / flags.Length, Color: colors[i % 4]))
                .Select(flag => flag.Flag with { Thing = "Bunting", Lift = Number(words[1]) - sag * 4 * flag.Along * (1 - flag.Along), A = flag.Color });
        }

        Growth Growth()
        {
            var size = Option(words, "s")?.Split(',') ?? ["1", "1"];
            var colors = Option(words, "A")?.Split(',') ?? ["-"];
            var clump = Option(words, "c") ?? "1";
            return new Growth(words[1], int.Parse(words[2]), words[3], Number(size[0]), Number(size[^1]), colors, int.Parse(clump));
        }
    }

    /// <summary>
    /// The numbers carry meaning beyond telling materials apart: Patch.IsBarren keeps wild grass
    /// off anything above 1.
    /// </summary>
    static int Material(string word) => word switch
    {
        "grass" or "snow" => 0,
        "earth" => 1,
        "rock" or "paving" or "boards" => 2,
        "sand" or "ice" => 3,
        _ => throw new FormatException($"unknown ground {word}"),
    };

    // "rug Smith 7,-2 205 A=#cf5340": a merchant's mark, with a rug under it.
    void LayRug(Spot spot)
    {
        Marks.Add(new Mark(spot.Thing, spot.Position, spot.Yaw, 0));
        // The rug keeps the colours and rotation of the line, but its scale is fixed, so an "s="
        // option has no effect.
        Decals.Add(spot with { Thing = "rug", Scale = 2.2f });
    }

    // Plants stand in slightly uneven rows.
    void Sow(Field field, string plant)
    {
        Crops.Add(field);
        var (sin, cos) = MathF.SinCos(field.Yaw * MathF.PI / 180);
        // Rows and plants are laid out around the field's middle and turned afterwards. A field 4
        // deep has rows at -1.4, -.25 and .9; one no deeper than .9 stays empty.
        for (var row = .6f - field.Size.Y / 2; row < field.Size.Y / 2 - .3f; row += 1.15f)
        {
            for (var along = .5f - field.Size.X / 2; along < field.Size.X / 2 - .3f; along += .8f)
            {
                // One number decides everything about a plant: whether it is missing, how far it
                // is shifted, its rotation and its size. Changing the seed therefore changes the
                // whole field.
                var chance = Noise.Hash((int)(along * 10), (int)(row * 10), (int)field.Position.X);
                if (chance < .08f)
                    continue;
                var x = along + .2f * chance;
                var z = row + .2f * chance;
                Spots.Add(new Spot(plant, field.Position + new Vector2(x * cos + z * sin, z * cos - x * sin), 360 * chance) { Scale = .85f + .35f * chance });
            }
        }
    }

    static Spot Options(Spot spot, string[] words)
    {
        // Options may stand anywhere in the line, since they are known by the "=" after a single
        // letter. If one is repeated, the last counts.
        foreach (var word in words.Where(word => word.Length > 2 && word[1] == '='))
        {
            spot = word[0] switch
            {
                's' => spot with { Scale = Number(word[2..]) },
                'h' => spot with { Height = Number(word[2..]) },
                'y' => spot with { Lift = Number(word[2..]) },
                'A' => spot with { A = word[2..] },
                'B' => spot with { B = word[2..] },
                _ => throw new FormatException($"unknown option {word}"),
            };
        }
        return spot;
    }

    // A yaw in degrees, or a point to look at: ">0,0".
    float Yaw(string[] words, int index, Vector2 from)
    {
        if (words.Length <= index || words[index].Contains('='))
            return _turn;
        // A target has already been mirrored and turned by Place, so its direction is final. A
        // plain number still needs both: in a mirrored scene with a turn of -45, 30 becomes -75.
        return words[index][0] == '>' ? Degrees(Place(words[index][1..]) - from) : Number(words[index]) * _mirror + _turn;
    }

    Vector2 Place(string text)
    {
        var parts = text.Split(',');
        // Mirroring must come before the rotation, so that it swaps left and right along the
        // scene's own x axis. At a turn of -45, "1,0" then lands at about .71,.71 from the origin.
        var x = Number(parts[0]) * _mirror;
        var z = Number(parts[1]);
        var (sin, cos) = MathF.SinCos(_turn * MathF.PI / 180);
        return _origin + new Vector2(x * cos + z * sin, z * cos - x * sin);
    }

    /// <summary>
    /// X comes first on purpose: a yaw of 0 looks along z and 90 along x, which matches the
    /// rotation in Place.
    /// </summary>
    static float Degrees(Vector2 direction) => MathF.Atan2(direction.X, direction.Y) * 180 / MathF.PI;

    // A Catmull-Rom curve through the points, divided into steps of half a cell.
    static Vector2[] Smooth(Vector2[] points)
    {
        var curve = new List<Vector2>();
        for (var i = 0; i + 1 < points.Length; i++)
        {
            // At the ends of the line, the end point stands in for the neighbour it lacks.
            var before = points[Math.Max(0, i - 1)];
            var from = points[i];
            var to = points[i + 1];
            var after = points[Math.Min(points.Length - 1, i + 2)];
            var steps = Math.Max(1, (int)(Vector2.Distance(from, to) * 2));
            // The end of each stretch is left out because the next one starts with it; only the
            // last point is added after the loop. A line without points fails there and is
            // reported by Read.
            for (var k = 0; k < steps; k++)
            {
                var t = (float)k / steps;
                curve.Add(.5f * (2 * from + (to - before) * t + (2 * before - 5 * from + 4 * to - after) * t * t
                    + (3 * from - before - 3 * to + after) * t * t * t));
            }
        }
        curve.Add(points[^1]);
        return [.. curve];
    }
}
