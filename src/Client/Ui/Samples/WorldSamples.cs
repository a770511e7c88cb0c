namespace Talveria.Client.Ui;

/// <summary>Samples of the whole screen, with the 3D world.</summary>
static class WorldSamples
{
    [Gallery(World = true)] static void Town(GameDriver visitor) => visitor.Step(1);
    [Gallery(World = true)] static void HuntingGround(GameDriver visitor) => visitor.Warp(GameDriver.HUNTING_GROUND, 68, 130);
}
