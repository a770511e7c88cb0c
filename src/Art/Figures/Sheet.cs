using System.Numerics;
using SkiaSharp;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>A contact sheet: models side by side, each as large as its tile allows.</summary>
public static class Sheet
{
    public static SKBitmap Draw(IEnumerable<(string Name, Model Model)> models, int size, int columns)
    {
        var shown = models.ToList();
        var sheet = new SKBitmap(columns * size, (shown.Count + columns - 1) / columns * size);
        using var canvas = new SKCanvas(sheet);
        using var font = new SKFont(SKTypeface.Default, 15);
        using var ink = new SKPaint { Color = new SKColor(0x40, 0x34, 0x3f), IsAntialias = true };
        canvas.Clear(new SKColor(0xb6, 0xa9, 0x8f));
        for (var i = 0; i < shown.Count; i++)
        {
            var (x, y) = (i % columns * size, i / columns * size);
            using var portrait = Portraits.Render(shown[i].Model, size - 24);
            canvas.DrawBitmap(portrait, x + 12, y + 4, SKSamplingOptions.Default);
            canvas.DrawText($"{shown[i].Name}, {shown[i].Model.Triangles}", x + 8, y + size - 6, SKTextAlign.Left, font, ink);
        }
        return sheet;
    }

    /// <summary>Five moments of each clip, by a figure with something in its hands.</summary>
    public static SKBitmap DrawClips(IEnumerable<(Model Figure, Clip Clip)> acts, Model? right = null, Model? left = null)
    {
        const int Moments = 5, Size = 150, Columns = 3;
        var shown = acts.ToList();
        var sheet = new SKBitmap(Columns * Moments * Size, (shown.Count + Columns - 1) / Columns * Size);
        using var canvas = new SKCanvas(sheet);
        using var font = new SKFont(SKTypeface.Default, 13);
        using var ink = new SKPaint { Color = new SKColor(0x40, 0x34, 0x3f), IsAntialias = true };
        canvas.Clear(new SKColor(0xb6, 0xa9, 0x8f));
        var turn = Matrix4x4.CreateRotationY(-35 * MathF.PI / 180);
        foreach (var (i, (figure, clip)) in shown.Index())
        {
            var (x, y) = (i % Columns * Moments * Size, i / Columns * Size);
            var (tall, end) = (figure.Height, clip.Ending == Ending.Loop ? Moments : Moments - 1);
            var view = Matrix4x4.CreateLookAt(new Vector3(0, tall * 1.2f, tall * 3.3f), new Vector3(0, tall * .55f, 0), Vector3.UnitY);
            for (var moment = 0; moment < Moments; moment++)
            {
                var pose = clip.At(clip.Length * moment / end, figure.Rig, figure.Soles);
                var places = figure.Rig.Pose(pose);
                var stage = new Stage().AddFloor(tall * .6f, "#a89c8c").Add(figure, turn, pose);
                if (right is not null)
                    stage.Add(right, places[figure.Rig["gripR"]] * turn);
                if (left is not null)
                    stage.Add(left, places[figure.Rig["gripL"]] * turn);
                using var picture = stage.Draw(Size, Size, view, Matrix4x4.CreateOrthographic(tall * 1.8f, tall * 1.8f, .1f, tall * 10));
                canvas.DrawBitmap(picture, x + moment * Size, y, SKSamplingOptions.Default);
            }
            canvas.DrawText(clip.Name, x + 6, y + 14, SKTextAlign.Left, font, ink);
        }
        return sheet;
    }

    /// <summary>Every class with its own weapon, in the stance in which it is held.</summary>
    public static SKBitmap DrawParty(int tier)
    {
        const int Wide = 1920, High = 1080, Row = 7;
        var stances = new Dictionary<int, string>
        {
            [2] = "stand two", [3] = "box", [8] = "shoot", [12] = "stand staff", [13] = "stand staff", [6] = "stand staff",
            [7] = "stand staff", [81] = "stand dual", [84] = "stand gun", [90] = "stand orb",
        };
        var stage = new Stage().AddFloor(15, "#b6a98f");
        for (var id = 0; id < People.Names.Length; id++)
        {
            var (weapon, other) = Gear.ArmsOf(id, tier);
            var figure = People.Dress(People.Names[id], tier);
            var clip = Motions.All[stances.GetValueOrDefault(weapon.Kind, "stand guard")];
            var pose = clip.At(clip.Name == "shoot" ? .4f : 0, figure.Rig, figure.Soles);
            var places = figure.Rig.Pose(pose);
            var place = Matrix4x4.CreateRotationY(-.45f) * Matrix4x4.CreateTranslation((id % Row - 3) * 2f, 0, id / Row * 4.6f);
            stage.Add(figure, place, pose);
            var held = Gear.Build(weapon);
            stage.Add(held, held.Rig == figure.Rig ? place : places[figure.Rig["gripR"]] * place, held.Rig == figure.Rig ? pose : null);
            if (other is not null)
                stage.Add(Gear.Build(other), places[figure.Rig["gripL"]] * place);
        }
        var view = Matrix4x4.CreateLookAt(new Vector3(0, 7, 25), new Vector3(0, 1.1f, 1.8f), Vector3.UnitY);
        return stage.Draw(Wide, High, view, Matrix4x4.CreatePerspectiveFieldOfView(.34f, (float)Wide / High, 1, 100), new SKColor(0xb9, 0xcd, 0xd8));
    }
}
