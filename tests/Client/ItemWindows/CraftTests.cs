using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Base class for tests of crafting windows. Opens them with a chosen inventory and plenty of coins.</summary>
public abstract class CraftTests : IDisposable
{
    protected const long STARTING_COINS = 1_000_000;

    protected TestGame GameInTown { get; } = TestGame.InTown();
    protected Bags Bags => GameInTown.Player.Bags;
    protected long Coins => GameInTown.Player.Purse.Coins;

    public void Dispose()
    {
        GameInTown.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <param name="things">The whole inventory, starting at the first slot.</param>
    protected Locator OpenWindow<T>(ushort npc, params Thing[] things) where T : Element
    {
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Replace(spot, null);
        Assert.True(Bags.Give([.. things, Thing.Coins(STARTING_COINS - Coins)]));
        GameInTown.TalkTo(npc);
        var window = GameInTown.Locate<T>();
        Assert.True(window.IsShown);
        return window;
    }

    protected static CraftingFooter FooterOf(Locator window) => window.Shown<CraftingFooter>().Single();
    protected static bool CanPress(Locator window) => FooterOf(window).Button.Interactable;
    protected static string TextOf(Locator window) => string.Join("|", window.Texts);

    protected void Press(Locator window) => GameInTown.Click(FooterOf(window).Button);
    protected void SelectSection(Locator window, int index) => GameInTown.Click(window.Shown<ListRow>()[index]);
    protected void ClickSlot(Element parent) => GameInTown.Click(parent.Node.GetBelow<UIItemSlot>()!);

    /// <summary>Fills a slot with the first item that the server offers for it.</summary>
    protected void ChooseFirstItem(Element slot)
    {
        ClickSlot(slot);
        GameInTown.Locate<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        GameInTown.Step(0.3);
    }

    /// <summary>Closes the result window and returns its title and text.</summary>
    protected string CloseResult()
    {
        GameInTown.Step(0.5);
        var result = GameInTown.Locate<UIMixResultWindow>();
        var text = $"{UIWindow.GetWindow<UIMixResultWindow>()!.Title}|{TextOf(result)}";
        result.Click("_buttonClose");
        GameInTown.Step(0.3);
        return text;
    }
}
