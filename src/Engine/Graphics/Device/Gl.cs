/*
 * Calls the graphics driver through static function pointers, which drawing classes such as
 * StreamMesh and CameraPicture use like ordinary methods. Load must run first, on a thread with a
 * current OpenGL context: it walks the public static fields, derives each function's name from the
 * field's name and stores the address that the lookup from Finder returns. Until then the pointers
 * are null, and a call through one crashes the process. Once they are set, Load asks the driver
 * for its name to fill Renderer and IsSoftware. KeepMemory is independent of this and only tunes
 * the C library's allocator.
 */
using System.Reflection;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Function pointers of OpenGL 3.3.</summary>
static unsafe class Gl
{
    // Load sets these fields through reflection.
#pragma warning disable CS0649
    public static delegate* unmanaged<uint, void> Enable, Disable, Clear, DepthFunc, FrontFace, ActiveTexture,
        UseProgram, CompileShader, LinkProgram, DeleteShader, BindVertexArray, EnableVertexAttribArray, DrawBuffer, ReadBuffer;
    /// <summary>
    /// OpenGL's booleans are single bytes, 0 or 1, so they are declared as byte here and in the
    /// signatures below. The compiler can't check a signature against the driver; a wrong one
    /// corrupts the call.
    /// </summary>
    public static delegate* unmanaged<byte, void> DepthMask;
    public static delegate* unmanaged<float, float, float, float, void> ClearColor;
    public static delegate* unmanaged<float, float, void> PolygonOffset;
    public static delegate* unmanaged<int, int, int, int, void> Viewport;
    public static delegate* unmanaged<uint, uint, void> BlendFunc, AttachShader;
    public static delegate* unmanaged<uint, uint, uint, uint, void> BlendFuncSeparate;

    public static delegate* unmanaged<int, uint*, void> GenBuffers, DeleteBuffers, GenVertexArrays,
        DeleteVertexArrays, GenTextures, DeleteTextures, GenFramebuffers, DeleteFramebuffers, GenRenderbuffers, DeleteRenderbuffers;
    public static delegate* unmanaged<uint, uint, void> BindBuffer, BindTexture, BindFramebuffer, BindRenderbuffer;
    public static delegate* unmanaged<uint, uint, uint, void> BindBufferBase, UniformBlockBinding, TexBuffer;
    /// <summary>
    /// Sizes and offsets in bytes are pointer-sized in OpenGL, hence nint. Null data reserves the
    /// storage without filling it, as StreamMesh does before it maps a buffer.
    /// </summary>
    public static delegate* unmanaged<uint, nint, void*, uint, void> BufferData;
    /// <summary>
    /// With MapUnsynchronized the driver doesn't wait for the GPU, so the caller must not map a
    /// range that is still being read. StreamMesh relies on BufferPool for that.
    /// </summary>
    public static delegate* unmanaged<uint, nint, nint, uint, void*> MapBufferRange;
    public static delegate* unmanaged<uint, byte> UnmapBuffer;
    public static delegate* unmanaged<uint, int, uint, byte, int, void*, void> VertexAttribPointer;
    public static delegate* unmanaged<uint, int, int, void> DrawArrays;
    /// <summary>
    /// While an index buffer is bound, the last argument is a byte offset into it and not an
    /// address: drawing from index 6 passes 6 * 4 = 24.
    /// </summary>
    public static delegate* unmanaged<uint, int, uint, void*, void> DrawElements;

    public static delegate* unmanaged<uint, int, int, int, int, int, uint, uint, void*, void> TexImage2D;
    public static delegate* unmanaged<uint, int, int, int, int, int, uint, uint, void*, void> TexSubImage2D;
    public static delegate* unmanaged<uint, uint, int, void> TexParameteri;
    public static delegate* unmanaged<uint, uint, float*, void> TexParameterfv;
    public static delegate* unmanaged<uint, int, void> PixelStorei;
    public static delegate* unmanaged<uint, uint, uint, uint, int, void> FramebufferTexture2D;
    public static delegate* unmanaged<uint, uint, uint, uint, void> FramebufferRenderbuffer;
    public static delegate* unmanaged<uint, int, uint, int, int, void> RenderbufferStorageMultisample;
    /// <summary>
    /// Rows arrive from the bottom up, which is why CameraPicture.Save flips the image.
    /// </summary>
    public static delegate* unmanaged<int, int, int, int, uint, uint, void*, void> ReadPixels;
    public static delegate* unmanaged<uint, uint> CheckFramebufferStatus;
    public static delegate* unmanaged<int, int, int, int, int, int, int, int, uint, uint, void> BlitFramebuffer;

