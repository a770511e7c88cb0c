/*
 * Brings a game driver into the states of the siege that the gallery's samples need. Begin starts
 * the event and waits for it, AtTheCrown builds on that, and Talk opens an NPC's window and
 * returns its locator. The ark is reached without Begin, so its samples start no siege.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>Gallery samples of the siege.</summary>
static class SiegeSamples
{
    /// <summary>The creature IDs of the NPCs.</summary>
    public const ushort LEVER = 48, ARK = 49, CLERK = 52, GUARD = 53;

    [Gallery(World = true)] static void Gate(GameDriver driver) => Begin(driver).Warp(WorldLocation.CastleSiege, 129, 70);
    [Gallery(World = true)] static void Tower(GameDriver driver) => Begin(driver).Warp(WorldLocation.CastleSiege, 160, 96);
    [Gallery(World = true)] static void Raid(GameDriver driver) => Begin(driver.Command("atoll")).Step(12).Click("UICastleSiegeMercenary/_useButton");
    [Gallery(World = true)] static void Shield(GameDriver driver) => Begin(driver).Warp(WorldLocation.CastleSiege, 130, 123);
    [Gallery(World = true)] static void Ark(GameDriver driver) => driver.Command("atoll").Warp(WorldLocation.CastleSiege, 114, 150);
    [Gallery(World = true)] static void Crown(GameDriver driver) => AtTheCrown(driver);

    public static GameDriver Begin(GameDriver driver)
    {
        // Goes on only when the siege runs and both loads are over, so the warps and commands that
        // callers chain on act in a loaded world.
        driver.Command("event siege").WaitUntil(static () => CastleSiege.Instance.IsRunning && !WorldManager.IsLoading && !UserManager.IsLoadingWorld);
        return driver.Step(1);
    }

    public static GameDriver AtTheCrown(GameDriver driver) => Begin(driver).Command("breach").Step(4);

    public static Locator Talk<T>(GameDriver driver, ushort npc) where T : Element
    {
        driver.TalkTo(npc);
        return driver.Step(0.5).Locate<T>();
    }

    public static Locator AtTheArk(GameDriver driver)
    {
        driver.Command("hero").Command("atoll").Warp(WorldLocation.CastleSiege, 114, 150);
        return Talk<UiCastleSiegeArk>(driver, ARK);
    }
}
