namespace Talveria.Engine;

/// <summary>Triangles that are written anew each frame.</summary>
sealed unsafe class StreamMesh
{
    readonly uint _array, _vertices, _indices;
    int _vertexRoom, _indexRoom;

    public StreamMesh()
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
        WorldMesh.Describe();
    }

    /// <summary>Opens room for new content; it may be written from any thread until <see cref="Unmap"/>.</summary>
    public void Map(int vertices, int indices, out WorldVertex* firstVertex, out uint* firstIndex)
    {
        // One corner more, because the last one is written with four bytes too many.
        _vertexRoom = Grow(_vertexRoom, vertices + 1);
        _indexRoom = Grow(_indexRoom, indices + 1);
        Gl.BindVertexArray(_array);
        Gl.BindBuffer(Gl.ArrayBuffer, _vertices);
        firstVertex = (WorldVertex*)Map(Gl.ArrayBuffer, _vertexRoom * WorldVertex.Size);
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
sealed unsafe class WorldMesh : IDisposable
{
    uint _array, _vertices, _indices;
    readonly int _count;

    public WorldMesh(ReadOnlySpan<WorldVertex> vertices, ReadOnlySpan<uint> indices)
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
        fixed (WorldVertex* first = vertices) Gl.BufferData(Gl.ArrayBuffer, vertices.Length * WorldVertex.Size, first, Gl.StaticDraw);
        fixed (uint* first = indices) Gl.BufferData(Gl.IndexBuffer, indices.Length * 4, first, Gl.StaticDraw);
        Describe();
    }

    /// <summary>Tells the bound array how a <see cref="WorldVertex"/> is laid out.</summary>
    public static void Describe()
    {
        Attribute(0, 3, Gl.Float, 0);
        Attribute(1, 4, Gl.Byte, 12);
        Attribute(2, 4, Gl.UnsignedByte, 16);
        Attribute(3, 4, Gl.UnsignedByte, 20);
    }

    static void Attribute(uint place, int count, uint type, int offset)
    {
        Gl.EnableVertexAttribArray(place);
        Gl.VertexAttribPointer(place, count, type, 1, WorldVertex.Size, (void*)offset);
    }

    public void Draw()
    {
        Gl.BindVertexArray(_array);
        Gl.DrawElements(Gl.Triangles, _count, Gl.UnsignedInt, null);
    }

    public void Dispose()
    {
        fixed (uint* array = &_array, vertices = &_vertices, indices = &_indices)
        {
            Gl.DeleteVertexArrays(1, array);
            Gl.DeleteBuffers(1, vertices);
            Gl.DeleteBuffers(1, indices);
        }
    }
}
