using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Lets a batch draw small pictures from far to near: by counting how many lie at each step of the depth, which takes no comparisons.</summary>
sealed class DepthOrder(SpriteBatch batch)
{
    /// <summary>How many steps of depth there are. Pictures beyond the last count as equally far.</summary>
    const int Steps = 2048;

    const int StepsAUnit = 32;

    readonly List<(int Step, int Patch)> _pieces = [];
    readonly List<int> _order = [];

    public void Add(in Patch patch, float depth) =>
        _pieces.Add((Math.Clamp(float.ConvertToIntegerNative<int>(depth * StepsAUnit), 0, Steps - 1), batch.Keep(patch)));

    /// <summary>Shows what was added, and begins anew.</summary>
    public void Show()
    {
        // First how many pieces lie at each step, then where in the order the next piece of that step goes.
        Span<int> next = stackalloc int[Steps];
        foreach (var (step, _) in _pieces) next[step]++;
        var farther = 0;
        for (var step = Steps - 1; step >= 0; step--)
        {
            var count = next[step];
            next[step] = farther;
            farther += count;
        }
        CollectionsMarshal.SetCount(_order, _pieces.Count);
        var order = CollectionsMarshal.AsSpan(_order);
        foreach (var (step, patch) in _pieces) order[next[step]++] = patch;
        foreach (var patch in order) batch.Show(patch);
        _pieces.Clear();
    }
}
