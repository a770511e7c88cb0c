/*
 * Builds the window that shows one listed character: a side list of pages above the price and the
 * buy button, with the page viewers beside them. Layout creates all viewers together, and the
 * class's other part fills the list and selects a page for each character. Choosing a row calls
 * ShowPage, which makes that page's viewer visible and hides the others. The gallery methods reach
 * the window as a player does, through a search and a click on a listing.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UiCharacterAHInfo
{
    /// <summary>The full width beside the window with the list.</summary>
    const float WIDTH = 1008;

    /// <summary>
    /// Name identifies the row in the side list, and Text is what the player reads there. A null
    /// Feature means that the page is listed for every character. Otherwise it is left out if that
    /// feature is disabled when a character is shown.
    /// </summary>
    sealed record Page(string Name, Icon Icon, Caption Text, CharacterViewer Viewer, FeatureId? Feature = null);

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(UiCharacterAH.Title, static window => new UiCharacterAHInfo(window))
    {
        Size = (WIDTH, WindowSize.Full.Height), With = [new FeatureElement(FeatureId.CharacterAuctionHouse)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        OpenPage(driver, "Stats");
        return driver.Locate();
    }

    // The 3D model is only drawn together with the world, so this gallery picture shows the whole screen.
    [Gallery(World = true)] static void Equipment(GameDriver driver) => OpenPage(driver, "Equipment").Driver.Step(1);
    [Gallery] static Locator Inventory(GameDriver driver) => OpenPage(driver, "Inventory");
    [Gallery] static Locator Tovras(GameDriver driver) => OpenPage(driver, "Tovras");
    [Gallery] static Locator Currencies(GameDriver driver) => OpenPage(driver, "Currencies");
    [Gallery] static Locator Skills(GameDriver driver) => OpenPage(driver, "Skills");
    [Gallery] static Locator MasterTree(GameDriver driver) => OpenPage(driver, "MasterTree");
    [Gallery] static Locator MajesticTree(GameDriver driver) => OpenPage(driver, "MajesticTree");

    /// <summary>
    /// The page argument must equal a Page.Name from Layout, because it becomes part of the row's
    /// path: "Stats" clicks "_sections/Stats".
    /// </summary>
    static Locator OpenPage(GameDriver driver, string page)
    {
        driver.Open<UiCharacterAH>().Click("_searchButton");
        driver.Locate<UiCharacterAH>().Click("Listing1");
        return driver.Locate<UiCharacterAHInfo>().Click($"_sections/{page}");
    }

    Page[] _pages = null!;
    SideList<Page> _sections = null!;
    PriceTag _price = null!;
    Button _buyButton = null!;

    protected override Element Layout()
    {
        // The order here is the order of the rows. OnShowCharacterInfo selects the first page
        // without checking its feature, so that page must not have one.
        _pages =
        [
            new("Stats", Icon.Person, T("Stats"), new UiCharacterAHStats()),
            new("Equipment", Icon.Armour, T("Equipment"), new UiCharacterAHWardrobe()),
            new("Inventory", Icon.Bag, T("Bag"), new UiCharacterAHInventory()),
            new("Tovras", Icon.Paw, T("Tovras"), new UiCharacterAHTovra(), FeatureId.Tovra),
            new("Currencies", Icon.Coins, T("Currencies"), new UiCharacterAHCurrency()),
            new("Skills", Icon.Book, T("Skills"), new UiCharacterAHSkills()),
            new("MasterTree", Icon.Branches, T("Master tree"), new UiCharacterAHSkillTree(), FeatureId.SkillTreeMaster),
            new("MajesticTree", Icon.Crown, T("Majestic tree"), new UiCharacterAHSkillTree4th(), FeatureId.SkillTreeMajestic),
        ];
        _sections = new(static page => new ListRow(page.Text) { Name = page.Name, Icon = page.Icon }) { Grow = 1, Chosen = ShowPage };
        var deal = new Column
        {
            Width = 198,
            Gap = Theme.WideGap,
            Children =
            [
                _price = new PriceTag(),
                _buyButton = new Button(Icon.Gavel, T("Buy")) { Kind = ButtonKind.Primary, Clicked = OnClickButtonBuy },
            ],
        };
        return new Row
        {
            Gap = Theme.Margin,
            AlignChildren = Align.Stretch,
            Children = [new Column { Gap = Theme.Gap, Children = [_sections, deal] }, .. _pages.Select(static page => page.Viewer)],
        };
    }

    void ShowPage(Page chosen)
    {
        // Records compare by value, and the page names differ, so exactly one viewer stays
        // visible.
        foreach (var page in _pages) page.Viewer.Visible = page == chosen;
    }
}
