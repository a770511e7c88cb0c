using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>How a craft has ended, with what was gained or lost.</summary>
/// <param name="Owner">The bench; the result stands in the middle of its window.</param>
public sealed record MixResult(bool Success, IReadOnlyList<Item> Items, Element? Owner = null)
{
    /// <summary>The result bytes of all crafts; any other is a refusal.</summary>
    public const byte SUCCESS = 0, FAILURE = 1;

    /// <summary>How a failure is told, and what it has cost with and without harm to an item.</summary>
    public static readonly Caption
        Failed = T(1876, "It has failed"), UsedUp = T("The materials are used up."), Unharmed = T("The item stays as it was. The materials are used up.");

    /// <summary>A line over the things.</summary>
    public Caption Line { get; init; }

    /// <summary>An item that was worked on, what it was before, and what is new about it or was lost.</summary>
    public StorageItem? Improved { get; private init; }
    public Item? Before { get; private init; }
    public IReadOnlyList<string> Gains { get; private init; } = [];

    /// <summary>With a line that says how it has ended.</summary>
    public static MixResult Told(bool success, IReadOnlyList<Item> items, Element? owner) =>
        new(success, items, owner) { Line = success ? T(1875, "It has worked") : Failed };

    /// <summary>The same for a step that improves an item where it lies, or should have.</summary>
    public static MixResult Of(StorageItem improved, Item? before, Element? owner, bool success = true) => Told(success, success ? [improved.Item!] : [], owner) with
    {
        Improved = improved, Before = before,
        Gains = before is null ? []
            : success ? [.. StageLines.Gains(before, improved.Item!), .. StageLines.Losses(before, improved.Item!).Select(Gone)]
            : improved.Item!.Level < before.Level ? [$"+{before.Level} → +{improved.Item.Level}"] : StageLines.Gains(improved.Item, before),
    };

    static string Gone(string line) => $"{T("Gone: {0}", line)}".SetColor(Theme.Bad);
}

/// <summary>Reveals the outcome of a craft. <see cref="Channels.MixResultWindowDisplay"/> opens it.</summary>
public sealed class UIMixResultWindow(UIWindow window) : Panel
{
    static readonly Caption s_success = T(3039, "Success"), s_failure = T(3040, "Failure");

    [Stands(Dock.Windows)]
    static UIWindow Window() => new(s_success, static window => new UIMixResultWindow(window))
    {
        Kind = WindowKind.Dialog, OpenClip = UIClip.None, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Sight Gained(Visitor visitor) => Revealed(visitor, new(true, [new(6147)]));
    [Gallery] static Sight Lost(Visitor visitor) => Revealed(visitor, new(false, [new(6144), new(7181), new(8711)]));

    static Sight Revealed(Visitor visitor, MixResult result)
    {
        Channels.MixResultWindowDisplay.Invoke(result);
        visitor.Step(0.5);
        return visitor.Look<UIMixResultWindow>();
    }

    readonly SlotWatch _watch = new();
    Reveal _reveal = null!;

    protected override Element Layout() => _reveal = new Reveal(window) { ClosesOnClick = true };

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.MixResultWindowDisplay, HandleDisplay);
        WhenClosed(window, _watch.Stop);
    }

    public static void PlayOutcome(bool success)
    {
        foreach (var clip in success ? ["MixSuccess"] : (string[])["MixFail01", "MixFail02"]) AudioManager.PlayClip(new AudioEventData(clip, Force: true));
    }

    void HandleDisplay(MixResult? result)
    {
        if (result is null)
        {
            window.Hide();
            return;
        }
        Show(result);
        PlayOutcome(result.Success);
    }

    void Show(MixResult result)
    {
        window.Title = result.Success ? s_success : s_failure;
        var line = result.Line.IsEmpty && !result.Success ? result.Items.Count > 0 ? T("These are lost") : T("It did not work") : result.Line;
        var gains = string.Join('\n', result.Gains);
        _reveal.Remark = result.Success ? gains
            : gains != "" ? $"{gains.SetColor(Theme.Bad)}\n{MixResult.UsedUp}"
            : result.Improved is not null ? MixResult.Unharmed
            : result.Line.IsEmpty ? "" : MixResult.UsedUp;
        _reveal.Show(result.Items, line, result.Success, result.Owner);
        _watch.Stop();
        // The result may overtake the news of the item itself.
        if (result is { Improved: { } improved, Before: { } before, Gains.Count: 0 }) _watch.Follow(improved, now =>
        {
            // That it has only worn meanwhile is no news.
            if (MixResult.Of(improved with { Item = now }, before, result.Owner, result.Success) is { Gains.Count: > 0 } told) Show(told);
        }, static () => { });
    }
}
