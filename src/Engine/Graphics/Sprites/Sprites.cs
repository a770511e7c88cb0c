using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws all decals, pictures and particles, each kind at once.</summary>
static unsafe class Sprites
{
    /// <summary>Particles are ordered by their depth in such steps; those beyond the last count as equally far.</summary>
    const int Steps = 2048, StepsAUnit = 32;

    static readonly SpriteBatch s_decals = new(), s_pictures = new(), s_particles = new();
    static readonly List<(Emitter Emitter, int Particle)> s_seen = [];
    static readonly List<(int Step, int Seen)> s_depths = [];
    static readonly List<int> s_order = [];
    static readonly List<(float Distance, SpriteRenderer Picture)> s_standing = [];
    static readonly LitShader s_shader = new("sprite.vert", "sprite.frag");
    static Atlas? s_decalAtlas, s_particleAtlas;
    static Task<(Atlas?, Atlas?)>? s_atlases;

    /// <summary>Begins to read the pictures while the first scene is still on its way.</summary>
    public static void Open() => s_atlases ??= Task.Run(static () => Assets.BuiltIn is not { } builtIn
        ? (null, null)
        : (Assets.Get<Atlas>(builtIn, "Decals"), Assets.Get<Atlas>(builtIn, "Sprites")));

    static bool FindAtlases()
    {
        if (s_decalAtlas is not null) return s_particleAtlas is not null;
        if (s_atlases is not { IsCompletedSuccessfully: true } atlases) return false;
        (s_decalAtlas, s_particleAtlas) = atlases.Result;
        return s_decalAtlas is not null && s_particleAtlas is not null;
    }

    public static void DrawDecals(Camera camera, in View view)
    {
        if (!FindAtlases()) return;
        CollectDecals(camera, view);
        Use(s_decalAtlas!.Texture);
        Gl.Enable(Gl.PolygonOffsetFill);
        Gl.PolygonOffset(-1, -2);
        s_decals.Draw();
        Gl.Disable(Gl.PolygonOffsetFill);
    }

    static void CollectDecals(Camera camera, in View view)
    {
        const int BlobOrder = 3;
        var blobs = camera.Picture is not null;
        foreach (var decal in Decal.All)
        {
            if (!blobs && decal.Order > BlobOrder)
            {
                Figures.DrawBlobs(s_decals, s_decalAtlas!);
                blobs = true;
            }
            if ((camera.Layers >> decal.Node.Layer & 1) != 0) decal.Draw(s_decals, s_decalAtlas!, view);
        }
        if (!blobs) Figures.DrawBlobs(s_decals, s_decalAtlas!);
    }

    /// <summary>From far to near; neighbours that show the same go together.</summary>
    public static void DrawPictures(Camera camera, in View view)
    {
        foreach (var picture in SpriteRenderer.All)
            if (picture.Sprite is not null && (camera.Layers >> picture.Node.Layer & 1) != 0 && view.Touches(picture.Node.Position, picture.Size.Length()))
                s_standing.Add((Vector3.Dot(picture.Node.Position, camera.Node.Forward), picture));
        if (s_standing.Count == 0) return;
        s_standing.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        Gl.Disable(Gl.CullFaces);
        for (var i = 0; i < s_standing.Count; i++)
        {
            var picture = s_standing[i].Picture;
            picture.Draw(s_pictures, camera);
            if (i + 1 < s_standing.Count && ReferenceEquals(s_standing[i + 1].Picture.Sprite, picture.Sprite)) continue;
            Use(SpriteRenderer.TextureOf(picture.Sprite!));
            s_pictures.Draw();
        }
        Gl.Enable(Gl.CullFaces);
        s_standing.Clear();
    }

    public static void DrawParticles(Camera camera, in View view)
    {
        if (Emitter.All.Count + Ribbon.All.Count == 0 || !FindAtlases()) return;
        Collect(camera, view);
        Use(s_particleAtlas!.Texture);
        // A ribbon may show either side.
        Gl.Disable(Gl.CullFaces);
        s_particles.Draw();
        Gl.Enable(Gl.CullFaces);
    }

    static void Collect(Camera camera, in View view)
    {
        var (right, up, ahead) = (camera.Node.Right, camera.Node.Up, camera.Node.Forward);
        var eye = camera.Node.Position;
        s_seen.Clear();
        s_depths.Clear();
        foreach (var emitter in Emitter.All)
        {
            if (!emitter.IsPlaying || !emitter.Shows || (camera.Layers >> emitter.Node.Layer & 1) == 0 || !emitter.Ready(s_particleAtlas!)) continue;
            var particles = emitter.Particles;
            var reach = emitter.Reach;
            for (var i = 0; i < particles.Length; i++)
            {
                if (!particles[i].IsAlive) continue;
                var place = emitter.PlaceOf(i);
                if (!view.Touches(place, reach)) continue;
                s_depths.Add((Math.Clamp((int)(Vector3.Dot(place - eye, ahead) * StepsAUnit), 0, Steps - 1), s_seen.Count));
                s_seen.Add((emitter, i));
            }
        }
        foreach (var seen in FarToNear()) s_seen[seen].Emitter.Draw(s_seen[seen].Particle, s_particles, right, up, ahead);
        foreach (var ribbon in Ribbon.All)
            if ((camera.Layers >> ribbon.Node.Layer & 1) != 0) ribbon.Draw(s_particles, s_particleAtlas!, eye);
    }

    /// <summary>By counting how many lie at each step of the depth, which takes no comparisons.</summary>
    static Span<int> FarToNear()
    {
        Span<int> next = stackalloc int[Steps];
        foreach (var (step, _) in s_depths) next[step]++;
        for (var (step, first) = (Steps - 1, 0); step >= 0; step--) (next[step], first) = (first, first + next[step]);
        CollectionsMarshal.SetCount(s_order, s_depths.Count);
        var order = CollectionsMarshal.AsSpan(s_order);
        foreach (var (step, seen) in s_depths) order[next[step]++] = seen;
        return order;
    }

    static void Use(Texture texture)
    {
        var shader = s_shader.Use();
        shader.Set("atlas", 1);
        texture.Bind(1);
    }
}
