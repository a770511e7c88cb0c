using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>The place for an object that arrives later.</summary>
public class AsyncData
{
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public Node? Parent { get; set; }

    /// <summary>Follow the parent rather than stand under it.</summary>
    public bool Follow { get; set; }

    /// <summary>A zero in it keeps the template's own scale.</summary>
    public Vector3 Scale { get; set; }

    /// <summary>Multiply the template's own scale rather than replace it.</summary>
    public bool ScaleMultiply { get; set; }
}
