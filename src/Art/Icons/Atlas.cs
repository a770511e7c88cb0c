/*
 * Collects named drawings and lays them out in a nearly square grid. Add only stores a drawing;
 * WriteTo runs them all into one PNG and writes a table of each name's corner and size. Both take
 * positions from CornerOf, so table and image agree.
 */
using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>Packs square icons of one size into an image. Names with equal looks share an icon.</summary>
public sealed class Atlas(int cell)
{
    // Pixels between the icons, so that they don't bleed into each other when the image is scaled down.
    const int Gap = 4;

    readonly Dictionary<object, int> _indexOfLook = [];
    readonly List<Action<SKCanvas, SKRect>> _drawings = [];
    readonly List<(string Name, int Index)> _names = [];

    /// <summary>The number of different icons.</summary>
    public int Count => _drawings.Count;

    public void Add(string name, object look, Action<SKCanvas, SKRect> draw)
    {
        // Looks are compared by Equals and GetHashCode. The first drawing for a look is kept, and
        // later ones are ignored.
        if (!_indexOfLook.TryGetValue(look, out var index))
        {
            index = _drawings.Count;
            _indexOfLook.Add(look, index);
            _drawings.Add(draw);
        }
        _names.Add((name, index));
    }

    public void WriteTo(Bundle bundle, string path)
    {
        using var image = Draw();
        bundle.Add(path + ".png", image);

        var table = new StringBuilder();
        foreach (var (name, index) in _names)
        {
            var (x, y) = CornerOf(index);
            table.Append(CultureInfo.InvariantCulture, $"{name}\t{x}\t{y}\t{cell}\t{cell}\n");
        }
        bundle.Add(path + ".atlas.tsv", table.ToString());
    }

    public void Draw(SKCanvas canvas, int index, SKRect place) => _drawings[index](canvas, place);

    SKBitmap Draw()
    {
        var columns = Columns;
        var rows = (_drawings.Count + columns - 1) / columns;
        var image = new SKBitmap(columns * (cell + Gap) + Gap, rows * (cell + Gap) + Gap);
        using var canvas = new SKCanvas(image);
        for (var i = 0; i < _drawings.Count; i++)
        {
            var (x, y) = CornerOf(i);
            canvas.Save();
            // Keeps a drawing that overshoots its cell out of the gap and the neighbours.
            canvas.ClipRect(SKRect.Create(x, y, cell, cell));
            _drawings[i](canvas, SKRect.Create(x, y, cell, cell));
            canvas.Restore();
        }
        return image;
    }

    /// <summary>
    /// Depends on the number of icons, so corners shift as icons are added: 9 icons give 3 columns,
    /// 10 give 4. Call WriteTo after the last Add.
    /// </summary>
    int Columns => Math.Max(1, (int)Math.Ceiling(Math.Sqrt(_drawings.Count)));

    (int X, int Y) CornerOf(int index) => (Gap + index % Columns * (cell + Gap), Gap + index / Columns * (cell + Gap));
}
