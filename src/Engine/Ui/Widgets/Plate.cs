namespace Talveria.Engine;

/// <summary>
/// A filled box with a border, and a shadow if it stands over something. Its children lie over one another, as in a stack.
/// </summary>
public class Plate : Stack
{
    public Plate() => TakesPointer = true;

    public Color Fill { get; set => Change(ref field, value); }

    /// <summary>The colour at the bottom, if it is another one than <see cref="Fill"/> at the top.</summary>
    public Color? FillBottom { get; set => Change(ref field, value); }
    public Color Border { get; set => Change(ref field, value); }
    public float Corner { get; set => Change(ref field, value); } = Theme.Corner;
    public Shadow? Shadow { get; set => Change(ref field, value); }

    protected override float Reach => Shadow is { } shadow ? Painter.ReachOf(shadow) : 1;

    protected override void Draw(Painter painter)
    {
        if (Shadow is { } shadow) painter.Raise(Box, shadow, Corner);
        painter.Fill(Box, Fill, FillBottom ?? Fill, Corner);
        painter.Border(Box, Border, Corner);
    }
}
