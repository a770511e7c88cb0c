/*
 * Lays out picture, name, badge, name and picture once in the constructor, then tints the two
 * halves over the tile's own drawing whenever it is painted.
 */
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>A row with two opponents: the left one on blue, the right one on red.</summary>
public class Versus : Tile
{
    /// <param name="left">An emblem or a portrait, like <paramref name="right"/>.</param>
    public Versus(string first, string second, Element? left = null, Element? right = null)
    {
        Height = 63;
        Padding = (Theme.WideGap, 0);
        // The order here is the order on screen. A missing picture stays in the array as null
        // until `OfType` below drops it, so the row gets three to five children.
        Element?[] parts =
        [
            left,
            First = new Label(first) { Look = Look.Name.In(Theme.PartyName), Lines = 1, IsPlainText = true, Grow = 1 },
            new Badge(42) { Icon = Icon.Daggers, Edge = Theme.LineHigh },
            Second = new Label(second) { Look = Look.Name.In(Theme.MonsterName), Lines = 1, IsPlainText = true, Grow = 1, TextAlign = Align.End },
            right,
        ];
        Add(new Row { Gap = Theme.WideGap, Children = [.. parts.OfType<Element>()] });
    }

    public Label First { get; }
    public Label Second { get; }

    protected override void Draw(Painter painter)
    {
        base.Draw(painter);
        DrawSides(painter, Box);
    }

    public static void DrawSides(Painter painter, SKRect box)
    {
        var blue = Theme.Hex(0x20365A);
        var red = Theme.Hex(0x5E2322);
        // Each colour fades out towards `MidX`, so the halves meet without a hard edge: in a box
        // from 0 to 200, blue covers 0 to 100 and red 100 to 200.
        painter.Fill(box with { Right = box.MidX }, blue, blue.Transparent(), Theme.Corner, across: true);
        painter.Fill(box with { Left = box.MidX }, red.Transparent(), red, Theme.Corner, across: true);
    }
}
