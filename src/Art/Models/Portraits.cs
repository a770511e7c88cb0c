using System.Numerics;
using SkiaSharp;

namespace Talveria.Art.Models;

/// <summary>Pictures of single models, for atlases and for looking at.</summary>
public static class Portraits
{
    /// <summary>The whole model on a clear ground, seen from its front left and a little from above.</summary>
    public static SKBitmap Render(Model model, int size, IReadOnlyDictionary<string, Bend>? pose = null, float yaw = -28, float pitch = 16, SKColor background = default)
    {
        pose ??= model.Clips.FirstOrDefault()?.At(0, model.Rig, model.Soles);
        var stage = new Stage().Add(model, Matrix4x4.CreateRotationY(yaw * MathF.PI / 180), pose);
        var (low, high) = stage.Bounds();
        var (centre, reach) = ((low + high) / 2, (high - low).Length() / 2);
        var (sin, cos) = MathF.SinCos(pitch * MathF.PI / 180);
        var view = Matrix4x4.CreateLookAt(centre + new Vector3(0, sin, cos) * reach * 4, centre, Vector3.UnitY);
        var span = MathF.Max(high.X - low.X, (high.Y - low.Y) * cos + (high.Z - low.Z) * sin) * 1.06f;
        return stage.Draw(size, size, view, Matrix4x4.CreateOrthographic(span, span, .1f, reach * 8), background);
    }
}
