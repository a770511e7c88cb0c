/*
 * Wraps a framebuffer whose attachments are textures without samples and renderbuffers with them.
 * Attach creates each one on the framebuffer that the constructor has bound. A multisampled target
 * is drawn into after Use, then CopyTo resolves its colour into a target whose Color can be bound
 * as a texture. There is no finalizer, so the owner must call Dispose.
 */
namespace Talveria.Engine;

/// <summary>A framebuffer. With samples it is multisampled, and <see cref="CopyTo"/> smooths the edges.</summary>
sealed unsafe class Target : IDisposable
{
    uint _buffer, _color, _depth;
    readonly bool _isTexture;

    /// <param name="format">The colour format; 0 for the shadow map, which has only depth.</param>
    public Target(int width, int height, uint format, bool depth = false, int samples = 0)
    {
        // Attach reads these three, so they are set before it runs.
        Width = width;
        Height = height;
        Samples = samples;
        _isTexture = samples == 0;
        fixed (uint* buffer = &_buffer) Gl.GenFramebuffers(1, buffer);
        Gl.BindFramebuffer(Gl.Framebuffer, _buffer);
        if (format != 0) _color = Attach(Gl.ColorAttachment, format, isShadowMap: false);
        else
        {
            // Without a colour attachment, drawing and reading colour must be off, or OpenGL 3.3
            // may report the framebuffer as incomplete.
            Gl.DrawBuffer(Gl.Zero);
            Gl.ReadBuffer(Gl.Zero);
        }
        if (depth) _depth = Attach(Gl.DepthAttachment, Gl.Depth24, isShadowMap: format == 0);
        if (Gl.CheckFramebufferStatus(Gl.Framebuffer) != Gl.FramebufferComplete)
            throw new MissingException("The graphics driver does not support the framebuffer that the world is drawn into.");
    }

    public int Width { get; }
    public int Height { get; }
    public int Samples { get; }
    /// <summary>
    /// A texture id only if Samples is 0, otherwise a renderbuffer id; 0 if the attachment was not
    /// requested.
    /// </summary>
    public uint Color => _color;
    public uint Depth => _depth;

    uint Attach(uint attachment, uint format, bool isShadowMap)
    {
        uint id;
        if (Samples > 0)
        {
            Gl.GenRenderbuffers(1, &id);
            Gl.BindRenderbuffer(Gl.Renderbuffer, id);
            Gl.RenderbufferStorageMultisample(Gl.Renderbuffer, Samples, format, Width, Height);
            Gl.FramebufferRenderbuffer(Gl.Framebuffer, attachment, Gl.Renderbuffer, id);
            return id;
        }
        Gl.GenTextures(1, &id);
        Gl.BindTexture(Gl.Texture2D, id);
        var isDepth = format == Gl.Depth24;
        // Null reserves storage without filling it. Format and type must still suit the internal
        // format, hence the depth case.
        Gl.TexImage2D(Gl.Texture2D, 0, (int)format, Width, Height, 0, isDepth ? Gl.DepthComponent : Gl.Rgba, isDepth ? Gl.UnsignedInt : Gl.Float, null);
        // Ordinary depth is not blended, since a mean of two surfaces lies on neither. The shadow
        // map may be, because its comparison results are filtered.
        var filter = (int)(isDepth && !isShadowMap ? Gl.Nearest : Gl.Linear);
        Gl.TexParameteri(Gl.Texture2D, Gl.MinFilter, filter);
        Gl.TexParameteri(Gl.Texture2D, Gl.MagFilter, filter);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, (int)(isShadowMap ? Gl.ClampToBorder : Gl.ClampToEdge));
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, (int)(isShadowMap ? Gl.ClampToBorder : Gl.ClampToEdge));
        if (isShadowMap)
        {
            // Everything outside the shadow map is sunlit.
            var border = stackalloc float[] { 1, 1, 1, 1 };
            Gl.TexParameterfv(Gl.Texture2D, Gl.BorderColor, border);
            // A lookup now returns a comparison instead of a depth: with 0.6 stored, 0.4 gives 1
            // (lit) and 0.7 gives 0. The border of 1 passes for every depth up to 1.
            Gl.TexParameteri(Gl.Texture2D, Gl.CompareMode, (int)Gl.CompareToTexture);
            Gl.TexParameteri(Gl.Texture2D, Gl.CompareFunc, (int)Gl.LessOrEqual);
        }
        Gl.FramebufferTexture2D(Gl.Framebuffer, attachment, Gl.Texture2D, id, 0);
        return id;
    }

    public void Use()
    {
        Gl.BindFramebuffer(Gl.Framebuffer, _buffer);
        // The viewport is not part of a framebuffer, so it must change with each switch.
        Gl.Viewport(0, 0, Width, Height);
    }

    /// <summary>Resolves the samples into another framebuffer of the same size.</summary>
    public void CopyTo(Target other)
    {
        // Copies colour only, not depth. Reading and drawing stay bound to different framebuffers,
        // so call Use before drawing again.
        Gl.BindFramebuffer(Gl.ReadFramebuffer, _buffer);
        Gl.BindFramebuffer(Gl.DrawFramebuffer, other._buffer);
        Gl.BlitFramebuffer(0, 0, Width, Height, 0, 0, Width, Height, Gl.ColorBit, Gl.Nearest);
    }

    public void Dispose()
    {
        fixed (uint* buffer = &_buffer) Gl.DeleteFramebuffers(1, buffer);
        fixed (uint* color = &_color, depth = &_depth)
        {
            // Textures and renderbuffers have separate ids, so each kind needs its own delete
            // call. An attachment that was never made is 0, which OpenGL skips.
            if (_isTexture)
            {
                Gl.DeleteTextures(1, color);
                Gl.DeleteTextures(1, depth);
            }
            else
            {
                Gl.DeleteRenderbuffers(1, color);
                Gl.DeleteRenderbuffers(1, depth);
            }
        }
    }
}