    public static delegate* unmanaged<uint> CreateProgram;
    public static delegate* unmanaged<uint, uint> CreateShader;
    public static delegate* unmanaged<uint, int, byte**, int*, void> ShaderSource;
    public static delegate* unmanaged<uint, uint, int*, void> GetShaderiv, GetProgramiv;
    public static delegate* unmanaged<uint, int, int*, byte*, void> GetShaderInfoLog, GetProgramInfoLog;
    public static delegate* unmanaged<uint, byte*, int> GetUniformLocation;
    public static delegate* unmanaged<uint, byte*, uint> GetUniformBlockIndex;
    public static delegate* unmanaged<int, int, void> Uniform1i;
    public static delegate* unmanaged<int, int, float*, void> Uniform4fv;
    public static delegate* unmanaged<int, int, byte, float*, void> UniformMatrix4fv;
    public static delegate* unmanaged<uint, byte*> GetString;
    public static delegate* unmanaged<uint, uint, nint> FenceSync;
    /// <summary>
    /// The timeout is in nanoseconds.
    /// </summary>
    public static delegate* unmanaged<nint, uint, ulong, uint> ClientWaitSync;
    public static delegate* unmanaged<nint, void> DeleteSync;
#pragma warning restore CS0649

    /// <summary>The driver's name for the graphics card or software renderer.</summary>
    public static string Renderer { get; private set; } = "";

    /// <summary>True if the CPU draws, because there is no usable graphics card.</summary>
    public static bool IsSoftware { get; private set; }

    public static void Load()
    {
        var find = Finder();
        // The order of the fields doesn't matter, since no pointer is called before the loop ends.
        // The private backing fields of Renderer and IsSoftware are not among the public ones.
        foreach (var field in typeof(Gl).GetFields(BindingFlags.Public | BindingFlags.Static))
        {
            // Constants are public static fields too, but have no function behind them.
            if (field.IsLiteral) continue;
            // The field's name is part of the lookup: Enable becomes "glEnable". Renaming a field
            // therefore breaks loading, though it still compiles.
            var address = find("gl" + field.Name);
            if (address == 0) throw new MissingException($"The graphics driver lacks a function of OpenGL 3.3 (gl{field.Name}); a newer driver is needed.");
            field.SetValue(null, address);
        }
        // GetString is one of the pointers set above, so this can't move before the loop.
        Renderer = Marshal.PtrToStringUTF8((nint)GetString(RendererName)) ?? "";
        IsSoftware = Renderer.Contains("llvmpipe") || Renderer.Contains("softpipe") || Renderer.Contains("Basic Render") || Renderer.Contains("GDI Generic");
    }

    /// <summary>Lets the C library keep the software renderer's buffers from frame to frame, which saves a sixth of the time.</summary>
    public static void KeepMemory()
    {
        // Options of mallopt. Blocks below both thresholds are kept, and the heap grows in large steps.
        const int TrimThreshold = -1, TopPad = -2, MapThreshold = -3;
        if (!OperatingSystem.IsLinux()) return;
        try
        {
            // Values are in bytes and must fit a signed int: 1 << 30 is 1 GiB, and 64 << 20 is 64
            // MiB.
            SetMemoryOption(MapThreshold, 1 << 30);
            SetMemoryOption(TrimThreshold, 1 << 30);
            SetMemoryOption(TopPad, 64 << 20);
        }
        catch (EntryPointNotFoundException)
        {
            // Some C libraries have no mallopt.
        }
    }

    [DllImport("libc", EntryPoint = "mallopt")]
    static extern int SetMemoryOption(int option, int value);

