using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Goes through the gate to the next map and fights there. This station is the last because it does not end in town.</summary>
    [Station(order: 1000)]
    IEnumerable<Step> Beasts()
    {
        yield return WalkTo("the gate", static () => GateManager.Gates is [var gate, ..] ? new(gate.X, gate.Y) : null);
        yield return Picture("gate");
        // The last click of the walk may have hit the gate already.
        if (!UIPopUpManager.IsActiveInstance())
            yield return ClickWorld("the gate", static () => WorldManager.GetHeight(GateManager.Gates[0].X, GateManager.Gates[0].Y) + Vector3.UnitY);
        yield return Click("UIPopUpManager/_accept");
        yield return Until("the next map", static () => WorldManager.World == Realm.World.HUNTING_GROUND && !WorldManager.IsLoading);
        yield return Pause(3);
        yield return Picture("ribwater");
        yield return WalkTo("the burrs", static () => new(68, 130));
        yield return Pause(2);
        yield return Picture("beasts");
        yield return ClickWorld("a burr", Foe);
        yield return Until("the first hit", static () => ViewportManager.FindUnit(ViewportManager.Target) is { HP: < 100 });
        yield return Until("the burr's death", static () => ViewportManager.Target == ViewportManager.NO_TARGET);
        yield return Click("UIAutoAttackButton");
        yield return Until("the hunt", static () => AutoAttack.IsAutoAttack && ViewportManager.FindUnit(ViewportManager.Target) is { HP: < 100 });
        yield return Picture("hunt");
        yield return Click("UIAutoAttackButton");

        // With #peace no other monster joins the boss Old Tollen, and with #hero the character survives the fight.
        yield return Say("#peace");
        yield return Say("#hero");
        yield return Say("#warp 2 167 58");
        yield return Until("Old Tollen", static () =>
            !WorldManager.IsLoading && ViewportManager.Me!.Position.X > 160 && ViewportManager.GetNearestTarget(0) is not null);
        yield return Pause(5);
        yield return ClickWorld("Old Tollen", Foe);
        yield return Until("the boss's health bar", static () => NamePlate.Boss is not null, timeout: 60);
        // Selects the second skill of the bar, which the right mouse button then casts.
        yield return Press(Key.D2);
        yield return ClickWorld("Old Tollen", Foe, MouseButton.Right);
        yield return Pause(0.45);
        yield return Picture("fight");

        static Vector3? Foe() => ViewportManager.GetNearestTarget(0)?.Position + Vector3.UnitY * 0.4f;
    }
}
