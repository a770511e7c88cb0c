namespace Talveria.Client.World;

/// <summary>A guild as others see it.</summary>
public sealed partial class GuildInfo(uint id)
{
    public uint ID { get; } = id;
    public string Name { get; set; } = "";
    public Sprite? EmblemTexture { get; set; }
}
