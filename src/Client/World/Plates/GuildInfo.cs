namespace Talveria.Client.World;

/// <summary>A guild as others see it.</summary>
public sealed class GuildInfo(uint id)
{
    public uint ID { get; } = id;
    public string Name { get; private set; } = "";

    /// <summary>Name and emblem have arrived.</summary>
    public bool IsLoaded { get; private set; }
    public Sprite? EmblemSprite { get; private set; }

    public void Read(InPacket packet) => Load(packet.GetString(), packet.GetArray(GuildEmblemColor.FIELDS));

    /// <summary>Takes the name and the emblem. It is a rule of the game that a guild keeps the emblem with which it was first seen.</summary>
    public GuildInfo Load(string name, ReadOnlySpan<byte> emblem)
    {
        EmblemSprite ??= GuildEmblemColor.CreateEmblemSprite(emblem);
        Name = name;
        IsLoaded = true;
        return this;
    }
}
