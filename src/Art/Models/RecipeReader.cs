/*
 * Turns the text of a recipe file into Recipe objects, keyed by name. Read walks through the
 * lines, remembers the recipe begun last and hands its lines to ReadLine, which stores a joint,
 * colours, a piece or a setting. ReadPiece takes the fixed words of a piece by position and then
 * applies its options. The helpers simply throw on bad input; Read catches the expected kinds of
 * exception and adds the file, the line number and the text.
 */
using System.Globalization;
using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>Reads recipe files. "# name" begins a recipe, "//" a comment; every other line is a piece, a joint, colours or a word with values.</summary>
public static class RecipeReader
{
    static readonly char[] s_blank = [' ', '\t'];

    /// <summary>The recipes of a file in src/Art/Recipes, by name.</summary>
    public static Dictionary<string, Recipe> Load(string file) => Read(Source.Read("Recipes/" + file), file);

    /// <summary>
    /// The file name serves only for error messages. A name that occurs twice makes recipes.Add
    /// throw, which is reported like a syntax error.
    /// </summary>
    public static Dictionary<string, Recipe> Read(string text, string file)
    {
        var recipes = new Dictionary<string, Recipe>();
        Recipe? recipe = null;
        var number = 0;
        // Trim also removes the carriage return of Windows line ends.
        foreach (var line in text.Split('\n').Select(line => line.Trim()))
        {
            // Counts before blank lines and comments are skipped, so that the number matches the
            // one in an editor, from 1.
            number++;
            try
            {
                // Comments must fill their line; after a piece, "//" would be read as an unknown
                // option.
                if (line.Length == 0 || line.StartsWith("//"))
                    continue;
                if (line[0] == '#')
                {
                    recipe = new Recipe(line[1..].Trim());
                    recipes.Add(recipe.Name, recipe);
                    continue;
                }
                ReadLine(recipe ?? throw new FormatException("a line before the first name"), line.Split(s_blank, StringSplitOptions.RemoveEmptyEntries));
            }
            catch (Exception e) when (e is FormatException or ArgumentException or IndexOutOfRangeException)
            {
                // Too few words or numbers surface as IndexOutOfRangeException, so the parsing
                // methods need no length checks of their own.
                throw new FormatException($"{file}, line {number}: {e.Message} in \"{line}\"", e);
            }
        }
        return recipes;
    }

    /// <summary>
    /// The order of the tests matters: "bone" and the colour words come first, then pieces, which
    /// need nine words and a known shape second. Everything else becomes a setting, including a
    /// line whose shape word is unknown. Colours for a tier get its digit appended to the role, so
    /// "color3 main" is stored as "main3".
    /// </summary>
    static void ReadLine(Recipe recipe, string[] words)
    {
        if (words[0] == "bone")
        {
            var turn = Triple(Option(words, "r") ?? "0,0,0");
            var size = Number(Option(words, "size") ?? "1");
            recipe.Joints.Add(new Joint(words[1], words[2], new Vector3(Number(words[3]), Number(words[4]), Number(words[5])), turn, size));
        }
        else if (words[0] is "color" or "color1" or "color2" or "color3")
        {
            // "color3 main" is for gear tier 3 only.
            foreach (var (role, color) in Palette.Pairs(string.Join(' ', words.Skip(1))))
                recipe.Colors[role + words[0]["color".Length..]] = color;
        }
        else if (words.Length >= 9 && ReadShape(words[1]) is (var shape, var sides))
        {
            var piece = ReadPiece(words, shape, sides);
            // "skin>leather" changes colour from tier 2 on.
            if (piece.Color.Split('>') is [var plain, var fine])
            {
                // Both halves share their geometry. This overrides a U option for the plain half,
                // and FromTier = 2 overrides a T option for the fine one.
                recipe.Pieces.Add(piece with { Color = plain, ToTier = 1 });
                piece = piece with { Color = fine, FromTier = 2 };
            }
            recipe.Pieces.Add(piece);
        }
        else
        {
            // A later line with the same first word replaces the earlier one. "keep head hair" is
            // stored as keep with the values head and hair.
            recipe.Settings[words[0]] = words[1..];
        }
    }

