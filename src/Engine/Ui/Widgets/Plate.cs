namespace Talveria.Engine;

/// <summary>A stack with a background, a border and an optional shadow.</summary>
public class Plate : Stack
{
    public Plate() => TakesPointer = true;

    public Color Fill { get; set => Change(ref field, value); }

    /// <summary>The lower colour of a gradient that begins with <see cref="Fill"/>; null for no gradient.</summary>
    public Color? FillBottom { get; set => Change(ref field, value); }
    public Color Border { get; set => Change(ref field, value); }
    public float Corner { get; set => Change(ref field, value); } = Theme.Corner;
    public Shadow? Shadow { get; set => Change(ref field, value); }

    protected override float DrawOverflow => Shadow is { } shadow ? Painter.OverflowOf(shadow) : 1;

    protected override void Draw(Painter painter)
    {
        if (Shadow is { } shadow) painter.DrawShadow(Box, shadow, Corner);
        painter.Fill(Box, Fill, FillBottom ?? Fill, Corner);
        painter.Border(Box, Border, Corner);
    }
}
