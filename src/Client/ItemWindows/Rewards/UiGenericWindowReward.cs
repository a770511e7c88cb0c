/*
 * Listens for the reward packet, reads the items from it and passes them to an ItemReveal, which
 * makes up the whole content of the panel.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Shows items that the server has given the player.</summary>
public sealed class UiGenericWindowReward(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Reward"), static window => new UiGenericWindowReward(window)) { Kind = WindowKind.Dialog, IsResult = true };

    [Gallery] static Locator Sample(GameDriver driver) => Given(driver, "6144");
    [Gallery] static Locator Several(GameDriver driver) => Given(driver, "7183x1500000 7170x20 7181x2 21+9 7264 7178x5");

    static Locator Given(GameDriver driver, string things)
    {
        // The step gives the game time to handle the command before the window is looked for.
        driver.Command($"reward {things}").Step(0.5);
        return driver.Locate<UiGenericWindowReward>();
    }

    ItemReveal _reveal = null!;

    protected override Element Layout() => _reveal = new ItemReveal(window);

    protected override void OnCreate() => On(PacketCode.GENERIC_WINDOW_REWARDS, HandleData);

    /// <summary>
    /// The count comes first in the packet as a 32-bit number, and GetInt32 runs before List
    /// starts, so the items are read from just behind it.
    /// </summary>
    void HandleData(InPacket packet) => _reveal.Show(packet.List(packet.GetInt32(), ItemPackets.GetItem), T("You have received"));
}
