using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>A character with an empty bag and a full purse, before one of the craftspeople.</summary>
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

    /// <param name="things">All that the bag holds, from its first slot on.</param>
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
    protected static string Reads(Sight sight) => string.Join("|", sight.Texts);

    protected void Press(Sight sight) => Town.Click(TermsOf(sight).Button);
    protected void Section(Sight sight, int place) => Town.Click(sight.Shown<ListRow>()[place]);
    protected void ClickSlot(Element place) => Town.Click(place.Node.GetBelow<UIItemSlot>()!);

    /// <summary>Fills a place with the first item that the server finds fit.</summary>
    protected void ChooseFor(Element place)
    {
        ClickSlot(place);
        Town.Look<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        Town.Step(0.3);
    }

    /// <summary>Closes the result, and returns what it said.</summary>
    protected string TakeResult()
    {
        Town.Step(0.5);
        var result = Town.Look<UIMixResultWindow>();
        var words = $"{UIWindow.GetWindow<UIMixResultWindow>()!.Title}|{Reads(result)}";
        result.Click("_buttonClose");
        Town.Step(0.3);
        return words;
    }
}
