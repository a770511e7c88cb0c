using System.Globalization;
using System.Text;
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>Square pictures of one size on one sheet. Names that ask for the same look share a place.</summary>
public sealed class Atlas(int cell)
{
    // Room between the pictures, so that none bleeds into its neighbour when the sheet is drawn smaller.
    const int Gap = 4;

    readonly Dictionary<object, int> _places = [];
    readonly List<Action<SKCanvas, SKRect>> _drawings = [];
    readonly List<(string Name, int Place)> _names = [];

    /// <summary>How many different pictures there are.</summary>
    public int Count => _drawings.Count;

    public void Add(string name, object look, Action<SKCanvas, SKRect> draw)
    {
        if (!_places.TryGetValue(look, out var place))
        {
            _places.Add(look, place = _drawings.Count);
            _drawings.Add(draw);
        }
        _names.Add((name, place));
    }

    public void WriteTo(Bundle bundle, string path)
    {
        using var picture = Draw();
        bundle.Add(path + ".png", picture);

        var table = new StringBuilder();
        foreach (var (name, place) in _names)
        {
            var (x, y) = CornerOf(place);
            table.Append(CultureInfo.InvariantCulture, $"{name}\t{x}\t{y}\t{cell}\t{cell}\n");
        }
        bundle.Add(path + ".atlas.tsv", table.ToString());
    }

    public void Draw(SKCanvas canvas, int picture, SKRect place) => _drawings[picture](canvas, place);

    SKBitmap Draw()
    {
        var columns = Columns;
        var rows = (_drawings.Count + columns - 1) / columns;
        var picture = new SKBitmap(columns * (cell + Gap) + Gap, rows * (cell + Gap) + Gap);
        using var canvas = new SKCanvas(picture);
        for (var i = 0; i < _drawings.Count; i++)
        {
            var (x, y) = CornerOf(i);
            canvas.Save();
            canvas.ClipRect(SKRect.Create(x, y, cell, cell));
            _drawings[i](canvas, SKRect.Create(x, y, cell, cell));
            canvas.Restore();
        }
        return picture;
    }

    int Columns => Math.Max(1, (int)Math.Ceiling(Math.Sqrt(_drawings.Count)));

    (int X, int Y) CornerOf(int place) => (Gap + place % Columns * (cell + Gap), Gap + place / Columns * (cell + Gap));
}
