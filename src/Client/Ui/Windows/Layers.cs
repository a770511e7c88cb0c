namespace Talveria.Client.Ui;

/// <summary>What lies above what on the screen. A scene's own screens and windows lie at 0.</summary>
public static class Layers
{
    public const int Hud = -50, Common = 50, Menu = 55, Requests = 60, PopUps = 100, Effects = 1900, ToolTips = 2000, Saver = 3000;
}
