namespace Talveria.Client.Ui;

/// <summary>The last few things that happened, the newest at the bottom; each fades when its time is up.</summary>
public sealed class UIFixedContent<T>(Func<T, Element> make) : Column
{
    /// <summary>How many entries have room. More push the oldest out.</summary>
    public int Count { get; init; } = 5;

    /// <summary>Seconds that an entry stays.</summary>
    public double Duration { get; init; } = 5;

    /// <summary>Seconds that it then takes to fade.</summary>
    public double FadeTime { get; init; } = 0.3;

    /// <summary>The newest stands at the top instead.</summary>
    public bool IsNewestFirst { get; init; }

    public void AddItem(T model)
    {
        while (Children.Count >= Count) Children[IsNewestFirst ? ^1 : 0].Destroy();
        var entry = Add(make(model));
        if (IsNewestFirst) entry.Node.SiblingIndex = 0;
        // The time of an entry also runs out while the entry is hidden.
        entry.Later(Duration, () => entry.FadeTo(0, FadeTime), evenHidden: true);
        entry.Later(Duration + FadeTime, entry.Node.Destroy, evenHidden: true);
    }
}
