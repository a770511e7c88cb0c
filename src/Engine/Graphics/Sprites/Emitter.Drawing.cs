/*
 * Turns an emitter's living particles into patches for the sprite batch. Draw works out what all
 * particles share once, then gives each visible one its size, directions, tint and sheet cell. It
 * only reads the particles, which OnUpdate moves and ages. Each patch is stored in the batch at
 * once, but gets its triangles only when DepthOrder.Show runs, so that must follow the Draw calls.
 */
using System.Numerics;

namespace Talveria.Engine;

partial class Emitter
{
    /// <summary>The sprite's rectangle in the atlas, and the name that it was looked up for.</summary>
    Vector4 _area;
    string? _areaOf;

    /// <summary>Adds the particles that are in view.</summary>
    internal void Draw(DepthOrder order, Atlas atlas, in ViewFrustum view, in Facing camera)
    {
        if (_areaOf != Sprite)
        {
            _areaOf = Sprite;
            // A sprite that isn't found leaves an empty area, which is kept too, so the search
            // isn't repeated until Sprite changes.
            _area = atlas.Find(Sprite) ?? default;
        }
        if (_area == default) return;
        ref readonly var world = ref Node.World;
        var scale = SizeFactor * Scale;
        var reach = Math.Max(Swell, Math.Max(Size.X, Size.Y)) * Math.Max(1, Long) * scale;
        var look = Patch.LookOf(Blend, Glow > 0 ? Glow : 1, Math.Min(Glow, 2) / 2, false);
        var young = TintAt(0);
        var halfway = TintAt(1);
        var old = TintAt(2);
        var isTurned = Flat || IsLong || Roll != 0 || Tilt != 0 || Spin != 0;
        var isSheet = Sheet != Vector2.One;
        foreach (ref readonly var particle in _particles.AsSpan())
        {
            if (!particle.IsAlive) continue;
            // With Follow, particles are simulated in the node's space; otherwise they are already
            // in world space.
            var place = Follow ? Vector3.Transform(particle.Position, world) : particle.Position;
            if (!view.Touches(place, reach)) continue;
            var part = particle.Age / particle.Life;
            var half = SizeAt(part) * scale / 2;
            var (across, along) = isTurned ? Turn(particle, world, camera) : (camera.Right, camera.Up);
            along *= half * Long;
            var tint = part < 0.5f ? Vector4.Lerp(young, halfway, part * 2) : Vector4.Lerp(halfway, old, part * 2 - 1);
            // Part stays below 1 here. Half-way through one cycle of a 4 by 4 sheet, this is cell
            // 8; with more cycles, CellOf wraps around.
            var cell = isSheet ? Patch.CellOf(_area, Sheet, (int)(part * Cycles * Sheet.X * Sheet.Y)) : _area;
            order.Add(new(Rooted ? place + along : place, Packed.Color(tint.AsVector3(), tint.W), across * half, look, along, 0, cell),
                Vector3.Dot(place - camera.Eye, camera.Ahead));
        }
    }

    /// <summary>Whether particles are so long that players can see their direction.</summary>
    bool IsLong => Long > 1.2f;

    /// <summary>The directions of a particle's right side and top.</summary>
    (Vector3 Across, Vector3 Along) Turn(in Particle particle, in Matrix4x4 world, in Facing camera)
    {
        var across = camera.Right;
        var along = camera.Up;
        var flight = Follow ? Vector3.TransformNormal(particle.Velocity, world) : particle.Velocity;
        if (Flat)
        {
            var way = Speed.X != 0 ? flight with { Y = 0 } : new Vector3(world.M31, 0, world.M33);
            along = way.LengthSquared() > 1e-9f ? Vector3.Normalize(way) : Vector3.UnitZ;
            across = new(along.Z, 0, -along.X);
        }
        else if (IsLong)
        {
            var way = Upright ? Vector3.UnitY : flight;
            // Projects the direction onto the image plane.
            way -= camera.Ahead * Vector3.Dot(way, camera.Ahead);
            // A particle flying almost straight along the view has no direction in the image, so
            // it keeps the camera's axes instead of normalizing a vector near zero.
            if (way.LengthSquared() > 1e-6f)
            {
                along = Vector3.Normalize(way);
                across = Vector3.Cross(along, camera.Ahead);
            }
        }
        if (Roll == 0 && Tilt == 0 && Spin == 0) return (across, along);
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(Roll + Tilt * particle.Tilt + Spin * particle.Age));
        // Both vectors turn together and stay perpendicular. At 90 degrees, the top points to
        // where the right side was.
        return (across * cos - along * sin, along * cos + across * sin);
    }

    float SizeAt(float part)
    {
        const float Rise = 0.2f;
        if (Swell <= 0) return float.Lerp(Size.X, Size.Y, part);
        var left = 1 - part / Rise;
        // Squaring makes the growth fast at first and slow towards Swell. From 1 to a Swell of 3,
        // a particle at 0.1 of its life has left = 0.5 and a size of 2.5.
        return left > 0 ? float.Lerp(Swell, Size.X, left * left) : float.Lerp(Swell, Size.Y, (part - Rise) / (1 - Rise));
    }

    /// <summary>Colour and opacity at birth (0), half-way (1) or death (2). With fewer than three values, the first is used for all.</summary>
    Vector4 TintAt(int stage) => new(
        Colors.Length == 0 ? Vector3.One : Colors[Colors.Length < 3 ? 0 : stage].ToLinear(),
        Alphas.Length == 0 ? 1 : Alphas[Alphas.Length < 3 ? 0 : stage]);
}
