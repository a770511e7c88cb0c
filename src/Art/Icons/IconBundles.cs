/*
 * Builds the sprite atlases of items, skills, buffs and classes, and two contact sheets to look
 * them over. AddTo hands the book a callback for each bundle or sheet, and the callback builds its
 * atlas from scratch. Items, Tiles and Classes pair a sprite name with a look and a callback into
 * Drawing. The icon sheet runs the same three builders, so it shows what the bundles hold. Outfits
 * poses a model of each class beside the icons of its gear.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Art.Icons;

/// <summary>The icon atlases of items, skills, buffs and classes.</summary>
public static class IconBundles
{
    // Pixels on a 2160p screen, twice the size at 1080p.
    const int ItemSize = 96, SkillSize = 116, BuffSize = 72, ClassSize = 96;

    // All ids below these limits have an icon, with or without a row in Skills.txt or Buffs.txt.
    const int Skills = 2100, Buffs = 1024;

    /// <summary>
    /// Each pass of the foreach has its own group variable, so a callback keeps its number however
    /// late it runs.
    /// </summary>
    public static void AddTo(ArtBook book)
    {
        foreach (var group in Enumerable.Range(0, ItemLook.Groups))
            book.Add($"icon_item_v1_{group}", bundle => Items(group).WriteTo(bundle, $"Icons/Items/V1/Atlas_{group}"));
        book.Add("icon_skill", bundle => Tiles("skill", SkillSize, Skills, "{0}").WriteTo(bundle, "Icons/SkillsAtlas"));
        book.Add("icon_buff_v1", bundle => Tiles("buff", BuffSize, Buffs, "Buff_{0}").WriteTo(bundle, "Icons/Buff/V1/Atlas"));
        book.Add("icon_character_v1", bundle => Classes().WriteTo(bundle, "Icons/Characters/V1/Atlas"));
        book.AddSheet("outfits", Outfits);
        // The order of this list is the order of the blocks on the sheet, from top to bottom.
        book.AddSheet("icons", () => Sheet(
        [
            .. Enumerable.Range(0, ItemLook.Groups).Select(Items),
            Tiles("skill", SkillSize, Skills, "{0}"), Tiles("buff", BuffSize, Buffs, "Buff_{0}"), Classes(),
        ]));
    }

    /// <summary>
    /// Item ids are cut into groups of 512: group 3, index 5 is id 1541 and becomes Item_3_5.
    /// </summary>
    static Atlas Items(int group)
    {
        var atlas = new Atlas(ItemSize);
        for (var index = 0; index < ItemLook.GroupSize; index++)
        {
            // Look is a record struct, so ids with the same drawing, tint and tier give equal
            // values.
            var look = ItemLook.Of(group * ItemLook.GroupSize + index);
            atlas.Add($"Item_{group}_{index}", look, (canvas, place) => Drawing.Item(canvas, place, look.Drawing, look.Tint, look.Tier));
        }
        return atlas;
    }

    /// <summary>
    /// The kind picks both the table and the folder of the drawings. The name is a format string
    /// that receives the id.
    /// </summary>
    static Atlas Tiles(string kind, int size, int count, string name)
    {
        // Ids must be unique whole numbers, because int.Parse and ToDictionary throw otherwise.
        var rows = Source.Rows(kind == "skill" ? "Icons/Skills.txt" : "Icons/Buffs.txt")
            .ToDictionary(row => int.Parse(row[0]), row => new Look(row[1], row[2]));
        // The looks for ids without a row. With 10 of them, ids 1, 2 and 3 would take looks 7, 4
        // and 1. The table must not be empty: the fallback is worked out for ids with a row too,
        // and a remainder by zero throws.
        var known = rows.Values.Distinct().ToArray();
        var atlas = new Atlas(size);
        for (var id = 0; id < count; id++)
        {
            // An id without a row gets the look of another; the factor 7 varies neighbours.
            var look = rows.GetValueOrDefault(id, known[id * 7 % known.Length]);
            // Here the tint column names a school, and Drawing.Tile throws if Tints.txt has no
            // such school.
            atlas.Add(string.Format(name, id), look, (canvas, place) => Drawing.Tile(canvas, place, $"{kind}/{look.Drawing}", look.Tint));
        }
        return atlas;
    }

    /// <summary>A contact sheet of all different icons, each in a slot.</summary>
    static SKBitmap Sheet(IReadOnlyList<Atlas> atlases)
    {
        // Width of a slot, and the distance to the next one.
        const int Size = 60, Step = 66;
        const int Columns = 28;
        // Rounds up, as each atlas starts on a new row: 29 icons take two rows.
        var rows = atlases.Sum(atlas => (atlas.Count + Columns - 1) / Columns);
        var sheet = new SKBitmap(Columns * Step + 6, rows * Step + 6);
        using var canvas = new SKCanvas(sheet);
        canvas.Clear(new SKColor(0xFF16222B));
        using var ground = new SKPaint { Color = new SKColor(0xFF0E171E) };
        var top = 6;
        foreach (var atlas in atlases)
        {
            for (var i = 0; i < atlas.Count; i++)
            {
                // Icon 30 goes to column 2 of the atlas's second row, at x = 6 + 2 * 66 = 138.
                var place = SKRect.Create(6 + i % Columns * Step, top + i / Columns * Step, Size, Size);
                canvas.DrawRect(place, ground);
                // Shrinks the 60 pixel slot to 48 for the icon, so the ground has to be drawn
                // before this.
                place.Inflate(-6, -6);
                atlas.Draw(canvas, i, place);
            }
            // Must round as the sum of rows above does, or the blocks would overlap or run off the
            // sheet.
            top += (atlas.Count + Columns - 1) / Columns * Step;
        }
        return sheet;
    }

    /// <summary>A contact sheet of every class at every tier, beside the icons of its gear.</summary>
    static SKBitmap Outfits()
    {
        // Size of a figure's tile, and of the icons in it.
        const int Wide = 290, High = 330, Icon = 44;
        // Classes below one another. Six tiles across hold two such columns of three tiers, which
        // gives room for 14 classes.
        const int Rows = 7;
        // Height of a tile in world units.
        const float Span = 3.1f;
        var sheet = new SKBitmap(Wide * 6, High * Rows);
        using var canvas = new SKCanvas(sheet);
        canvas.Clear(new SKColor(0xFF24343F));
        for (var i = 0; i < People.ClassNames.Length * 3; i++)
        {
            var id = i / 3;
            var tier = i % 3 + 1;
            // For class id 8 at tier 2 this is (3 + 1) * 290 = 1160, and y is 330.
            var x = (id / Rows * 3 + tier - 1) * Wide;
            var y = id % Rows * High;
            var arms = Gear.WeaponsOf(id, tier);
            var worn = ItemEntry.All.Where(item => item.IsArmour && item.Tier == tier && item.Model == People.ClassNames[id]).OrderBy(item => item.Slot);
            // OfType drops an empty hand before Index counts, so the column of icons has no gap.
            foreach (var (place, item) in worn.Append(arms.Right).Append(arms.Left).OfType<ItemEntry>().Index())
            {
                var look = ItemLook.Of(item.Id);
                Drawing.Item(canvas, SKRect.Create(x + 2, y + 4 + place * (Icon + 2), Icon, Icon), look.Drawing, look.Tint, look.Tier);
            }
            var stage = new Stage().Add(People.ModelOf(People.ClassNames[id], tier), Matrix4x4.CreateRotationY(-.42f),
                Motions.All["idle"].PoseAt(0, People.Rig, People.Soles));
            var view = Matrix4x4.CreateLookAt(new(0, 2.2f, 6), new(0, 1.15f, 0), Vector3.UnitY);
            // The width in world units follows the pixels, 3.1 * 246 / 330 = 2.31, which keeps the
            // figure from being stretched.
            using var figure = stage.Draw(Wide - Icon, High, view, Matrix4x4.CreateOrthographic(Span * (Wide - Icon) / High, Span, .1f, 20));
            canvas.DrawBitmap(figure, x + Icon, y, SKSamplingOptions.Default);
        }
        return sheet;
    }

    static Atlas Classes()
    {
        // The position sets the sprite's number, so a new emblem belongs at the end: "pointed-hat"
        // is Class_1 and "split-mask" Class_14.
        string[] emblems =
        [
            "pointed-hat", "crested-helm", "drawn-bow", "burning-sword", "crown", "spirit-book", "fist",
            "lance-and-shield", "rune-ring", "crossed-blades", "long-gun", "sun-staff", "ringed-orb", "split-mask",
        ];
        var atlas = new Atlas(ClassSize);
        for (var i = 0; i < emblems.Length; i++)
        {
            // A copy for the callback, because all passes of a for loop share one i.
            var emblem = emblems[i];
            atlas.Add($"Class_{i + 1}", emblem, (canvas, place) => Drawing.Untinted(canvas, place, $"class/{emblem}"));
        }
        return atlas;
    }
}
