using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Adds particles to a batch from far to near. It uses a counting sort, which is faster than comparing depths.</summary>
sealed class DepthOrder(SpriteBatch batch)
{
    /// <summary>The number of depth steps. Particles beyond the last one count as equally far.</summary>
    const int Steps = 2048;

    const int StepsAUnit = 32;

    readonly List<(int Step, int Patch)> _particles = [];
    readonly List<int> _order = [];

    public void Add(in Patch patch, float depth) =>
        _particles.Add((Math.Clamp(float.ConvertToIntegerNative<int>(depth * StepsAUnit), 0, Steps - 1), batch.Store(patch)));

    /// <summary>Passes the sorted particles to the batch and clears the list.</summary>
    public void Show()
    {
        // At first the number of particles at each step, then the index for the next particle of that step.
        Span<int> next = stackalloc int[Steps];
        foreach (var (step, _) in _particles) next[step]++;
        var farther = 0;
        for (var step = Steps - 1; step >= 0; step--)
        {
            var count = next[step];
            next[step] = farther;
            farther += count;
        }
        CollectionsMarshal.SetCount(_order, _particles.Count);
        var order = CollectionsMarshal.AsSpan(_order);
        foreach (var (step, patch) in _particles) order[next[step]++] = patch;
        foreach (var patch in order) batch.Show(patch);
        _particles.Clear();
    }
}
