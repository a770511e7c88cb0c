/*
 * Registers the atlases of small icons and the logo. In most of them a sprite's number comes from
 * its position in a list, so reordering a list gives the game other pictures under the same names.
 * Row serves the lists of skill and buff drawings and repeats them up to a fixed count. Tasks and
 * item art go through Drawing.Item, while digits and sockets are drawn from shapes in code.
 * Several callbacks may share one bundle, as "built_in" shows.
 */
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>Icons beside texts and names: attributes, elements, gem sockets, tasks, upgrades; also the game's logo.</summary>
public static class SmallIcons
{
    /// <summary>
    /// The cell size of all atlases here except ItemArt, which uses 96.
    /// </summary>
    const int Size = 72;

    // Icons of the attributes in StatAttributes.xml, whose ids start at 1.
    static readonly string[] s_attributes =
    [
        "buff/strong-arm amber", "buff/winged-boot green", "buff/heart-plus red", "buff/rising-book violet", "buff/crown amber",
        "buff/heart-plus red", "buff/drop-plus blue", "buff/wing green", "buff/dome blue", "buff/quick-blade steel",
        "buff/star-up violet", "buff/evil-eye violet", "buff/shield-plus steel", "buff/sharp-eye red", "buff/clover green",
        "buff/quick-blade green", "buff/sharp-eye amber", "buff/quick-blade amber", "buff/sharp-eye green", "buff/star-up green",
        "buff/quick-blade red", "buff/broken-shield steel", "buff/renewal red", "buff/renewal blue", "buff/dome steel",
        "buff/thorns green", "buff/burning amber", "buff/shield-plus amber", "buff/rising-book violet", "buff/full-bag amber",
        "buff/horseshoe amber", "buff/winged-boot blue", "buff/flag red", "buff/flag blue", "buff/beast-mask red", "buff/star-up blue",
    ];

    /// <summary>
    /// Each entry is a drawing's path and a school, parted by a space. Row splits them.
    /// </summary>
    static readonly string[] s_elements = ["skill/fire red", "skill/wave blue", "skill/cracked-stone amber", "skill/tornado green", "skill/moon violet"];

    /// <summary>
    /// Numbered from 0, so "skill/shield-wall steel" is Upgrade_0, and again Upgrade_10 when the
    /// list of ten repeats.
    /// </summary>
    static readonly string[] s_arkUpgrades =
    [
        "skill/shield-wall steel", "skill/raised-sword red", "skill/sun amber", "skill/healing-light green", "skill/star-bubble blue",
        "skill/quake amber", "skill/dash blue", "skill/rune violet", "skill/banner red", "skill/arrow-rain green",
    ];

    // Icons of daily tasks and achievements, indexed by the icon number in QuestIcon.txt.
    static readonly string[] s_tasks =
    [
        "medallion", "fang", "star-gem", "chest", "banner", "scroll", "coins", "hourglass", "sword",
        "hammer", "linked-rings", "bell", "pickaxe", "map", "trophy",
    ];

    /// <summary>
    /// The position is the sprite's name, from "0" to "3".
    /// </summary>
    static readonly SKColor[] s_sockets = [SKColor.Parse("BF4B42"), SKColor.Parse("4F86D0"), SKColor.Parse("6FA154"), SKColor.Parse("F0A23A")];

    public static void AddTo(ArtBook book)
    {
        // The list has 36 entries for 64 sprites, so id 37 starts over with the strong arm.
        book.Add("icon_stats", bundle => Row(s_attributes, count: 64, "{0}", first: 1).WriteTo(bundle, "Icons/StatsAtlas"));
        book.Add("icon_upgrade", bundle => Row(s_arkUpgrades, count: 64, "Upgrade_{0}", first: 0, tile: true).WriteTo(bundle, "Icons/UpgradeAtlas"));
        // The count is the list's own length, so nothing repeats: the sprites are Element_1 to
        // Element_5.
        book.Add("built_in", bundle => Row(s_elements, s_elements.Length, "Element_{0}", first: 1, tile: true).WriteTo(bundle, "Elements"));

        // All item drawings by file name, for the menu and buttons: "open-book" becomes "OpenBook".
        book.Add("built_in", bundle =>
        {
            var atlas = new Atlas(96);
            // The atlas follows the folder: a new drawing gets its sprite without a change here.
            foreach (var drawing in Source.In("Icons/item").Select(Path.GetFileNameWithoutExtension).OfType<string>())
            {
                // Each part between hyphens needs at least one letter, because word[0] throws on
                // an empty one.
                var name = string.Concat(drawing.Split('-').Select(word => char.ToUpperInvariant(word[0]) + word[1..]));
                atlas.Add(name, drawing, (canvas, place) => Drawing.Item(canvas, place, drawing, ""));
            }
            atlas.WriteTo(bundle, "ItemArt");
        });

        // The game's logo, for the start screen and the window.
        book.Add("built_in", bundle =>
        {
            using var mark = new SKBitmap(312, 312);
            // The canvas is closed before the bitmap goes to the bundle.
            using (var canvas = new SKCanvas(mark))
                Drawing.Untinted(canvas, SKRect.Create(312, 312), "mark");
            bundle.Add("Mark.png", mark);
        });

        book.Add("dailies", bundle =>
        {
            var atlas = new Atlas(Size);
            for (var i = 0; i < s_tasks.Length; i++)
            {
                // Copied inside the loop, since the callback would otherwise read the shared i
                // after it has moved on.
                var drawing = s_tasks[i];
                atlas.Add($"T_{i}_Icon", drawing, (canvas, place) => Drawing.Item(canvas, place, drawing, ""));
            }
            atlas.WriteTo(bundle, "Icons/DailiesAtlas");
        });

        book.Add("achievements", bundle => Numbers().WriteTo(bundle, "Icons/AchievementsAtlas"));

        book.Add("icon_gem_socket", bundle =>
        {
            var atlas = new Atlas(Size);
            for (var i = 0; i < s_sockets.Length; i++)
            {
                // The callback keeps this colour, while the name and the second argument take the
                // value of i at once.
                var color = s_sockets[i];
                atlas.Add($"{i}", i, (canvas, place) => Socket(canvas, place, color));
            }
            atlas.WriteTo(bundle, "Icons/GemSocketAtlas");
        });
    }

