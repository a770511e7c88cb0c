namespace Talveria.Client.Items;

/// <summary>A countdown of an item in seconds, which starts when the record arrives.</summary>
public sealed class ItemTimer(int time)
{
    public enum ID : byte { EXPIRE, BROKEN, TOVRA_BONUS }

    readonly double _start = Game.Clock.Now;

    public int Time { get; } = time;

    /// <summary>Whether tooltips show <see cref="Time"/> instead of <see cref="Remain"/>.</summary>
    public bool IsStatic { get; internal set; }

    public int Remain => (int)Math.Max(0, Time - Math.Floor(Game.Clock.Now - _start));
}
