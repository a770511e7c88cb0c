using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>What the windows of the craftspeople share: how they end, and how they tell an outcome or a refusal.</summary>
public abstract class CraftPanel(UIWindow window) : Panel
{
    /// <summary>The pages of the help on crafts.</summary>
    public const int RECIPES_HELP = 2, SOCKETS_HELP = 3;

    protected static readonly Caption NoCoins = T(848, Phrase.NoCoins), NoMaterials = T(850, "You do not have all the materials.");

    /// <summary>Why a recipe was refused.</summary>
    protected static readonly ResultTexts RecipeTexts = Refusals(badChoice: default);

    /// <summary>Why a recipe with items of the player's choice was refused.</summary>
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
        { 11, badChoice },
    };

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        // Closes the window when the talk with the craftsman ends.
        Node.Add(new TalkWindow());
    }

    void HandleWindowState(bool isOpen)
    {
        // Whatever was asked before is of no use now, so the panel must not wait for it.
        Request.GiveUp(this);
        if (isOpen) return;
        Channels.MixResultWindowDisplay.Invoke(null);
        HandleClose();
    }

    /// <summary>Tells the server that the talk is over.</summary>
    protected virtual void HandleClose() => NpcManager.CloseInterface();

    /// <summary>Whether a request may name these items. If not, the player is told that they have moved.</summary>
    protected static bool AreAtHand(params IEnumerable<StorageItem> items)
    {
        if (items.All(static item => item.IsAtHand())) return true;
        PopUp.ShowError(Phrase.Moved);
        return false;
    }

    /// <summary>Closes the lists from which an item for this bench was being picked.</summary>
    protected void ClosePicker()
    {
        UIOwnItemPicker.Of(this)?.Close();
        if (UIWindow.GetWindow<UIItemRequirement>() is { } picker && picker.Owner == window) picker.Hide();
    }

    /// <summary>
    /// Reads a result byte, and reveals the list of items that follows or says why the server refused, one box at a time.
    /// </summary>
    /// <param name="bench">Tells how many pieces have worked, where several can be made at once.</param>
    protected byte ShowOutcome(InPacket packet, ResultTexts texts, Caption title = default, RecipePanel? bench = null)
    {
        var result = texts.Show(packet, Node.Id, title);
        if (result <= MixResult.FAILURE) ShowItems(packet, result == MixResult.SUCCESS, bench);
        return result;
    }

    /// <summary>Reads a list of items, and reveals them as gained or as lost.</summary>
    protected void ShowItems(InPacket packet, bool success, RecipePanel? bench = null)
    {
        var items = packet.List(packet.GetUInt16(), ItemPackets.GetItem);
        var line = success && bench is not null ? bench.CountWorked(items) : default;
        Channels.MixResultWindowDisplay.Invoke(new(success, items, this) { Line = line });
    }
}
