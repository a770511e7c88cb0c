using System.Reflection;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The tabs of the character window, in their order.</summary>
public enum CharacterTab { Equipment, Tovras, Stats, Details, Elements }

/// <summary>
/// Marks a static method that creates one of the window's pages. A tab without a page is not shown.
/// <c>[CharacterPage(CharacterTab.Stats)] static UIMainStats Page(UIWindow window) => new();</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CharacterPageAttribute(CharacterTab tab) : RegisteredMethodAttribute
{
    public CharacterTab Tab => tab;
}

/// <summary>The character window with its tabs.</summary>
public sealed class UICharacter(UIWindow window) : PagedPanel<CharacterTab>(window)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Character"), static window => new UICharacter(window))
    {
        WindowId = WindowId.Character, Size = WindowSize.Wide, ShowsInventory = true, Help = new(HelpTopic.CHARACTER),
    };

    [CharacterPage(CharacterTab.Equipment)]
    static Row Equipment(UIWindow window) => new()
    {
        Gap = Theme.Margin, AlignChildren = Align.Start, Children = [new UIWardrobe(window) { Grow = 1 }, new UIInventory(window)],
    };

    [Gallery(World = true)]
    static void Sample(GameDriver driver)
    {
        driver.Command("hero").Open(WindowId.Character);
        driver.Click(driver.Slot(StorageType.Inventory, 0));
        driver.Step(1);
    }

    /// <summary>Opens the window on a tab. Does nothing if that tab does not exist.</summary>
    public static void Open(CharacterTab which) => UIWindow.Find<UICharacter>()?.Show(which);

    protected override IEnumerable<(CharacterTab, MethodInfo)> PageMethods =>
        RegisteredMethods.With<CharacterPageAttribute>().Select(static found => (found.Attribute.Tab, found.Method));

    protected override TabInfo Describe(CharacterTab tab) => tab switch
    {
        CharacterTab.Equipment => new(T("Equipment"), HelpPart: 1, MenuEntry.Equipment),
        CharacterTab.Tovras => new(T("Tovras"), HelpPart: 2, MenuEntry.Tovras, FeatureId.Tovra),
        CharacterTab.Stats => new(T("Stats"), HelpPart: 3, MenuEntry.Stats),
        CharacterTab.Details => new(T("Details")),
        _ => new(T("Elements"), Feature: FeatureId.Elemental),
    };

    protected override void OnCreate()
    {
        Listen(MenuTile.OnChange, entry => { if (entry == MenuEntry.Stats) ShowNews(); });
        if (TabOf(CharacterTab.Stats) is { } stats) Listen(stats.OnChange, isOn => { if (!isOn) ShowNews(); });
    }

    /// <summary>Marks the Stats tab while there are free points. An open tab shows no mark, so this also runs when another tab opens.</summary>
    void ShowNews() => TabOf(CharacterTab.Stats)?.HasNews = MenuTile.Of(MenuEntry.Stats) is { HasNews: true };
}
