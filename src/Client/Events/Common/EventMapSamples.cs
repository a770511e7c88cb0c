/*
 * Brings the game driver to each event map for a screenshot. Eight samples only warp to a map and
 * a position, four by a named location and four by map number. The others first start an event by
 * command and let it run, so that there is something to see.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Gallery screenshots of the event maps, each from a recognisable spot. The last three show a running event.</summary>
static class EventMapSamples
{
    [Gallery(World = true)] static void BloodKeep(GameDriver driver) => driver.Warp(WorldLocation.BloodCastle, 128.5f, 103);
    [Gallery(World = true)] static void ChaosHold(GameDriver driver) => driver.Warp(WorldLocation.ChaosCastle, 27, 103);
    [Gallery(World = true)] static void CrownAtoll(GameDriver driver) => driver.Warp(WorldLocation.CastleSiege, 129, 106);
    [Gallery(World = true)] static void ProvingDeep(GameDriver driver) => driver.Warp(WorldLocation.LandOfTrials, 125, 73);
    [Gallery(World = true)] static void DevilsDeck(GameDriver driver) => driver.Warp(40, 120, 135);
    [Gallery(World = true)] static void FiveBeacons(GameDriver driver) => driver.Warp(41, 128, 175);
    [Gallery(World = true)] static void GhostTide(GameDriver driver) => driver.Warp(42, 117, 92);
    [Gallery(World = true)] static void DryDock(GameDriver driver) => driver.Warp(43, 117, 132);

    [Gallery(World = true)] static void BeaconWar(GameDriver driver) => driver.Command("event beacons").Step(8).Warp(41, 130, 173);
    [Gallery(World = true)] static void BallMatch(GameDriver driver) => driver.Command("event soccer").Step(8);

    [Gallery(World = true)]
    static void PearlBank(GameDriver driver)
    {
        // GetData is evaluated after the calls before it in the chain, so it is asked for the
        // entry only once the commands have been issued.
        driver.Command("event pearls").Step(2).Command("bed 2").Step(1).Click(PandoraManager.GetData(1)!.MiningArea!.Node);
        // The button is found by a string, so the compiler does not notice if its name changes.
        driver.Step(3).Locate<UIPandora>().Click("_continueButton");
        driver.Step(4.9);
    }
}
