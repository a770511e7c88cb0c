namespace Talveria.Client.Ui;

/// <summary>What lies above what on the screen. A scene's own screens lie at 0.</summary>
public static class Layers
{
    public const int Common = 50, PopUps = 100, Effects = 1900, ToolTips = 2000;
}
