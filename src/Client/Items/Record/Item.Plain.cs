using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// Items that the client creates itself, only to show them.
partial class Item
{
    /// <summary>An item of which only the id is known.</summary>
    /// <param name="name">Used if the language file has no name for the item.</param>
    /// <param name="count">The item is a stack if this is above 0.</param>
    public Item(ushort id, string name = "", Color? rarity = null, byte level = 0, int count = 0)
    {
        Id = id;
        IconId = id;
        Name = name;
        Level = level;
        Durability = count;
        NameColor = FrameColor = rarity ?? Color.White;
        // The versions of icons start at 1.
        AddChainedFlagValue(VERSION, 0, 1);
        if (count > 0) Flags.Add(STACK);
    }

    /// <summary>The currency of prices without a currency of their own.</summary>
    public static Item Coins => field ??= new(Zen);

    /// <summary>The colour of the name in windows. The theme has its own colour for common items, which the server sends as white.</summary>
    public Color ThemedNameColor => NameColor == Color.White ? Theme.Bone : NameColor;
}
