using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The base of the crafting windows: closes them, and shows results and errors.</summary>
public abstract class CraftPanel(UIWindow window) : Panel
{
    /// <summary>Page numbers in the help on crafts.</summary>
    public const int RECIPES_HELP = 2, SOCKETS_HELP = 3;

    protected static readonly Caption NoCoins = T(848, Phrase.NoCoins), NoMaterials = T(850, "You do not have all the materials.");

    /// <summary>The errors of recipes.</summary>
    protected static readonly ResultTexts RecipeTexts = Refusals(badChoice: default);

    /// <summary>The errors of recipes for which the player can choose items.</summary>
    protected static readonly ResultTexts ChoiceTexts = Refusals(T(2804, "An item that you chose does not fit."));

    protected UIWindow Window => window;

    static ResultTexts Refusals(Caption badChoice) => new()
    {
        { 2, T(843, "There is no such recipe.") },
        { 3, T(844, "This cannot be made here.") },
        { 4, T(845, "This recipe is no longer offered.") },
        { 5, T(846, "You cannot make that many at once.") },
        { 6, T(847, "Your bag has no room for the result.") },
        { 7, NoCoins },
        { 8, T(849, "The talisman cannot be used for this.") },
        { 9, NoMaterials },
        { 10, T(851, "This cannot be made right now.") },
        // Sent only for mixes and gems.
        { 11, badChoice },
    };

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        // Closes the window when the player walks away or talks to another NPC.
        Node.Add(new TalkWindow());
    }

    void HandleWindowState(bool isOpen)
    {
        // Answers to earlier requests are useless now, so the panel stops waiting for them.
        Request.GiveUp(this);
        if (isOpen) return;
        Channels.MixResultWindowDisplay.Invoke(null);
        HandleClose();
    }

    /// <summary>Tells the server that the window is closed.</summary>
    protected virtual void HandleClose() => NpcManager.CloseInterface();

    /// <summary>Whether the items can be used in a request. If not, an error says that they have moved.</summary>
    protected static bool AreAvailable(params IEnumerable<StorageItem> items)
    {
        if (items.All(static item => item.IsAvailable())) return true;
        PopUp.ShowError(Phrase.Moved);
        return false;
    }

    /// <summary>Closes the item lists that this window has opened.</summary>
    protected void ClosePicker()
    {
        UIOwnItemPicker.Of(this)?.Close();
        if (UIWindow.GetWindow<UIItemRequirement>() is { } picker && picker.Owner == window) picker.Hide();
    }

    /// <summary>
    /// Reads a result byte, then shows the items that follow it, or an error. Only one error is open at a time.
    /// </summary>
    /// <param name="bench">Counts how many pieces succeeded, if several can be made at once.</param>
    protected byte ShowOutcome(InPacket packet, ResultTexts texts, Caption title = default, RecipePanel? bench = null)
    {
        var result = texts.Show(packet, Node.Id, title);
        if (result <= MixResult.FAILURE) ShowItems(packet, result == MixResult.SUCCESS, bench);
        return result;
    }

    /// <summary>Reads a list of items, and shows them as gained or lost.</summary>
    protected void ShowItems(InPacket packet, bool success, RecipePanel? bench = null)
    {
        var items = packet.List(packet.GetUInt16(), ItemPackets.GetItem);
        var line = success && bench is not null ? bench.SuccessCountText(items) : default;
        Channels.MixResultWindowDisplay.Invoke(new(success, items, this) { Line = line });
    }
}
