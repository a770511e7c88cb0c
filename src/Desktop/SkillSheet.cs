/*
 * Photographs skills one after another and arranges the images in a grid on numbered PNG sheets.
 * Write sets up a stage and a camera once, then casts each skill, lets its effect develop and has
 * Add copy the picture into the skill's cell. Each picture passes through one file in the folder,
 * which the next one overwrites, so the skills must be handled strictly in turn.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Draws the effect of every skill, many to a page.</summary>
static class SkillSheet
{
    /// <summary>
    /// Names the sample, the sheets ("every-skill-1.png" and so on) and the file that Add reuses
    /// ("every-skill.png"). The number keeps the sheets apart from that file.
    /// </summary>
    public const string NAME = "every-skill";

    /// <summary>
    /// One sheet holds 7 * 6 = 42 skills and measures 1960 by 1200 pixels.
    /// </summary>
    const int COLUMNS = 7, ROWS = 6;

    /// <summary>The size of an image in pixels.</summary>
    const int WIDTH = 280, HEIGHT = 200;

    /// <summary>Seconds between the cast and the image.</summary>
    const double MOMENT = 0.3;

    public static Sample Sample(string folder) => new(NAME, ShowsWorld: true, driver =>
    {
        Write((SimulatedGame)driver, folder);
        return null;
    });

    static void Write(SimulatedGame town, string folder)
    {
        var stage = new SkillStage(town);
        LookAt(WorldManager.GetHeight(SkillStage.Middle.X, SkillStage.Middle.Y) + Vector3.UnitY);
        // Chunk leaves the last page short: 50 skills would give pages of 42 and 8, and the
        // remaining cells stay empty. Index counts from 0, the file names from 1.
        foreach (var (number, page) in SkillStage.Skills.Chunk(COLUMNS * ROWS).Index())
        {
            using var sheet = SKSurface.Create(new SKImageInfo(COLUMNS * WIDTH, ROWS * HEIGHT));
            foreach (var (place, skill) in page.Index())
            {
                stage.Cast(skill);
                // The time until the image counts from here, when an effect is on, and not from
                // the call of Cast.
                town.WaitUntil(() => Game.Root.All<SkillTemplate>().Exists(static effect => effect.IsOn));
                // Step(MOMENT) would run a few long frames, and the effect would jump.
                for (var time = 0.0; time < MOMENT; time += 0.02) town.Step();
                // Cells fill row by row. Place 9 is column 9 % 7 = 2 and row 9 / 7 = 1, so its
                // corner is at (560, 200).
                Add(sheet.Canvas, SKRect.Create(place % COLUMNS * WIDTH, place / COLUMNS * HEIGHT, WIDTH, HEIGHT), skill, folder);
                // Gives the effect time to end. One that was still on would satisfy the wait for
                // the next skill at once.
                town.Step(1.5);
            }
            using var picture = sheet.Snapshot();
            BitmapDevice.Save(picture, Path.Combine(folder, $"{NAME}-{number + 1}.png"));
        }
    }

    static void LookAt(Vector3 middle)
    {
        // The window shows the newest camera.
        var camera = new Camera { Light = Camera.Main!.Light, Background = Camera.Main.Background };
        // Light and background were taken from Camera.Main before this camera joins the scene.
        Game.Scene!.Add(new Node("Stage")).Add(camera);
        camera.Node.Position = middle + new Vector3(0, 12.5f, -13);
        camera.Field = 23;
        camera.LookAt(middle);
    }

    static void Add(SKCanvas canvas, SKRect cell, ushort skill, string folder)
    {
        // Repeated for each picture, so that a root element added since the last one is hidden
        // too.
        foreach (var element in Game.Root.All<Element>())
            if (element.Parent is null) element.Alpha = 0;
        var path = Path.Combine(folder, NAME + ".png");
        Window.TakePicture(path);
        // The frame has to run between the request for the picture and the reading of its file. It
        // is very short so that the effect hardly moves on.
        Window.RunFrame(0.001);
        using var picture = SKImage.FromEncodedData(File.ReadAllBytes(path));
        // Crops the sides equally to the shape of a cell. A picture of 1280 by 720 keeps 720 * 280
        // / 200 = 1008 pixels of its width, so the margin is (1280 - 1008) / 2 = 136.
        var margin = (picture.Width - (float)picture.Height * WIDTH / HEIGHT) / 2;
        canvas.DrawImage(picture, new(margin, 0, picture.Width - margin, picture.Height), cell,
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        using var font = new SKFont(SKTypeface.Default, 14);
        using var ink = new SKPaint { Color = SKColors.White };
        var name = LanguageManager.GetText(LanguageFile.SkillName, (int)skill);
        canvas.DrawText($"{skill}  {name}", cell.Left + 6, cell.Bottom - 7, SKTextAlign.Left, font, ink);
    }
}
