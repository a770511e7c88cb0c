namespace Talveria.Client.Ui;

/// <summary>The game as a player sees it.</summary>
static class WorldSamples
{
    [Gallery(World = true)] static void Town(Visitor visitor) => visitor.Step(1);
    [Gallery(World = true)] static void HuntingGround(Visitor visitor) => visitor.Warp(Visitor.HUNTING_GROUND, 68, 130);
}
