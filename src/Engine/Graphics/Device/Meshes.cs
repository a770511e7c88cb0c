using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Where the parts of a corner lie in its bytes: how many values, of which type, from which byte on. Whole numbers stand for parts of 1.</summary>
sealed record VertexLayout(int Size, params (int Count, uint Type, int Offset)[] Parts)
{
    /// <summary>Tells the bound array.</summary>
    public unsafe void Describe()
    {
        for (var i = 0; i < Parts.Length; i++)
        {
            Gl.EnableVertexAttribArray((uint)i);
            Gl.VertexAttribPointer((uint)i, Parts[i].Count, Parts[i].Type, 1, Size, (void*)Parts[i].Offset);
        }
    }
}

/// <summary>A corner of something solid, already where it belongs in the world.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
struct WorldVertex
{
    public static readonly VertexLayout Layout = new(24, (3, Gl.Float, 0), (4, Gl.Byte, 12), (4, Gl.UnsignedByte, 16), (4, Gl.UnsignedByte, 20));

    public Vector3 Place;
    public uint Normal, Color, Lamp;
}

/// <summary>Triangles that are written anew each frame.</summary>
sealed unsafe class StreamMesh<T> where T : unmanaged
{
    readonly uint _array, _vertices, _indices;
    int _vertexRoom, _indexRoom;

    public StreamMesh(VertexLayout layout)
    {
        uint id;
        Gl.GenVertexArrays(1, &id);
        _array = id;
        Gl.GenBuffers(1, &id);
        _vertices = id;
        Gl.GenBuffers(1, &id);
        _indices = id;
        Gl.BindVertexArray(_array);
        Gl.BindBuffer(Gl.ArrayBuffer, _vertices);
        Gl.BindBuffer(Gl.IndexBuffer, _indices);
        layout.Describe();
    }

    /// <summary>Opens room for new content; it may be written from any thread until <see cref="Unmap"/>.</summary>
    public void Map(int vertices, int indices, out T* firstVertex, out uint* firstIndex)
    {
        // One corner more, so that the last one may be written with bytes too many.
        _vertexRoom = Grow(_vertexRoom, vertices + 1);
        _indexRoom = Grow(_indexRoom, indices + 1);
        Gl.BindVertexArray(_array);
        Gl.BindBuffer(Gl.ArrayBuffer, _vertices);
        firstVertex = (T*)Map(Gl.ArrayBuffer, _vertexRoom * sizeof(T));
        firstIndex = (uint*)Map(Gl.IndexBuffer, _indexRoom * 4);
    }

    static int Grow(int room, int needed) => room >= needed ? room : Math.Max(1024, needed + needed / 2);

    static void* Map(uint buffer, int length)
    {
        Gl.BufferData(buffer, length, null, Gl.StreamDraw);
        return Gl.MapBufferRange(buffer, 0, length, Gl.MapWrite | Gl.MapInvalidate | Gl.MapUnsynchronized);
    }

    public void Unmap()
    {
        Gl.UnmapBuffer(Gl.ArrayBuffer);
        Gl.UnmapBuffer(Gl.IndexBuffer);
    }

    public void Draw(int first, int count)
    {
        if (count == 0) return;
        Gl.BindVertexArray(_array);
        Gl.DrawElements(Gl.Triangles, count, Gl.UnsignedInt, (void*)(first * 4L));
    }
}

/// <summary>Triangles that stay as they are.</summary>
sealed unsafe class StillMesh<T> : IDisposable where T : unmanaged
{
    uint _array, _vertices, _indices;
    readonly int _count;

    public StillMesh(VertexLayout layout, ReadOnlySpan<T> vertices, ReadOnlySpan<uint> indices)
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
        layout.Describe();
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
