/*
 * Renders models into bitmaps for viewing, in three ways that share no state. Draw sets portraits
 * from Portraits.Render in a grid with captions. DrawClips and DrawParty pose a figure's rig, turn
 * the pose into bone matrices, add the figure and what it holds to a Stage, and draw that stage
 * through a camera. The caller owns the returned bitmap and has to dispose of it.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Draws contact sheets of models and clips.</summary>
public static class Sheet
{
    public static SKBitmap Draw(IEnumerable<(string Name, Model Model)> models, int size, int columns)
    {
        var shown = models.ToList();
        // Rounds the rows up, so 7 models in 3 columns get (7 + 2) / 3 = 3 rows. The division
        // needs at least one column.
        var sheet = new SKBitmap(columns * size, (shown.Count + columns - 1) / columns * size);
        using var canvas = new SKCanvas(sheet);
        using var font = new SKFont(SKTypeface.Default, 15);
        using var ink = new SKPaint { Color = new SKColor(0x40, 0x34, 0x3f), IsAntialias = true };
        canvas.Clear(new SKColor(0xb6, 0xa9, 0x8f));
        for (var i = 0; i < shown.Count; i++)
        {
            var x = i % columns * size;
            var y = i / columns * size;
            // The portrait is 24 pixels smaller than its cell: 12 on each side, and 4 above and 20
            // below, where the caption goes.
            using var portrait = Portraits.Render(shown[i].Model, size - 24);
            canvas.DrawBitmap(portrait, x + 12, y + 4, SKSamplingOptions.Default);
            canvas.DrawText($"{shown[i].Name}, {shown[i].Model.Triangles}", x + 8, y + size - 6, SKTextAlign.Left, font, ink);
        }
        return sheet;
    }

    /// <summary>Shows five moments of each clip, with optional models in the hands.</summary>
    public static SKBitmap DrawClips(IEnumerable<(Model Figure, Clip Clip)> acts, Model? right = null, Model? left = null)
    {
        // Each row has three clips.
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
            var x = i % Columns * Moments * Size;
            var y = i / Columns * Size;
            var tall = figure.Height;
            // The end of a loop looks like its start, so it is left out.
            var end = clip.Ending == Ending.Loop ? Moments : Moments - 1;
            // Camera distances are multiples of the figure's height, so small and tall figures
            // fill their pictures equally.
            var view = Matrix4x4.CreateLookAt(new Vector3(0, tall * 1.2f, tall * 3.3f), new Vector3(0, tall * .55f, 0), Vector3.UnitY);
            for (var moment = 0; moment < Moments; moment++)
            {
                // A loop is sampled at 0, 1/5, 2/5, 3/5 and 4/5 of its length. Other clips use 0,
                // 1/4, 1/2, 3/4 and 1, so their last pose shows.
                var pose = clip.PoseAt(clip.Length * moment / end, figure.Rig, figure.Soles);
                var places = figure.Rig.Pose(pose);
                var stage = new Stage().AddFloor(tall * .6f, "#a89c8c").Add(figure, turn, pose);
                // Matrices apply from left to right: first the grip's place in the figure, then
                // the turn of the whole figure. Swapped, the model would leave the hand.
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

    /// <summary>Shows all classes in one image, each with its own weapon.</summary>
    public static SKBitmap DrawParty(int tier)
    {
        const int Wide = 1920, High = 800, PerRow = 7;
        var stage = new Stage();
        for (var id = 0; id < People.ClassNames.Length; id++)
        {
            var (weapon, other) = Gear.WeaponsOf(id, tier);
            var figure = People.ModelOf(People.ClassNames[id], tier);
            var clip = Motions.All[Motions.StanceOf(weapon)];
            var pose = clip.PoseAt(0, figure.Rig, figure.Soles);
            var places = figure.Rig.Pose(pose);
            // Turns each figure on its own spot before moving it. Column 3 of 0 to 6 is the
            // middle, so id 8 stands at x = (1 - 3) * 2.3 = -4.6, one row down at y = -3.2.
            var place = Matrix4x4.CreateRotationY(.42f) * Matrix4x4.CreateTranslation((id % PerRow - 3) * 2.3f, id / PerRow * -3.2f, 0);
            stage.Add(figure, place, pose);
            var held = Gear.Build(weapon);
            // A weapon that covers both hands moves with the bones of the figure.
            if (held.Rig == figure.Rig)
                stage.Add(held, place, pose);
            else
                stage.Add(held, places[figure.Rig["gripR"]] * place);
            if (other is not null)
                stage.Add(Gear.Build(other), places[figure.Rig["gripL"]] * place);
        }
        // A distant camera with a narrow angle keeps perspective slight across the rows. At the
        // figures it sees about 7 units of height and 16.9 of width, enough for columns from -6.9
        // to 6.9.
        var view = Matrix4x4.CreateLookAt(new Vector3(0, 0, 54), new Vector3(0, -.4f, 0), Vector3.UnitY);
        return stage.Draw(Wide, High, view, Matrix4x4.CreatePerspectiveFieldOfView(.13f, (float)Wide / High, 1, 100), new SKColor(0xb9, 0xcd, 0xd8));
    }
}
