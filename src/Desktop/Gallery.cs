using SkiaSharp;
using Talveria.Client;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Writes an image of each sample, in a new practice realm every time. Samples of the world need a window, and come last.</summary>
sealed class Gallery(string folder, Options options)
{
    const int MARGIN = 48;

    readonly List<Task> _writing = [];

    /// <summary>Writes the images that the options select. Returns false after an exception, a missing text or missing art.</summary>
    public bool Write()
    {
        Directory.CreateDirectory(folder);
        var samples = Choose();
        var wantsControls = options.Do is null && options.Wants("controls");
        if (samples is [] && !wantsControls) throw new Options.InvalidOptionException($"No sample has \"{options.Only}\" in its name.");
        if (wantsControls) ControlSheet.Write(folder);
        var failed = samples.OrderBy(static sample => sample.ShowsWorld).Count(sample => !Write(sample));
        Window.Close();
        Task.WhenAll(_writing).GetAwaiter().GetResult();
        Console.WriteLine($"{samples.Length - failed} shown, {failed} failed; the pictures are in {folder}");
        return failed == 0 && Log.ErrorCount == 0;
    }

    Sample[] Choose()
    {
        // The skill sheet takes long, so it is written only when its exact name is given.
        if (options.Only == SkillSheet.NAME) return [SkillSheet.Sample(folder)];
        if (options.Do is { } script) return [Script.Read(script, folder)];
        return [.. Sample.All().Where(sample => options.Wants(sample.Name))];
    }

    bool Write(Sample sample)
    {
        var size = options.GallerySize;
        if (sample.ShowsWorld && !Window.IsOpen)
        {
            Window.Open(Edition.ProductName, size.Width, size.Height);
            Window.ListensToDevices = false;
        }
        var town = new SimulatedGame(ArtFolder.Path, options.GalleryLanguage);
        using (town)
        {
            try
            {
                town.EnterTown(size: size);
                Show(sample, town, Path.Combine(folder, sample.Name + ".png"));
            }
            catch (Exception e) when (e is not MissingException) { Game.ErrorSink(e, "sample"); }
        }
        // The game reports missing texts only when it is disposed.
        string[] faults = [.. town.TakeErrors().Concat(town.MissingAssets).Distinct()];
        foreach (var fault in faults) Console.Error.WriteLine($"{sample.Name}: {fault}");
        return faults is [];
    }

    void Show(Sample sample, SimulatedGame town, string path)
    {
        var element = sample.Make(town);
        if (element is { Node.Parent: null })
        {
            // Without a Place, the element would fill the whole screen.
            if (element is not UIWindow && !element.HasPlace) element.Place = Place.On(Corner.Centre);
            Game.Root.Add(element);
        }
        if (element is UIWindow { IsOpen: false } window) window.Show();
        if (sample.ShowsWorld)
        {
            town.SaveScreenshot(path);
            return;
        }
        if (element is not null) HideAllBut(element);
        town.Step(1);
        if (element is { IsOn: false }) throw new GameDriverException($"\"{element.Node}\" is hidden.");
        var picture = town.Draw();
        var area = picture.Info.Rect;
        if (element is not null) area.Intersect(SKRectI.Ceiling(SKRect.Inflate(element.ScreenBox, MARGIN * Screen.Scale, MARGIN * Screen.Scale)));
        if (area.IsEmpty) throw new GameDriverException($"\"{element!.Node}\" is outside the screen.");
        // Encoding the PNG takes longer than everything else, so it runs in the background.
        _writing.Add(Task.Run(() =>
        {
            using (picture)
            using (var part = picture.Subset(area))
                BitmapDevice.Save(part, path);
        }));
    }

    /// <summary>Hides the rest of the scene, which would otherwise show in the margins.</summary>
    static void HideAllBut(Element shown)
    {
        // Without a camera, world labels keep their position on the screen.
        Camera.Main?.Enabled = false;
        foreach (var label in Game.Persistent.All<WorldLabel>())
            if (label != shown) label.Alpha = 0;
        foreach (var element in Game.Scene!.All<Element>())
        {
            var holdsShown = shown.Node.IsSameOrBelow(element.Node);
            var isPartOfShown = element.Node.IsSameOrBelow(shown.Node);
            if (!holdsShown && !isPartOfShown) element.Alpha = 0;
        }
    }
}
