using System.Numerics;

namespace Talveria.Engine;

/// <summary>The position and axes of a camera, computed once for all sprites that face it.</summary>
readonly record struct Facing(Vector3 Eye, Vector3 Right, Vector3 Up, Vector3 Ahead)
{
    public Facing(Node camera) : this(camera.Position, camera.Right, camera.Up, camera.Forward) { }
}

/// <summary>Draws all decals, sprite renderers, particles and ribbons.</summary>
static unsafe class Sprites
{
    /// <summary>The texture units of the atlas and the ground's heights. <see cref="SpriteBatch.Unit"/> is between them.</summary>
    const int AtlasUnit = 1, HeightsUnit = 3;

    static readonly SpriteBatch s_decals = new(), s_pictures = new(), s_particles = new();
    static readonly DepthOrder s_particleOrder = new(s_particles);
    static readonly List<(float Distance, SpriteRenderer Picture)> s_visible = [];
    static readonly LitShader s_shader = new("sprite.vert", "sprite.frag");
    static Atlas? s_decalAtlas, s_particleAtlas;
    static Task<(Atlas?, Atlas?)>? s_atlases;

    /// <summary>Starts to load the atlases in the background, before the first scene is ready.</summary>
    public static void Open() => s_atlases ??= Task.Run(static () => Assets.BuiltIn is not { } builtIn
        ? (null, null)
        : (Assets.Get<Atlas>(builtIn, "Decals"), Assets.Get<Atlas>(builtIn, "Sprites")));

    static bool FindAtlases()
    {
        if (s_decalAtlas is null && s_atlases is { IsCompletedSuccessfully: true } atlases) (s_decalAtlas, s_particleAtlas) = atlases.Result;
        return s_decalAtlas is not null && s_particleAtlas is not null;
    }

    public static void DrawDecals(Camera camera, in ViewFrustum view)
    {
        if (!FindAtlases()) return;
        CollectDecals(camera, view);
        Use(s_decalAtlas!.Texture);
        Gl.Enable(Gl.PolygonOffsetFill);
        Gl.PolygonOffset(-1, -2);
        s_decals.Draw();
        Gl.Disable(Gl.PolygonOffsetFill);
    }

    static void CollectDecals(Camera camera, in ViewFrustum view)
    {
        // The blobs under figures are drawn after the decals of this order. Figures in windows of the interface have none.
        const int BlobOrder = 3;
        var areBlobsDone = camera.Picture is not null;
        foreach (var decal in Decal.All)
        {
            if (!areBlobsDone && decal.Order > BlobOrder)
            {
                Figures.DrawBlobShadows(s_decals, s_decalAtlas!);
                areBlobsDone = true;
            }
            if ((camera.Layers >> decal.Node.Layer & 1) != 0) decal.Draw(s_decals, s_decalAtlas!, view);
        }
        if (!areBlobsDone) Figures.DrawBlobShadows(s_decals, s_decalAtlas!);
    }

    /// <summary>Draws the sprite renderers from far to near. Consecutive ones with the same sprite share a draw call.</summary>
    public static void DrawPictures(Camera camera, in ViewFrustum view)
    {
        var facing = new Facing(camera.Node);
        foreach (var picture in SpriteRenderer.All)
        {
            if (picture.Sprite is null || (camera.Layers >> picture.Node.Layer & 1) == 0) continue;
            if (!view.Touches(picture.Node.Position, picture.Size.Length() * picture.Node.World.X.Length())) continue;
            s_visible.Add((Vector3.Dot(picture.Node.Position, facing.Ahead), picture));
        }
        if (s_visible.Count == 0) return;
        s_visible.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
        Gl.Disable(Gl.CullFaces);
        for (var i = 0; i < s_visible.Count; i++)
        {
            var picture = s_visible[i].Picture;
            picture.Draw(s_pictures, facing);
            if (i + 1 < s_visible.Count && ReferenceEquals(s_visible[i + 1].Picture.Sprite, picture.Sprite)) continue;
            Use(SpriteRenderer.TextureOf(picture.Sprite!));
            s_pictures.Draw();
        }
        Gl.Enable(Gl.CullFaces);
        s_visible.Clear();
    }

    public static void DrawParticles(Camera camera, in ViewFrustum view)
    {
        if (Emitter.All.Count + Ribbon.All.Count == 0 || !FindAtlases()) return;
        Collect(camera, view);
        Use(s_particleAtlas!.Texture);
        // Ribbons are visible from both sides.
        Gl.Disable(Gl.CullFaces);
        s_particles.Draw();
        Gl.Enable(Gl.CullFaces);
    }

    static void Collect(Camera camera, in ViewFrustum view)
    {
        var facing = new Facing(camera.Node);
        foreach (var emitter in Emitter.All)
            if (emitter.IsPlaying && emitter.Shows && (camera.Layers >> emitter.Node.Layer & 1) != 0)
                emitter.Draw(s_particleOrder, s_particleAtlas!, view, facing);
        s_particleOrder.Show();
        foreach (var ribbon in Ribbon.All)
            if ((camera.Layers >> ribbon.Node.Layer & 1) != 0) ribbon.Draw(s_particles, s_particleAtlas!, facing.Eye);
    }

    static void Use(Texture texture)
    {
        var shader = s_shader.Use();
        shader.Set("atlas", AtlasUnit);
        shader.Set("patches", SpriteBatch.Unit);
        shader.Set("heights", HeightsUnit);
        shader.Set("cells", Ground.Current?.BindHeights(HeightsUnit) ?? 0);
        texture.Bind(AtlasUnit);
    }
}
