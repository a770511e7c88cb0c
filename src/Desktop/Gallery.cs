using SkiaSharp;
using Talveria.Client;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Writes a picture of every sample, each in a town of its own. Only those that show the world need a window.</summary>
sealed class Gallery(string folder, Options options)
{
    const int MARGIN = 48;

    readonly List<Task> _writing = [];

    /// <summary>Writes the pictures that the options ask for. False when anything threw, or missed a text or a picture.</summary>
    public bool Write()
    {
        Directory.CreateDirectory(folder);
        var samples = Choose();
        var wantsControls = options.Do is null && options.Wants("controls");
        if (samples is [] && !wantsControls) throw new Options.Fault($"No sample has \"{options.Only}\" in its name.");
        if (wantsControls) ControlSheet.Write(folder);
        var failed = samples.OrderBy(static sample => sample.ShowsWorld).Count(sample => !Write(sample));
        Window.Close();
        Task.WhenAll(_writing).GetAwaiter().GetResult();
        Console.WriteLine($"{samples.Length - failed} shown, {failed} failed; the pictures are in {folder}");
        return failed == 0 && Log.Faults == 0;
    }

    Sample[] Choose()
    {
        // The sheet of skills draws hundreds of pictures, so it comes only when its own name asks for it.
        if (options.Only == SkillSheet.NAME) return [SkillSheet.Sample(folder)];
        if (options.Do is { } script) return [Script.Read(script, folder)];
        return [.. Sample.All().Where(sample => options.Wants(sample.Name))];
    }

    bool Write(Sample sample)
    {
        var size = options.GallerySize;
        if (sample.ShowsWorld && !Window.IsOpen)
        {
            Window.Open("Talveria Reach", size.Width, size.Height);
            Window.ListensToDevices = false;
        }
        var town = new Rehearsal(ArtFolder.Path, options.GalleryLanguage);
        using (town)
        {
            try
            {
                town.EnterTown(size: size);
                Show(sample, town, Path.Combine(folder, sample.Name + ".png"));
            }
            catch (Exception e) when (e is not MissingException) { Game.ErrorSink(e, "sample"); }
        }
        // Texts that were missing are counted only when the town closes.
        string[] faults = [.. town.TakeErrors().Concat(town.Misses).Distinct()];
        foreach (var fault in faults) Console.Error.WriteLine($"{sample.Name}: {fault}");
        return faults is [];
    }

    void Show(Sample sample, Rehearsal town, string path)
    {
        var element = sample.Make(town);
        if (element is { Node.Parent: null })
        {
            // A loose piece would be stretched over the whole screen.
            if (element is not UIWindow && !element.HasPlace) element.Place = Place.On(Corner.Centre);
            Game.Root.Add(element);
        }
        if (element is UIWindow { IsOpen: false } window) window.Show();
        if (sample.ShowsWorld)
        {
            town.Picture(path);
            return;
        }
        if (element is not null) HideAllBut(element);
        town.Step(1);
        if (element is { IsOn: false }) throw new VisitException($"\"{element.Node}\" is hidden.");
        var picture = town.Draw();
        var area = picture.Info.Rect;
        if (element is not null) area.Intersect(SKRectI.Ceiling(SKRect.Inflate(element.ScreenBox, MARGIN * Screen.Scale, MARGIN * Screen.Scale)));
        if (area.IsEmpty) throw new VisitException($"\"{element!.Node}\" lies outside the screen.");
        // Packing the picture takes longer than all the rest, so the next sample does not wait for it.
        _writing.Add(Task.Run(() =>
        {
            using (picture)
            using (var part = picture.Subset(area))
                BitmapDevice.Save(part, path);
        }));
    }

    /// <summary>Hides the rest of the scene, which would only look in at the margins.</summary>
    static void HideAllBut(Element shown)
    {
        // Without a camera, what hangs in the world stays where it was put.
        Camera.Main?.Enabled = false;
        foreach (var label in Game.Persistent.All<WorldLabel>())
            if (label != shown) label.Alpha = 0;
        foreach (var element in Game.Scene!.All<Element>())
        {
            var holdsShown = shown.Node.IsBelow(element.Node);
            var isPartOfShown = element.Node.IsBelow(shown.Node);
            if (!holdsShown && !isPartOfShown) element.Alpha = 0;
        }
    }
}
