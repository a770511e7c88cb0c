using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// Items to show where no server sent a record.
partial class Item
{
    /// <summary>An item known only by its kind. Without a name it has that of the language file.</summary>
    /// <param name="count">More than 0 makes it a stack.</param>
    public Item(ushort id, string name = "", Color? rarity = null, byte level = 0, int count = 0)
    {
        Id = id;
        IconId = id;
        Name = name;
        Level = level;
        Durability = count;
        NameColor = FrameColor = rarity ?? Color.White;
        // The first version of its icon, as no server names another.
        AddChainedFlagValue(VERSION, 0, 1);
        if (count > 0) Flags.Add(STACK);
    }

    /// <summary>The currency of prices that name none.</summary>
    public static Item Coins => field ??= new(Zen);

    /// <summary>The colour of its name in a window; the server's white stands for a common thing.</summary>
    public Color Tint => NameColor == Color.White ? Theme.Bone : NameColor;
}
