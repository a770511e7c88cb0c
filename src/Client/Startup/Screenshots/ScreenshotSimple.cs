using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>Writes what is on the screen into the player's folder when F12 is pressed.</summary>
public sealed class ScreenshotSimple : Component
{
    protected override void OnUpdate()
    {
        if (Game.Input.WasPressed(Key.F12)) Take();
    }

    void Take()
    {
        if (TakeHiResShot() is not { } path) return;
        // Once it is taken, so that the picture does not show the words.
        Later(0.1, () => PopUp.ShowNotification(File.Exists(path)
            ? T("Your picture is in the folder {0}", Path.GetDirectoryName(path)) : T("The picture could not be saved.")));
    }

    /// <summary>Gives where the picture will be.</summary>
    public static string? TakeHiResShot()
    {
        if (DataFolder.Path is not { } data) return null;
        var folder = Directory.CreateDirectory(Path.Combine(data, "screenshots")).FullName;
        var time = DateTime.Now.ToString("yyyy-MM-dd_HH-mm-ss", CultureInfo.InvariantCulture);
        var path = Path.Combine(folder, $"screen_{Window.Width}x{Window.Height}_{time}.png");
        Window.TakePicture(path);
        Log.Write($"Took screenshot to: {path}");
        return path;
    }
}