    /// <summary>
    /// Expects at least nine words, which ReadLine has checked: bone, shape, three for size, three
    /// for position, colour. Options apply from left to right, so the last one wins.
    /// </summary>
    static Piece ReadPiece(string[] words, Shape shape, int sides)
    {
        var piece = new Piece(words[0], shape, sides,
            new Vector3(Number(words[2]), Number(words[3]), Number(words[4])),
            new Vector3(Number(words[5]), Number(words[6]), Number(words[7])), words[8]);
        // Horns end in a point by default. This must precede the options, so that "t=" can still
        // change it.
        if (shape == Shape.Horn)
            piece = piece with { Taper = Vector2.Zero };

        foreach (var option in words.Skip(9))
        {
            // The text after "x=". Min keeps one-letter options such as "m" from slicing past
            // their end.
            var value = option[Math.Min(2, option.Length)..];
            piece = option switch
            {
                "m" => piece with { Mirrored = true },
                "c=0" => piece with { NearCap = false, FarCap = false },
                "c=n" => piece with { FarCap = false },
                "c=f" => piece with { NearCap = false },
                ['T', var tier] => piece with { FromTier = tier - '0' },
                ['U', var tier] => piece with { ToTier = tier - '0' },
                ['t', '=', ..] => piece with { Taper = Pair(value) },
                ['s', '=', ..] => piece with { Shift = Pair(value) },
                ['r', '=', ..] => piece with { Turn = Triple(value) },
                ['g', '=', ..] => piece with { Glow = Number(value) },
                ['b', '=', ..] => piece with { Bend = Number(value) },
                ['k', '=', ..] => piece with { Segments = int.Parse(value) },
                ['o', '=', ..] when Shapes.Outlines.ContainsKey(value) => piece with { Outline = value },
                _ => throw new FormatException($"unknown option {option}"),
            };
        }
        // Checked after the options because the outline is itself one; Shapes.Plate looks it up by
        // name.
        if (shape == Shape.Plate && piece.Outline == "") throw new FormatException("a plate needs an outline");
        return piece;
    }

    /// <summary>
    /// The digit is the number of sides, so "p6" is a prism with six, and "p12" is no shape because
    /// the pattern allows one digit. Plate, hull and keel have 0 because their builders don't use
    /// Sides. Null sends the line on to the settings.
    /// </summary>
    static (Shape, int)? ReadShape(string word) => word switch
    {
        "box" => (Shape.Box, 4),
        "panel" => (Shape.Panel, 4),
        "plate" => (Shape.Plate, 0),
        "hull" => (Shape.Hull, 0),
        "keel" => (Shape.Keel, 0),
        "horn" => (Shape.Horn, 4),
        ['h', 'o', 'r', 'n', var sides] when char.IsDigit(sides) => (Shape.Horn, sides - '0'),
        ['p', var sides] when char.IsDigit(sides) => (Shape.Prism, sides - '0'),
        ['g', var sides] when char.IsDigit(sides) => (Shape.Gem, sides - '0'),
        ['b', var sides] when char.IsDigit(sides) => (Shape.Bulb, sides - '0'),
        ['d', var sides] when char.IsDigit(sides) => (Shape.Dome, sides - '0'),
        _ => null,
    };

    /// <summary>
    /// The invariant culture reads "0.5" alike on every machine. Commas are rejected here, as they
    /// separate the numbers in Triple and Pair.
    /// </summary>
    public static float Number(string text) => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture);

    /// <summary>The value of the word "name=value", or null.</summary>
    public static string? Option(string[] words, string name) => Array.Find(words, word => word.StartsWith(name + "="))?[(name.Length + 1)..];

    /// <summary>
    /// Fewer than three numbers throw, which Read reports; further ones are ignored.
    /// </summary>
    static Vector3 Triple(string text)
    {
        var parts = text.Split(',');
        return new Vector3(Number(parts[0]), Number(parts[1]), Number(parts[2]));
    }

    /// <summary>Parses two numbers, or one that counts for both.</summary>
    public static Vector2 Pair(string text)
    {
        // parts[^1] is also the first part if there is no comma: "0.5" gives (0.5, 0.5) and "1,0"
        // gives (1, 0).
        var parts = text.Split(',');
        return new Vector2(Number(parts[0]), Number(parts[^1]));
    }
}
