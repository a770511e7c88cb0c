using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>Writes what is on the screen into the player's folder when F12 is pressed.</summary>
public sealed class ScreenshotSimple : Component
{
    protected override void OnUpdate()
    {
        if (Game.Input.WasPressed(Key.F12)) TakeHiResShot();
    }

    /// <summary>Takes the picture. The player is told of it only afterwards, so that the picture does not show the words.</summary>
    static void TakeHiResShot()
    {
        if (DataFolder.Path is not { } data) return;
        var folder = Directory.CreateDirectory(Path.Combine(data, "screenshots")).FullName;
        var time = DateTime.Now.ToString("yyyy-MM-dd_HH-mm-ss", CultureInfo.InvariantCulture);
        var path = Path.Combine(folder, $"screen_{Window.Width}x{Window.Height}_{time}.png");
        Window.TakePicture(path, isSaved => PopUp.ShowNotification(isSaved
            ? T("Your picture is in the folder {0}", folder) : T("The picture could not be saved.")));
        Log.Write($"Took screenshot to: {path}");
    }
}
