namespace Talveria.Engine;

/// <summary>What a second camera sees, as a texture for a window of the interface. Where nothing stands it is clear.</summary>
public sealed class CameraPicture(int width, int height) : IDisposable
{
    public int Width { get; } = Math.Max(1, width);
    public int Height { get; } = Math.Max(1, height);

    internal Target? Target { get; set; }

    /// <summary>The device's number of the texture, row 0 at the bottom; 0 until it was drawn once.</summary>
    public uint Texture => Target?.Color ?? 0;

    public void Dispose()
    {
        Target?.Dispose();
        Target = null;
    }
}