    // Icons named by number. Drawings repeat, because servers may use more numbers.
    static Atlas Row(string[] drawings, int count, string name, int first, bool tile = false)
    {
        // The number in the name starts at first, but the list is read from 0. With first = 1,
        // sprite 1 shows entry 0.
        var atlas = new Atlas(Size);
        for (var i = 0; i < count; i++)
        {
            // The remainder wraps round the list, which therefore must not be empty.
            var look = drawings[i % drawings.Length];
            // The first word is the path below Icons, without ".svg"; the second must be a school
            // in Tints.txt.
            var words = look.Split(' ');
            atlas.Add(string.Format(name, i + first), look, (canvas, place) =>
            {
                // A tile has the school's gradient behind it; otherwise the background stays
                // transparent.
                if (tile)
                    Drawing.Tile(canvas, place, words[0], words[1]);
                else
                    Drawing.SkillIcon(canvas, place, words[0], words[1]);
            });
        }
        return atlas;
    }

    // Digits for an achievement's tier. Every ten tiers have another colour.
    static Atlas Numbers()
    {
        // Stroke paths, placed by the digit they stand for. They share a grid 22 units high, with
        // their points between 3 and 13 across and 3 and 19 down.
        string[] digits =
        [
            "M5 3H11L13 5V17L11 19H5L3 17V5Z", "M4 6L8 3V19M4 19H12", "M3 6L5 3H11L13 5V9L3 19H13",
            "M3 5L5 3H11L13 5V9L11 11H7M11 11L13 13V17L11 19H5L3 17", "M10 19V3L3 14H13",
            "M13 3H4L3 10H10L13 12V17L11 19H5L3 17", "M12 3H7L3 8V17L5 19H11L13 17V12L11 10H3", "M3 3H13L7 19",
            "M5 3H11L13 5V9L11 11H5L3 9V5ZM5 11L3 13V17L5 19H11L13 17V13L11 11", "M4 19H9L13 14V5L11 3H5L3 5V10L5 12H13",
        ];
        // One colour for each ten. With ten digits each, this makes 100 sprites, from T1_0 to
        // T10_9.
        string[] metals = ["C6714A", "D5DDDE", "FFB347", "A6DB6E", "83B5EE", "BBA3F7", "F08FC0", "E8735C", "FBE7A3", "5FF0DC"];
        var atlas = new Atlas(Size);
        for (var ten = 0; ten < metals.Length; ten++)
        {
            for (var digit = 0; digit < digits.Length; digit++)
            {
                var shape = digits[digit];
                var metal = SKColor.Parse(metals[ten]);
                // Only the name counts tens from 1; the pair beside it counts from 0 and differs
                // for each sprite.
                atlas.Add($"T{ten + 1}_{digit}", (ten, digit), (canvas, place) =>
                {
                    using var path = SKPath.ParseSvgPathData(shape);
                    // The width is in grid units and grows with the canvas: 2.8 becomes about 9
                    // pixels in a cell of 72.
                    using var paint = new SKPaint { IsAntialias = true, Color = metal, Style = SKPaintStyle.Stroke, StrokeWidth = 2.8f, StrokeMiter = 8 };
                    // The shift comes before the scale, so it is in pixels. In a cell of 72 it is
                    // 10, which puts the digit between about 20 and 53, centred like its height.
                    canvas.Translate(place.Left + place.Width * .14f, place.Top);
                    canvas.Scale(place.Height / 22);
                    canvas.DrawPath(path, paint);
                });
            }
        }
        return atlas;
    }

    // An empty gem socket, in the colour of the gems that fit.
    static void Socket(SKCanvas canvas, SKRect place, SKColor color)
    {
        // The lozenges go from large to small, each covering the middle of the last: dark rim,
        // coloured ring, dark hole and a faint glint. In another order the larger ones would hide
        // the rest.
        using var paint = new SKPaint { IsAntialias = true };
        Lozenge(.46f, SKColor.Parse("0B1217"));
        Lozenge(.42f, color);
        Lozenge(.3f, SKColor.Parse("0E171E"));
        Lozenge(.12f, color.WithAlpha(150));

        // The reach runs from the centre to a corner, as a part of the cell's width. It has to
        // stay below .5: at .46 a cell of 72 keeps about 3 pixels free on each side.
        void Lozenge(float reach, SKColor fill)
        {
            var x = place.MidX;
            var y = place.MidY;
            var r = reach * place.Width;
            using var shape = new SKPathBuilder();
            shape.AddPoly([new(x, y - r), new(x + r, y), new(x, y + r), new(x - r, y)], true);
            using var path = shape.Detach();
            // All four share the paint, so the colour is set anew before each is drawn.
            paint.Color = fill;
            canvas.DrawPath(path, paint);
        }
    }
}
