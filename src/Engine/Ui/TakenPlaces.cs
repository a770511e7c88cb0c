using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>
/// The occupied areas of the screen. Each is stored in all the vertical strips that it touches, so that a search only checks
/// neighbours.
/// </summary>
sealed class TakenPlaces
{
    const float StripWidth = 128;

    readonly List<Vector4>[] _strips = [.. Enumerable.Range(0, 32).Select(static _ => new List<Vector4>())];

    /// <summary>
    /// Creates an area in the form that this class uses: right and bottom are negated, so that one comparison detects an
    /// overlap.
    /// </summary>
    public static Vector4 Box(float left, float top, float right, float bottom) => new(left, top, -right, -bottom);

    public static float RightOf(Vector4 box) => -box.Z;
    public static float BottomOf(Vector4 box) => -box.W;

    public void Clear()
    {
        foreach (var strip in _strips) strip.Clear();
    }

    public void Add(Vector4 box)
    {
        foreach (var strip in StripsOf(box)) strip.Add(box);
    }

    /// <summary>An occupied area that overlaps the box, if any.</summary>
    public Vector4? Find(Vector4 box)
    {
        // Ignores overlaps of less than half a unit.
        var farEdges = new Vector4(RightOf(box), BottomOf(box), -box.X, -box.Y) - new Vector4(.5f);
        foreach (var strip in StripsOf(box))
        {
            var taken = CollectionsMarshal.AsSpan(strip);
            for (var i = taken.Length - 1; i >= 0; i--)
                if (Vector4.LessThanAll(taken[i], farEdges)) return taken[i];
        }
        return null;
    }

    Span<List<Vector4>> StripsOf(Vector4 box) => _strips.AsSpan(StripOf(box.X)..(StripOf(RightOf(box)) + 1));

    int StripOf(float x) => (int)Math.Clamp(x / StripWidth, 0, _strips.Length - 1);
}
