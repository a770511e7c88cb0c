namespace Talveria.Client.World;

/// <summary>The name and the emblem of a guild.</summary>
public sealed class GuildInfo(uint id)
{
    public uint ID { get; } = id;
    public string Name { get; private set; } = "";

    /// <summary>Whether name and emblem have arrived.</summary>
    public bool IsLoaded { get; private set; }
    public Sprite? EmblemSprite { get; private set; }

    public void Read(InPacket packet) => Load(packet.GetString(), packet.GetArray(GuildEmblemColor.PIXEL_COUNT));

    /// <summary>Sets the name, and the emblem if there is none yet. By the game's rules, a known guild keeps its first emblem.</summary>
    public GuildInfo Load(string name, ReadOnlySpan<byte> emblem)
    {
        EmblemSprite ??= GuildEmblemColor.CreateEmblemSprite(emblem);
        Name = name;
        IsLoaded = true;
        return this;
    }
}
