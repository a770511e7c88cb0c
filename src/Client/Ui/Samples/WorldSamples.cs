namespace Talveria.Client.Ui;

/// <summary>Samples of the whole screen, with the 3D world.</summary>
static class WorldSamples
{
    [Gallery(World = true)] static void Town(GameDriver driver) => driver.Step(1);
    [Gallery(World = true)] static void HuntingGround(GameDriver driver) => driver.Warp(GameDriver.HUNTING_GROUND, 68, 130);
}
