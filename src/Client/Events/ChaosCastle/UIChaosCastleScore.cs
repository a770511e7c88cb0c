/*
 * Reads the Chaos Hold's score packet and passes the verdict and the three gains to
 * EventScore.Show, which fills and opens the window.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The result window of the Chaos Hold.</summary>
public sealed class UIChaosCastleScore(UIWindow window) : EventScore(window, PacketCode.EVENT_CHAOS_CASTLE_SCORE, ItemArt.Bomb)
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => Window(T(1289, "Chaos Hold"), static window => new UIChaosCastleScore(window));

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event hold").Step(2).Command("verdict lost").Step(1).Locate<UIChaosCastleScore>();

    protected override void HandleScore(InPacket packet)
    {
        var isSuccess = packet.GetBool();
        // Arguments are evaluated from left to right, so their order is the packet's: a 64-bit
        // experience, then two 32-bit amounts.
        Show(isSuccess, isSuccess ? T("Last one standing") : T(1048, "Defeat"),
            T(1055, "Experience: {0}", packet.GetInt64()),
            T(1056, "Coins: {0}", packet.GetInt32()),
            T(1057, "Shore Tokens: {0}", packet.GetInt32()));
    }
}
