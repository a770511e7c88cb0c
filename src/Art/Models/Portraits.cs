using System.Numerics;
using SkiaSharp;

namespace Talveria.Art.Models;

/// <summary>Pictures of single models, for atlases and for looking at.</summary>
public static class Portraits
{
    // Degrees by which the model is turned, and by which the eye looks down on it.
    const float Yaw = -28, Pitch = 16;

    // How high a person reaches with a hat, in heights.
    const float Hat = 1.18f;

    /// <summary>The model on a clear ground, seen from its front and a little from above: the whole of it, or only so much of its top.</summary>
    public static SKBitmap Render(Model model, int size, float part = 1)
    {
        var pose = model.Clips.FirstOrDefault()?.At(0, model.Rig, model.Soles);
        var stage = new Stage().Add(model, Matrix4x4.CreateRotationY(Yaw * MathF.PI / 180), pose);
        var (low, high) = stage.Bounds();
        // What is held aloft doesn't push the face out of the picture.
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
