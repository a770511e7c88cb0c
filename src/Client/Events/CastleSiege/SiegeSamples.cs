using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>Gallery samples of the siege.</summary>
static class SiegeSamples
{
    /// <summary>The creature IDs of the NPCs.</summary>
    public const ushort LEVER = 48, ARK = 49, CLERK = 52, GUARD = 53;

    [Gallery(World = true)] static void Gate(GameDriver visitor) => Begin(visitor).Warp(WorldLocation.CastleSiege, 129, 70);
    [Gallery(World = true)] static void Tower(GameDriver visitor) => Begin(visitor).Warp(WorldLocation.CastleSiege, 160, 96);
    [Gallery(World = true)] static void Raid(GameDriver visitor) => Begin(visitor.Command("atoll")).Step(12).Click("UICastleSiegeMercenary/_useButton");
    [Gallery(World = true)] static void Shield(GameDriver visitor) => Begin(visitor).Warp(WorldLocation.CastleSiege, 130, 123);
    [Gallery(World = true)] static void Ark(GameDriver visitor) => visitor.Command("atoll").Warp(WorldLocation.CastleSiege, 114, 150);
    [Gallery(World = true)] static void Crown(GameDriver visitor) => AtTheCrown(visitor);

    public static GameDriver Begin(GameDriver visitor)
    {
        visitor.Command("event siege").WaitUntil(static () => CastleSiege.Instance.IsRunning && !WorldManager.IsLoading && !UserManager.IsLoadingWorld);
        return visitor.Step(1);
    }

    public static GameDriver AtTheCrown(GameDriver visitor) => Begin(visitor).Command("breach").Step(4);

    public static Locator Talk<T>(GameDriver visitor, ushort npc) where T : Element
    {
        visitor.TalkTo(npc);
        return visitor.Step(0.5).Locate<T>();
    }

    public static Locator AtTheArk(GameDriver visitor)
    {
        visitor.Command("hero").Command("atoll").Warp(WorldLocation.CastleSiege, 114, 150);
        return Talk<UiCastleSiegeArk>(visitor, ARK);
    }
}
