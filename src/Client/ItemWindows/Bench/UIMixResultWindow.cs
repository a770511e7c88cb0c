using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The result of a craft, with the items gained or lost.</summary>
/// <param name="Owner">The crafting panel. The result is centred over its window.</param>
public sealed record MixResult(bool Success, IReadOnlyList<Item> Items, Element? Owner = null)
{
    /// <summary>The result bytes of all crafts. Any other one is an error.</summary>
    public const byte SUCCESS = 0, FAILURE = 1;

    public static readonly Caption Failed = T(1876, "It has failed");

    /// <summary>Shown after a failure.</summary>
    public static readonly Caption UsedUp = T("The materials are used up.");

    /// <summary>Shown after a failed upgrade that left the item unchanged.</summary>
    public static readonly Caption Unharmed = T("The item stays as it was. The materials are used up.");

    /// <summary>Shown above the items.</summary>
    public Caption Line { get; init; }

    /// <summary>The item that was to be upgraded, if any.</summary>
    public StorageItem? Improved { get; private init; }

    /// <summary><see cref="Improved"/> before the upgrade.</summary>
    public Item? Before { get; private init; }

    /// <summary>How <see cref="Improved"/> has changed. After a failure, only its losses.</summary>
    public IReadOnlyList<string> Changes { get; private init; } = [];

    /// <summary>A result with a line that says whether the craft succeeded.</summary>
    public static MixResult WithOutcomeText(bool success, IReadOnlyList<Item> items, Element? owner) =>
        new(success, items, owner) { Line = success ? T(1875, "It has worked") : Failed };

    /// <summary>The result of an upgrade of an item, which stays in its slot.</summary>
    public static MixResult OfUpgrade(StorageItem improved, Item? before, Element? owner, bool success = true)
    {
        var now = improved.Item!;
        return WithOutcomeText(success, success ? [now] : [], owner) with
        {
            Improved = improved,
            Before = before,
            Changes = before is null ? [] : Compare(before, now, success),
        };
    }

    static IReadOnlyList<string> Compare(Item before, Item now, bool success)
    {
        if (success) return [.. ItemDetails.Gains(before, now), .. ItemDetails.Losses(before, now).Select(Gone)];
        if (now.Level < before.Level) return [$"+{before.Level} → +{now.Level}"];
        // With swapped arguments, the gains are what the item has lost.
        return ItemDetails.Gains(now, before);
    }

    static string Gone(string line) => $"{T("Gone: {0}", line)}".SetColor(Theme.Bad);
}

/// <summary>Shows the result of a craft. Opened by <see cref="Channels.MixResultWindowDisplay"/>.</summary>
public sealed class UIMixResultWindow(UIWindow window) : Panel
{
    static readonly Caption s_success = T(3039, "Success"), s_failure = T(3040, "Failure");

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_success, static window => new UIMixResultWindow(window))
    {
        Kind = WindowKind.Dialog, OpenClip = UIClip.None, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    const ushort GULL_WINGS = 6144, STORM_WINGS = 6147, PEARL = 7181, SCALE = 8711;

    [Gallery] static Locator Gained(GameDriver driver) => Revealed(driver, new(true, [new(STORM_WINGS)]));
    [Gallery] static Locator Lost(GameDriver driver) => Revealed(driver, new(false, [new(GULL_WINGS), new(PEARL), new(SCALE)]));

    static Locator Revealed(GameDriver driver, MixResult result)
    {
        Channels.MixResultWindowDisplay.Invoke(result);
        driver.Step(0.5);
        return driver.Locate<UIMixResultWindow>();
    }

    readonly SlotWatch _watch = new();
    ItemReveal _reveal = null!;

    protected override Element Layout() => _reveal = new ItemReveal(window) { ClosesOnClick = true };

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.MixResultWindowDisplay, HandleDisplay);
        WhenClosed(window, _watch.Stop);
    }

    public static void PlayOutcomeSound(bool success)
    {
        string[] clips = success ? ["MixSuccess"] : ["MixFail01", "MixFail02"];
        foreach (var clip in clips) AudioManager.PlayClip(new AudioEventData(clip, Force: true));
    }

    void HandleDisplay(MixResult? result)
    {
        if (result is null)
        {
            window.Hide();
            return;
        }
        Show(result);
        PlayOutcomeSound(result.Success);
    }

    void Show(MixResult result)
    {
        window.Title = result.Success ? s_success : s_failure;
        _reveal.Remark = Describe(result);
        _reveal.Show(result.Items, LineOf(result), result.Success, result.Owner);
        _watch.Stop();
        // The result may arrive before the item's update. It is then shown again with the changes.
        if (result is { Improved: { } improved, Before: { } before, Changes.Count: 0 }) _watch.Follow(improved, now =>
        {
            var late = MixResult.OfUpgrade(improved with { Item = now }, before, result.Owner, result.Success);
            // An update of the durability alone brings no changes to show.
            if (late.Changes.Count > 0) Show(late);
        }, static () => { });
    }

    static Caption LineOf(MixResult result)
    {
        if (result.Success || !result.Line.IsEmpty) return result.Line;
        return result.Items.Count > 0 ? T("These are lost") : T("It did not work");
    }

    static Caption Describe(MixResult result)
    {
        var changes = string.Join('\n', result.Changes);
        if (result.Success) return changes;
        if (changes != "") return $"{changes.SetColor(Theme.Bad)}\n{MixResult.UsedUp}";
        if (result.Improved is not null) return MixResult.Unharmed;
        // A failure without a line lists the lost items instead.
        return result.Line.IsEmpty ? "" : MixResult.UsedUp;
    }
}
