namespace Talveria.Client.Ui;

/// <summary>A grid whose cells share its own size: so many across, so many down. Only the gallery shows it.</summary>
public sealed class UIDynamicGrid : Grid
{
    readonly int _rows;

    public UIDynamicGrid(int columns, int rows) => (Columns, _rows) = (columns, rows);

    protected override void OnResize()
    {
        base.OnResize();
        Cell = (Share(Extent.X - Padding.Width, Columns, Gaps.X), Share(Extent.Y - Padding.Height, _rows, Gaps.Y));
    }

    static float Share(float room, int count, float gap) => Math.Max(1, (room - (count - 1) * gap) / count);
}
