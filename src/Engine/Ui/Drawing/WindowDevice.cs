/*
 * Keeps each layer in an OpenGL texture and draws it as a textured quad through raylib's batch.
 * Attach hooks it to the window: the first UI draw opens the device, and closing the window drops
 * it. A texture is created with empty storage, filled by writes to parts of it, then drawn with a
 * matrix, an opacity and a clip. The first layer drawn sets up the blend state, which a shared
 * flag keeps until EndDrawing restores raylib's normal blending.
 */
using System.Numerics;
using Raylib_cs;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Draws the layers to the program's window, over the world.</summary>
sealed unsafe class WindowDevice : ILayerDevice
{
    /// <summary>Connects the interface to the window's events and clipboard.</summary>
    public static void Attach()
    {
        Window.OnResize.AddPermanentListener(static () => Screen.Resize(Window.Width, Window.Height));
        Window.OnDrawUi.AddPermanentListener(static () =>
        {
            Screen.Device ??= Open();
            Screen.Draw();
            EndDrawing();
        });
        Window.OnClose.AddPermanentListener(static () => Screen.Device = null);
    }

    static WindowDevice Open()
    {
        // Sets the size now, since a resize event comes only when the size changes.
        Screen.Resize(Window.Width, Window.Height);
        TextField.ReadClipboard = static () => Raylib.GetClipboardText_() ?? "";
        TextField.WriteClipboard = static text => Raylib.SetClipboardText(text);
        return new();
    }

    public bool IsLive => true;

    public int Create(int width, int height)
    {
        uint id;
        Gl.ActiveTexture(Gl.Texture0);
        Gl.GenTextures(1, &id);
        Gl.BindTexture(Gl.Texture2D, id);
        // Null reserves storage without filling it, so the contents are undefined until written.
        Gl.TexImage2D(Gl.Texture2D, 0, (int)Gl.Rgba8, width, height, 0, Gl.Rgba, Gl.UnsignedByte, null);
        // OpenGL's default filter expects mipmaps, and with only level 0 the texture would count
        // as incomplete.
        Gl.TexParameteri(Gl.Texture2D, Gl.MinFilter, (int)Gl.Linear);
        Gl.TexParameteri(Gl.Texture2D, Gl.MagFilter, (int)Gl.Linear);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, (int)Gl.ClampToEdge);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, (int)Gl.ClampToEdge);
        return (int)id;
    }

    public void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength)
    {
        Gl.ActiveTexture(Gl.Texture0);
        Gl.BindTexture(Gl.Texture2D, (uint)texture);
        // Lets the rows of a narrow area be read from a wider image: after each row, the source
        // advances by rowLength pixels, not by the area's width.
        Gl.PixelStorei(Gl.UnpackRowLength, rowLength);
        fixed (byte* first = pixels)
            Gl.TexSubImage2D(Gl.Texture2D, 0, area.Left, area.Top, area.Width, area.Height, Gl.Rgba, Gl.UnsignedByte, first);
        // The setting belongs to the context, so later uploads of tightly packed images would
        // otherwise skip pixels.
        Gl.PixelStorei(Gl.UnpackRowLength, 0);
    }

    public void Free(int texture)
    {
        var id = (uint)texture;
        Gl.DeleteTextures(1, &id);
    }

    static bool s_isDrawing;

    static void BeginDrawing()
    {
        if (s_isDrawing) return;
        s_isDrawing = true;
        Gl.Disable(Gl.DepthTest);
        Gl.Disable(Gl.CullFaces);
        Gl.Enable(Gl.Blend);
        Rlgl.SetBlendMode(BlendMode.AlphaPremultiply);
    }

    static void EndDrawing()
    {
        if (!s_isDrawing) return;
        s_isDrawing = false;
        // Quads still queued must be drawn while premultiplied blending applies.
        Rlgl.DrawRenderBatchActive();
        Rlgl.SetTexture(0);
        Rlgl.SetBlendMode(BlendMode.Alpha);
    }

    public void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip)
    {
        BeginDrawing();
        var isClipped = clip.Left > 0 || clip.Top > 0 || clip.Right < Window.Width || clip.Bottom < Window.Height;
        // Starting a scissor flushes the batch, so a clip that covers the window skips it.
        if (isClipped) Raylib.BeginScissorMode((int)clip.Left, (int)clip.Top, (int)clip.Width, (int)clip.Height);
        // With premultiplied alpha, all four channels have to fade.
        var fade = (byte)MathF.Round(alpha * 255);
        Rlgl.SetTexture((uint)texture);
        Rlgl.Begin(DrawMode.Quads);
        Rlgl.Color4ub(fade, fade, fade, fade);
        Corner(0, 0, matrix);
        Corner(0, height, matrix);
        Corner(width, height, matrix);
        Corner(width, 0, matrix);
        Rlgl.End();
        if (isClipped) Raylib.EndScissorMode();

        void Corner(int x, int y, in Matrix3x2 matrix)
        {
            var point = Vector2.Transform(new(x, y), matrix);
            // Row 0 of the upload is the top, so nothing is flipped: in a 200 by 100 layer, corner
            // (200, 0) takes (1, 0).
            Rlgl.TexCoord2f(x == 0 ? 0 : 1, y == 0 ? 0 : 1);
            Rlgl.Vertex2f(point.X, point.Y);
        }
    }
}
