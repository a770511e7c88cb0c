using System.Numerics;
using SkiaSharp;

namespace Talveria.Art.Models;

/// <summary>Renders single models, for atlases and contact sheets.</summary>
public static class Portraits
{
    // Degrees by which the model is turned, and by which the camera looks down.
    const float Yaw = -28, Pitch = 16;

    // Height of a person with a hat, relative to one without.
    const float Hat = 1.23f;

    /// <summary>Renders a model on a transparent background, from the front and slightly above. A part below 1 shows only that much of its top.</summary>
    public static SKBitmap Render(Model model, int size, float part = 1)
    {
        var pose = model.Clips.FirstOrDefault()?.PoseAt(0, model.Rig, model.Soles);
        var stage = new Stage().Add(model, Matrix4x4.CreateRotationY(Yaw * MathF.PI / 180), pose);
        var (low, high) = stage.Bounds();
        // Fixed bounds, so that a raised weapon doesn't push the face out of the image. The face is left of the middle.
        if (part < 1)
        {
            low = low with { X = -model.Height / 3, Y = model.Height * (Hat - part) };
            high = high with { X = model.Height / 4, Y = MathF.Min(high.Y, model.Height * Hat) };
        }
        var centre = (low + high) / 2;
        var reach = (high - low).Length() / 2;
        var (sin, cos) = MathF.SinCos(Pitch * MathF.PI / 180);
        var view = Matrix4x4.CreateLookAt(centre + new Vector3(0, sin, cos) * reach * 4, centre, Vector3.UnitY);
        var tall = (high.Y - low.Y) * cos + (part < 1 ? 0 : (high.Z - low.Z) * sin);
        var span = (part < 1 ? tall : MathF.Max(high.X - low.X, tall)) * 1.06f;
        return stage.Draw(size, size, view, Matrix4x4.CreateOrthographic(span, span, .1f, reach * 8));
    }
}
