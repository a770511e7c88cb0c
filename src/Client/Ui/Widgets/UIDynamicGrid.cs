namespace Talveria.Client.Ui;

/// <summary>A grid with a fixed number of columns and rows, whose cells fill it. Only the gallery shows it.</summary>
public sealed class UIDynamicGrid : Grid
{
    readonly int _rows;

    public UIDynamicGrid(int columns, int rows) => (Columns, _rows) = (columns, rows);

    protected override void OnResize()
    {
        base.OnResize();
        Cell = (CellSize(Extent.X - Padding.Width, Columns, Gaps.X), CellSize(Extent.Y - Padding.Height, _rows, Gaps.Y));
    }

    static float CellSize(float size, int count, float gap) => Math.Max(1, (size - (count - 1) * gap) / count);
}
