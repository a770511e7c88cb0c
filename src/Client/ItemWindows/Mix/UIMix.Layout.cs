/*
 * Builds the mixing window: a scrollable list of recipes beside the panel that shows the selected
 * one. Choosing a row leads to HandleSelectMix, a click on the panel's button to HandleClick, and
 * a click on a material slot to HandleMaterialSlotSelect. UIMixList is the row type, and it counts
 * down by itself and tells the panel when its recipe has run out.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIMix
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(s_title, static window => new UIMix(window))
    {
        WindowId = WindowId.Mix, Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, RECIPES_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort SALT_BOILER = 340;
        const int SECOND_WINGS = 4;

        driver.Command("hero").Command("materials").TalkTo(SALT_BOILER);
        var mix = driver.Locate<UIMix>();
        driver.Click(mix.Node.All<UIMixList>().ElementAt(SECOND_WINGS));
        driver.Click(mix.Node.All<UIMixMaterialItem>().First(static row => row.Data.Selectable).Node.GetBelow<UIItemSlot>()!);
        driver.Locate<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        return driver.Locate<UIMix>();
    }

    SideList<MixInformation> _mixList = null!;
    RecipePanel _bench = null!;

    /// <summary>
    /// The row factory uses _bench, which is assigned only after the list is made. This works
    /// because the factory runs when rows are created, so the list must not be filled before Layout
    /// is done.
    /// </summary>
    protected override Element Layout() => RecipePanel.ListWithDetails(
        RecipePanel.MakeScrollable(_mixList = new(recipe => new UIMixList(recipe, _bench.Refresh))
        {
            Key = static recipe => recipe.Id, Chosen = HandleSelectMix,
        }),
        _bench = new RecipePanel(T("Mix"), HandleClick) { Choose = HandleMaterialSlotSelect });
}

/// <summary>A recipe in the list, with the time left if it is offered only for a while.</summary>
public sealed class UIMixList : ListRow
{
    const int SOON = 5 * MINUTE;

    /// <param name="ended">Called when that time is over.</param>
    public UIMixList(MixInformation recipe, Action ended)
    {
        var lines = Add(new Column { Spread = Spread.Centre, Children = [new Label(recipe.Name) { Lines = 1, IsPlainText = true }] });
        // A recipe without a timer is complete with its name alone and keeps the normal row
        // height.
        if (recipe.Timer is not { } timer) return;
        Height = 54;
        With = [new UIToolTip(T("Time left to make it today"))];
        var duration = lines.Add(new Label { Look = Look.Quiet, Lines = 1 });
        // When time runs out the row stays in the list, but dimmed and not clickable. The callback
        // refreshes the recipe panel, which may be showing this very recipe.
        duration.CountDown(timer, Describe, () =>
        {
            duration.Visible = false;
            Interactable = false;
            Alpha = .5f;
            ended();
        });
    }

    static string Describe(long seconds) =>
        T("{0} left", seconds < HOUR ? Durations.Left(seconds) : Durations.Coarse(seconds)).SetColor(ColorOf(seconds));

    /// <summary>
    /// The arms are tested from the top, so the shorter limit must come first. Exactly five minutes
    /// is still Bad, exactly one hour is Amber, and anything longer is Good.
    /// </summary>
    static Color ColorOf(long seconds) => seconds switch
    {
        <= SOON => Theme.Bad,
        <= HOUR => Theme.Amber,
        _ => Theme.Good,
    };
}
