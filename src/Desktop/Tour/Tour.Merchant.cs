using System.Numerics;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Desktop;

partial class Tour
{
    const ushort SMITH = 300;

    /// <summary>Walks to the smith and looks at one of his items.</summary>
    [Station(order: 40)]
    IEnumerable<Step> Merchant()
    {
        yield return WalkTo("the smith", static () => Smith() is { } at ? new(at.X, at.Z) : null);
        yield return Until("the end of the walk", static () => ViewportManager.Me is { IsMove: false });
        // The last click of the walk may have hit the smith already, and any click may hit a passer-by.
        for (var tries = 0; tries < 8 && !UIWindow.IsWindowOpen(WindowId.Vendor); tries++)
        {
            yield return ClickWorld("the smith", static () => Smith() + Vector3.UnitY);
            yield return Pause(3);
        }
        yield return Until("his wares", static () => UIWindow.IsWindowOpen(WindowId.Vendor));
        yield return Pause(0.5);
        yield return Click("UIVendor/UIVendorItem");
        yield return Pause(0.5);
        yield return Picture("merchant");
        while (UIWindow.IsWindowOpen(WindowId.Vendor))
        {
            yield return Press(Key.Escape);
            yield return Pause(0.3);
        }

        static Vector3? Smith() => ViewportManager.UnitList.OfType<WorldCreature>().FirstOrDefault(static one => one.CreatureId == SMITH)?.Position;
    }
}
