namespace Talveria.Client.Assets;

/// <summary>The effects on an item's model.</summary>
public sealed class ItemEffect
{
    /// <param name="Effect">The template of the effect.</param>
    /// <param name="Id">The node of the item's model that gets the effect.</param>
    /// <param name="ToChild">1 also adds the effect to every node below that one.</param>
    public readonly record struct Node(string Effect, string Id, byte ToChild);

    public List<Node> Nodes { get; } = [];

    public void Read(LineReader line) => Nodes.Add(new(line.GetString(), line.GetString(), line.GetUInt8()));
}

/// <summary>Extra lines of an item's tooltip.</summary>
public sealed record ItemToolTip(IReadOnlyList<ItemToolTip.Text> TextList)
{
    public readonly record struct Text(int TextId, int ColorId);

    public static ItemToolTip Read(LineReader line)
    {
        // Skips the key.
        line.ReadItem();
        return new(line.ReadToEnd(l => new Text(l.GetInt32(), l.GetInt32())));
    }
}
