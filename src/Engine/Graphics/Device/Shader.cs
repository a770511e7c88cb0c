/*
 * Builds an OpenGL program from GLSL sources embedded in the assembly and sets its uniforms. The
 * constructor compiles both stages with the same head, links them and ties the uniform block Frame
 * to binding point 0. Afterwards Use must come before Set, because OpenGL writes uniforms to the
 * program in use.
 */
using System.Numerics;
using System.Text;

namespace Talveria.Engine;

/// <summary>A shader program, compiled from two files of the Shaders folder.</summary>
sealed unsafe class Shader
{
    readonly uint _id;
    readonly Dictionary<string, int> _uniforms = [];

    /// <summary>Puts the defines and frame.glsl before both files.</summary>
    public Shader(string vertex, string fragment, params string[] defines)
    {
        // GLSL wants the version first. The defines precede frame.glsl so that they apply there
        // too.
        var head = "#version 330 core\n" + string.Concat(defines.Select(d => $"#define {d}\n")) + Source("frame.glsl");
        _id = Gl.CreateProgram();
        var vertexPart = Compile(Gl.VertexShader, head, vertex);
        var fragmentPart = Compile(Gl.FragmentShader, head, fragment);
        Gl.LinkProgram(_id);
        int linked;
        Gl.GetProgramiv(_id, Gl.LinkStatus, &linked);
        if (linked == 0) throw new InvalidOperationException($"{vertex} and {fragment} do not link: {Message(Gl.GetProgramInfoLog, _id)}");
        // An attached shader is only marked here; OpenGL frees it together with the program.
        Gl.DeleteShader(vertexPart);
        Gl.DeleteShader(fragmentPart);
        fixed (byte* name = "Frame\0"u8)
        {
            var block = Gl.GetUniformBlockIndex(_id, name);
            // The compiler removes the block if the shader does not use it.
            if (block != uint.MaxValue) Gl.UniformBlockBinding(_id, block, 0);
        }
    }

    public void Use() => Gl.UseProgram(_id);

    public void Set(string name, int value) => Gl.Uniform1i(UniformOf(name), value);
    public void Set(string name, Vector4 value) => Gl.Uniform4fv(UniformOf(name), 1, (float*)&value);
    public void Set(string name, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* first = values) Gl.Uniform4fv(UniformOf(name), values.Length, (float*)first);
    }
    /// <summary>
    /// The 0 means no transposing: OpenGL reads the rows of the matrix as columns, so v * M in C#
    /// is M * v in GLSL.
    /// </summary>
    public void Set(string name, Matrix4x4 value) => Gl.UniformMatrix4fv(UniformOf(name), 1, 0, (float*)&value);

    int UniformOf(string name)
    {
        // Locations are fixed once linked, so each name is asked for once. An unknown name caches
        // -1, which OpenGL ignores when setting.
        if (_uniforms.TryGetValue(name, out var uniform)) return uniform;
        fixed (byte* text = Encoding.ASCII.GetBytes(name + "\0")) uniform = Gl.GetUniformLocation(_id, text);
        return _uniforms[name] = uniform;
    }

    uint Compile(uint kind, string head, string name)
    {
        var shader = Gl.CreateShader(kind);
        // Restarts the line count after the head, so that compile errors count from the named
        // file's own first line.
        var source = Encoding.ASCII.GetBytes(head + "#line 1\n" + Source(name));
        var length = source.Length;
        fixed (byte* text = source) Gl.ShaderSource(shader, 1, &text, &length);
        Gl.CompileShader(shader);
        int compiled;
        Gl.GetShaderiv(shader, Gl.CompileStatus, &compiled);
        if (compiled == 0) throw new InvalidOperationException($"{name} does not compile: {Message(Gl.GetShaderInfoLog, shader)}");
        Gl.AttachShader(_id, shader);
        return shader;
    }

    /// <summary>
    /// Messages are cut to the 2048 bytes of the buffer, terminator included.
    /// </summary>
    static string Message(delegate* unmanaged<uint, int, int*, byte*, void> getLog, uint id)
    {
        var text = stackalloc byte[2048];
        int length;
        getLog(id, 2048, &length, text);
        return Encoding.UTF8.GetString(text, length);
    }

    static string Source(string name)
    {
        using var stream = typeof(Shader).Assembly.GetManifestResourceStream("shader/" + name) ?? throw new FileNotFoundException(name);
        var lines = new StreamReader(stream).ReadToEnd().Split('\n');
        // Replaces include lines recursively. Only a line that starts with the directive counts,
        // so an indented one stays; Trim also drops a carriage return.
        return string.Join('\n', lines.Select(static line => line.StartsWith("#include ") ? Source(line["#include ".Length..].Trim()) : line));
    }
}
