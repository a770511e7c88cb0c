namespace Talveria.Client.Ui;

/// <summary>
/// The order in which layers cover each other. A scene's own screens and windows are at 0. The common windows are above them, or behind
/// them while one of the scene's windows is focused.
/// </summary>
public static class Layers
{
    public const int Hud = -50, Behind = -1, Common = 50, Menu = 55, Requests = 60, Cinematic = 90;
    public const int PopUps = 100, Effects = 1900, ToolTips = 2000, BatterySaver = 3000;
}
