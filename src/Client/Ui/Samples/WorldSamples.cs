namespace Talveria.Client.Ui;

/// <summary>Samples of the whole screen, with the 3D world.</summary>
static class WorldSamples
{
    [Gallery(World = true)] static void Town(Visitor visitor) => visitor.Step(1);
    [Gallery(World = true)] static void HuntingGround(Visitor visitor) => visitor.Warp(Visitor.HUNTING_GROUND, 68, 130);
}
