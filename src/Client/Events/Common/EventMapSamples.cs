using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Gallery screenshots of the event maps, each from a recognisable spot. The last three show a running event.</summary>
static class EventMapSamples
{
    [Gallery(World = true)] static void BloodKeep(GameDriver visitor) => visitor.Warp(WorldLocation.BloodCastle, 128.5f, 103);
    [Gallery(World = true)] static void ChaosHold(GameDriver visitor) => visitor.Warp(WorldLocation.ChaosCastle, 27, 103);
    [Gallery(World = true)] static void CrownAtoll(GameDriver visitor) => visitor.Warp(WorldLocation.CastleSiege, 129, 106);
    [Gallery(World = true)] static void ProvingDeep(GameDriver visitor) => visitor.Warp(WorldLocation.LandOfTrials, 125, 73);
    [Gallery(World = true)] static void DevilsDeck(GameDriver visitor) => visitor.Warp(40, 120, 135);
    [Gallery(World = true)] static void FiveBeacons(GameDriver visitor) => visitor.Warp(41, 128, 175);
    [Gallery(World = true)] static void GhostTide(GameDriver visitor) => visitor.Warp(42, 117, 92);
    [Gallery(World = true)] static void DryDock(GameDriver visitor) => visitor.Warp(43, 117, 132);

    [Gallery(World = true)] static void BeaconWar(GameDriver visitor) => visitor.Command("event beacons").Step(8).Warp(41, 130, 173);
    [Gallery(World = true)] static void BallMatch(GameDriver visitor) => visitor.Command("event soccer").Step(8);

    [Gallery(World = true)]
    static void PearlBank(GameDriver visitor)
    {
        visitor.Command("event pearls").Step(2).Command("bed 2").Step(1).Click(PandoraManager.GetData(1)!.MiningArea!.Node);
        visitor.Step(3).Locate<UIPandora>().Click("_continueButton");
        visitor.Step(4.9);
    }
}
