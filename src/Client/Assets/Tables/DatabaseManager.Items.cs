namespace Talveria.Client.Assets;

// Arrows, earrings, effects and tooltips of items
partial class DatabaseManager
{
    static readonly SortedList<ushort, string> s_itemArrow = [];
    static readonly SortedList<ushort, ItemEarring> s_itemEarring = [];
    static readonly SortedList<int, ItemEarringBonus> s_itemEarringBonus = [];
    static readonly SortedList<(int Value, int Group), int> s_itemEarringOptionValue = [];
    static readonly SortedList<ushort, ItemEffect> s_itemEffect = [];
    static readonly SortedList<ushort, ItemToolTip> s_itemToolTip = [];
    static readonly SortedList<ushort, float> s_tovraScale = [];

    /// <summary>The name of the arrow that a weapon shoots.</summary>
    public static string GetItemArrow(ushort itemId) => s_itemArrow.GetValueOrDefault(itemId, "ArrowFire");

    public static ItemEarring? GetItemEarring(ushort id) => s_itemEarring.GetValueOrDefault(id);

    public static ItemEarringBonus? GetItemEarringBonus(int link) =>
        s_itemEarringBonus.Values.FirstOrDefault(bonus => bonus.Link1 == link || bonus.Link2 == link);

    public static int GetItemEarringOptionValue(int id, int group) => s_itemEarringOptionValue.GetValueOrDefault((id, group), -1);

    public static IReadOnlyList<ItemEffect.Node>? GetItemEffect(ushort id) => s_itemEffect.GetValueOrDefault(id)?.Nodes;

    public static ItemToolTip? GetItemToolTip(ushort id) => s_itemToolTip.GetValueOrDefault(id);

    /// <summary>The scale of a companion's model; -1 if it keeps its own.</summary>
    public static float GetTovraScale(ushort id) => s_tovraScale.GetValueOrDefault(id, -1);

    // An item has a line for each of its effects.
    static void ReadEffect(LineReader line)
    {
        var id = line.ReadItem();
        if (!s_itemEffect.TryGetValue(id, out var effect)) s_itemEffect.Add(id, effect = new());
        effect.Read(line);
    }
}
