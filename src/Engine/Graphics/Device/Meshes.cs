using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Talveria.Engine;

/// <summary>A vertex's size in bytes, and its attributes. Signed integers become -1 to 1, unsigned ones 0 to 1.</summary>
sealed record VertexLayout(int Size, params (int Count, uint Type, int Offset)[] Attributes)
{
    /// <summary>Applies the layout to the bound vertex array.</summary>
    public unsafe void Apply()
    {
        for (var i = 0; i < Attributes.Length; i++)
        {
            Gl.EnableVertexAttribArray((uint)i);
            Gl.VertexAttribPointer((uint)i, Attributes[i].Count, Attributes[i].Type, 1, Size, (void*)Attributes[i].Offset);
        }
    }
}

/// <summary>A vertex of a model, in world space.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
struct WorldVertex
{
    public static readonly VertexLayout Layout = new(24, (3, Gl.Float, 0), (4, Gl.Byte, 12), (4, Gl.UnsignedByte, 16), (4, Gl.UnsignedByte, 20));

    public Vector3 Place;
    public uint Normal, Color, Lamp;
}

static class Indices
{
    /// <summary>Copies indices for vertices that begin at <paramref name="first"/> in their buffer.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static void Copy(ReadOnlySpan<uint> indices, uint first, Span<uint> target)
    {
        var i = 0;
        for (; i <= indices.Length - 4; i += 4) (Vector128.Create(indices.Slice(i, 4)) + Vector128.Create(first)).CopyTo(target.Slice(i, 4));
        for (; i < indices.Length; i++) target[i] = indices[i] + first;
    }
}

/// <summary>A mesh that is rewritten in every frame. It alternates between several buffers, so that writing never waits for the GPU.</summary>
/// <param name="layout">Null for a shader that reads the vertices through <see cref="BindAsBufferTexture"/>.</param>
sealed unsafe class StreamMesh<T>(VertexLayout? layout) where T : unmanaged
{
    struct Buffers
    {
        public uint Array, Vertices, Indices, BufferTexture;
        public int VertexCapacity, IndexCapacity;
    }

    readonly List<Buffers> _buffers = [];
    readonly BufferPool _pool = new();
    int _current;

    Buffers Create()
    {
        var buffers = new Buffers();
        Gl.GenVertexArrays(1, &buffers.Array);
        Gl.GenBuffers(1, &buffers.Vertices);
        Gl.GenBuffers(1, &buffers.Indices);
        Gl.BindVertexArray(buffers.Array);
        Gl.BindBuffer(Gl.ArrayBuffer, buffers.Vertices);
        Gl.BindBuffer(Gl.IndexBuffer, buffers.Indices);
        layout?.Apply();
        return buffers;
    }

    /// <summary>Maps buffers for new content, which any thread may write until <see cref="Unmap"/>.</summary>
    public void Map(int vertices, int indices, out T* firstVertex, out uint* firstIndex)
    {
        _current = _pool.Take(Renderer.Frame);
        if (_current == _buffers.Count) _buffers.Add(Create());
        ref var buffers = ref CollectionsMarshal.AsSpan(_buffers)[_current];
        Gl.BindVertexArray(buffers.Array);
        Gl.BindBuffer(Gl.ArrayBuffer, buffers.Vertices);
        // OpenGL refuses to map 0 bytes, as when nothing is in view, so one more of each is mapped.
        firstVertex = (T*)Map(Gl.ArrayBuffer, ref buffers.VertexCapacity, vertices + 1, sizeof(T));
        firstIndex = (uint*)Map(Gl.IndexBuffer, ref buffers.IndexCapacity, indices + 1, 4);
    }

    static void* Map(uint kind, ref int capacity, int needed, int size)
    {
        if (capacity < needed)
        {
            capacity = Math.Max(1024, needed + needed / 2);
            Gl.BufferData(kind, (nint)capacity * size, null, Gl.StreamDraw);
        }
        return Gl.MapBufferRange(kind, 0, (nint)needed * size, Gl.MapWrite | Gl.MapUnsynchronized);
    }

    public void Unmap()
    {
        Gl.UnmapBuffer(Gl.ArrayBuffer);
        Gl.UnmapBuffer(Gl.IndexBuffer);
    }

    /// <summary>Binds the vertices as a buffer texture with 16 bytes per texel.</summary>
    public void BindAsBufferTexture(uint unit)
    {
        ref var buffers = ref CollectionsMarshal.AsSpan(_buffers)[_current];
        if (buffers.BufferTexture == 0)
            fixed (uint* table = &buffers.BufferTexture) Gl.GenTextures(1, table);
        Gl.ActiveTexture(Gl.Texture0 + unit);
        Gl.BindTexture(Gl.TextureBuffer, buffers.BufferTexture);
        Gl.TexBuffer(Gl.TextureBuffer, Gl.Rgba32UnsignedInt, buffers.Vertices);
    }

    public void Draw(int first, int count)
    {
        if (count == 0) return;
        Gl.BindVertexArray(_buffers[_current].Array);
        Gl.DrawElements(Gl.Triangles, count, Gl.UnsignedInt, (void*)(first * 4L));
    }
}

/// <summary>A mesh that never changes.</summary>
sealed unsafe class StaticMesh<T> : IDisposable where T : unmanaged
{
    uint _array, _vertices, _indices;
    readonly int _count;

    public StaticMesh(VertexLayout layout, ReadOnlySpan<T> vertices, ReadOnlySpan<uint> indices)
    {
        _count = indices.Length;
        fixed (uint* array = &_array, vertexBuffer = &_vertices, indexBuffer = &_indices)
        {
            Gl.GenVertexArrays(1, array);
            Gl.GenBuffers(1, vertexBuffer);
            Gl.GenBuffers(1, indexBuffer);
        }
        Gl.BindVertexArray(_array);
        Gl.BindBuffer(Gl.ArrayBuffer, _vertices);
        Gl.BindBuffer(Gl.IndexBuffer, _indices);
        fixed (T* first = vertices) Gl.BufferData(Gl.ArrayBuffer, (nint)vertices.Length * sizeof(T), first, Gl.StaticDraw);
        fixed (uint* first = indices) Gl.BufferData(Gl.IndexBuffer, indices.Length * 4, first, Gl.StaticDraw);
        layout.Apply();
    }

    public void Draw() => Draw(0, _count);

    public void Draw(int first, int count)
    {
        if (count == 0) return;
        Gl.BindVertexArray(_array);
        Gl.DrawElements(Gl.Triangles, count, Gl.UnsignedInt, (void*)(first * 4L));
    }

    public void Dispose()
    {
        fixed (uint* array = &_array, vertices = &_vertices, indices = &_indices)
        {
            Gl.DeleteVertexArrays(1, array);
            Gl.DeleteBuffers(1, vertices);
            Gl.DeleteBuffers(1, indices);
        }
        _array = _vertices = _indices = 0;
    }
}
