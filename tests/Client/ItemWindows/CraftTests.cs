using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Base class for tests of crafting windows. Opens them with a chosen inventory and plenty of coins.</summary>
public abstract class CraftTests : IDisposable
{
    protected const long RICH = 1_000_000;

    protected TestGame Town { get; } = TestGame.InTown();
    protected Bags Bags => Town.Player.Bags;
    protected long Coins => Town.Player.Purse.Coins;

    public void Dispose()
    {
        Town.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <param name="things">The whole inventory, starting at the first slot.</param>
    protected Sight Visit<T>(ushort npc, params Thing[] things) where T : Element
    {
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Change(spot, null);
        Assert.True(Bags.Give([.. things, Thing.Coins(RICH - Coins)]));
        Town.TalkTo(npc);
        var window = Town.Look<T>();
        Assert.True(window.IsShown);
        return window;
    }

    protected static Terms TermsOf(Sight sight) => sight.Shown<Terms>().Single();
    protected static bool CanPress(Sight sight) => TermsOf(sight).Button.Interactable;
    protected static string TextOf(Sight sight) => string.Join("|", sight.Texts);

    protected void Press(Sight sight) => Town.Click(TermsOf(sight).Button);
    protected void SelectSection(Sight sight, int index) => Town.Click(sight.Shown<ListRow>()[index]);
    protected void ClickSlot(Element parent) => Town.Click(parent.Node.GetBelow<UIItemSlot>()!);

    /// <summary>Fills a slot with the first item that the server offers for it.</summary>
    protected void ChooseFirstItem(Element slot)
    {
        ClickSlot(slot);
        Town.Look<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        Town.Step(0.3);
    }

    /// <summary>Closes the result window and returns its title and text.</summary>
    protected string CloseResult()
    {
        Town.Step(0.5);
        var result = Town.Look<UIMixResultWindow>();
        var text = $"{UIWindow.GetWindow<UIMixResultWindow>()!.Title}|{TextOf(result)}";
        result.Click("_buttonClose");
        Town.Step(0.3);
        return text;
    }
}
