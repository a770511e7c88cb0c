namespace Talveria.Client.Ui;

/// <summary>Shows the latest entries, the newest at the bottom. Each fades out after some seconds.</summary>
public sealed class UIFixedContent<T>(Func<T, Element> make) : Column
{
    /// <summary>The maximum number of entries. A new one then replaces the oldest.</summary>
    public int Count { get; init; } = 5;

    /// <summary>Seconds before an entry fades out.</summary>
    public double Duration { get; init; } = 5;

    /// <summary>Seconds that the fading takes.</summary>
    public double FadeTime { get; init; } = 0.3;

    /// <summary>Whether the newest entry is at the top instead.</summary>
    public bool IsNewestFirst { get; init; }

    public void AddItem(T model)
    {
        while (Children.Count >= Count) Children[IsNewestFirst ? ^1 : 0].Destroy();
        var entry = Add(make(model));
        if (IsNewestFirst) entry.Node.SiblingIndex = 0;
        // Entries also expire while they are hidden.
        entry.Later(Duration, () => entry.FadeTo(0, FadeTime), evenHidden: true);
        entry.Later(Duration + FadeTime, entry.Node.Destroy, evenHidden: true);
    }
}
