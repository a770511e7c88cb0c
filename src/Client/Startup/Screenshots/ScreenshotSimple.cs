using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>Saves a screenshot in the data folder when F12 is pressed.</summary>
public sealed class ScreenshotSimple : Component
{
    protected override void OnUpdate()
    {
        if (Game.Input.WasPressed(Key.F12)) TakeHiResShot();
    }

    /// <summary>Saves the screenshot. The notification comes afterwards, so that it is not in the image.</summary>
    static void TakeHiResShot()
    {
        if (DataFolder.Path is not { } data) return;
        var folder = Directory.CreateDirectory(Path.Combine(data, "screenshots")).FullName;
        var time = DateTime.Now.ToString("yyyy-MM-dd_HH-mm-ss", CultureInfo.InvariantCulture);
        var path = Path.Combine(folder, $"screen_{Window.Width}x{Window.Height}_{time}.png");
        Window.TakePicture(path, isSaved =>
        {
            if (isSaved) Log.Write($"Took screenshot to: {path}");
            PopUp.ShowNotification(isSaved ? T("Your picture is in the folder {0}", folder) : T("The picture could not be saved."));
        });
    }
}