    /// <summary>Returns a lookup of OpenGL functions by name. Raylib has loaded them, but its Windows DLL need not export them.</summary>
    static Func<string, nint> Finder()
    {
        if (OperatingSystem.IsWindows())
        {
            var driver = NativeLibrary.Load("opengl32.dll");
            // wglGetProcAddress finds functions only while an OpenGL context is current.
            var getAddress = (delegate* unmanaged<byte*, nint>)NativeLibrary.GetExport(driver, "wglGetProcAddress");
            return name =>
            {
                // The driver expects a zero-terminated string in unmanaged memory. It is needed
                // only during the call, so it is freed right after.
                var text = Marshal.StringToCoTaskMemUTF8(name);
                var address = getAddress((byte*)text);
                Marshal.FreeCoTaskMem(text);
                // For an unknown function, some drivers return -1, 1, 2 or 3 instead of null.
                if (address is < -1 or > 3) return address;
                // The functions of OpenGL 1.1 are exported by the library itself.
                return NativeLibrary.TryGetExport(driver, name, out var old) ? old : 0;
            };
        }
        // Resolving the name on behalf of the Raylib_cs assembly finds the library that its own
        // calls use, and so the pointers already filled in there.
        var library = NativeLibrary.Load("raylib", typeof(Raylib_cs.Raylib).Assembly, null);
        // The exported symbol is a variable that holds the function's address, so it is read once
        // more: "glad_glEnable" leads to the variable, and its content is the function. A variable
        // that is still null gives 0, which Load reports as a missing function.
        return name => NativeLibrary.TryGetExport(library, "glad_" + name, out var pointer) ? *(nint*)pointer : 0;
    }

    /// <summary>
    /// These must stay const. A static readonly field would not be literal, and Load would search
    /// the driver for a function of that name.
    /// </summary>
    public const uint
        Triangles = 4,
        DepthTest = 0x0B71, CullFaces = 0x0B44, Blend = 0x0BE2, PolygonOffsetFill = 0x8037,
        Clockwise = 0x0900, CounterClockwise = 0x0901, LessOrEqual = 0x0203,
        ColorBit = 0x4000, DepthBit = 0x100,
        Zero = 0, One = 1, SourceAlpha = 0x0302, OneMinusSourceAlpha = 0x0303, OneMinusSource1Color = 0x88FA, OneMinusSource1Alpha = 0x88FB,
        ArrayBuffer = 0x8892, IndexBuffer = 0x8893, UniformBuffer = 0x8A11, StreamDraw = 0x88E0, StaticDraw = 0x88E4,
        MapWrite = 2, MapUnsynchronized = 0x20,
        Byte = 0x1400, UnsignedByte = 0x1401, UnsignedInt = 0x1405, Float = 0x1406,
        Texture2D = 0x0DE1, Texture0 = 0x84C0, MinFilter = 0x2801, MagFilter = 0x2800, WrapS = 0x2802, WrapT = 0x2803, BorderColor = 0x1004,
        CompareMode = 0x884C, CompareFunc = 0x884D, CompareToTexture = 0x884E,
        Nearest = 0x2600, Linear = 0x2601, LinearMipmapNearest = 0x2701, LinearMipmapLinear = 0x2703,
        Repeat = 0x2901, ClampToEdge = 0x812F, ClampToBorder = 0x812D,
        TextureBuffer = 0x8C2A, Rgba32UnsignedInt = 0x8D70, Red = 0x1903, Red32F = 0x822E,
        Rgba = 0x1908, Rgba8 = 0x8058, Rgba16F = 0x881A, Depth24 = 0x81A6, DepthComponent = 0x1902,
        Framebuffer = 0x8D40, ReadFramebuffer = 0x8CA8, DrawFramebuffer = 0x8CA9, Renderbuffer = 0x8D41,
        ColorAttachment = 0x8CE0, DepthAttachment = 0x8D00, FramebufferComplete = 0x8CD5,
        VertexShader = 0x8B31, FragmentShader = 0x8B30, CompileStatus = 0x8B81, LinkStatus = 0x8B82,
        RendererName = 0x1F01, UnpackRowLength = 0x0CF2, CommandsComplete = 0x9117, FlushCommands = 1, TimeoutExpired = 0x911B;
}
