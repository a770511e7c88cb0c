using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Where to put an object that is loaded asynchronously.</summary>
public class AsyncData
{
    /// <summary>Relative to the parent, if there is one. Ignored with <see cref="Follow"/>.</summary>
    public Vector3 Position { get; set; }
    public Quaternion Rotation { get; set; } = Quaternion.Identity;
    public Node? Parent { get; set; }

    /// <summary>Follow the parent instead of becoming its child.</summary>
    public bool Follow { get; set; }

    /// <summary>A zero in any component keeps the template's scale.</summary>
    public Vector3 Scale { get; set; }

    /// <summary>Multiply the template's scale instead of replacing it.</summary>
    public bool ScaleMultiply { get; set; }
}
