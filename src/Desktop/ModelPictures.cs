/*
 * Loads the models of the matching bundles under one node, then lets a screenshot tool work
 * through them in a square window. The models load before the window opens, so a prefix without
 * models ends the run with no window shown. The capture advances only while frames run, so the
 * method runs them itself instead of calling `Window.Run`.
 */
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Writes an image of each model in some art bundles, by means of <see cref="ScreenShot"/>.</summary>
static class ModelPictures
{
    const int EDGE = 512;

    /// <param name="prefix">The first letters of the bundle names.</param>
    /// <returns>False if an image could not be written.</returns>
    public static bool Write(string prefix, Options options)
    {
        DataFolder.Open(options.Data);
        var models = LoadModels(prefix);
        if (models.Children.Count == 0) throw new Options.InvalidOptionException($"No bundle that begins with \"{prefix}\" contains a model.");
        var succeeded = true;
        // Errors reported here don't stop the capture: the lambda clears the captured flag, and
        // the remaining models still get their turn.
        Game.ErrorSink = (e, where) =>
        {
            succeeded = false;
            Log.Error(e, where);
        };
        Window.Open(Edition.ProductName, EDGE, EDGE);
        Quality.Chosen = Quality.High;
        var camera = new Camera { Picture = new(EDGE, EDGE), Field = 20, Light = Client.Ui.CharacterPreview.Light };
        var tool = new ScreenShot(camera) { Parent = models, Monster = prefix.StartsWith("m_", StringComparison.Ordinal) };
        Game.Root.Add(models);
        Game.Root.Add(new Node("camera", camera, tool));
        // Ends when the capture is done or when the game is asked to quit, whichever comes first.
        for (var work = tool.Capture(); work.IsRunning && !Game.WantsToQuit;) Window.RunFrame();
        Window.Close();
        Console.WriteLine($"The pictures are in {Path.Combine(options.Data, "ScreenShots")}");
        return succeeded;
    }

    /// <summary>
    /// Gives one child per model file, so a bundle with three models adds three nodes and one
    /// without any adds none. The prefix is case-sensitive.
    /// </summary>
    static Node LoadModels(string prefix)
    {
        var art = new Bundles(ArtFolder.Path);
        var models = new Node("models");
        foreach (var info in art.All.Where(info => info.Id.StartsWith(prefix, StringComparison.Ordinal)))
        {
            var bundle = new Bundle(info.Id, art.Read(info.Id)!);
            foreach (var file in bundle.Files.Where(static file => file.Kind == AssetKind.Model))
                models.Add(new Node(file.Name, new Model { Asset = Engine.Assets.Get<ModelAsset>(bundle, file.Name), HasBlob = false }));
        }
        return models;
    }
}
