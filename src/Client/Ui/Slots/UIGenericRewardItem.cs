using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>One thing in a list of rewards or results: its slot and its name. What was lost shows so.</summary>
public sealed class UIGenericRewardItem : Panel
{
    readonly UIItemSlot _slot = new();
    readonly Label _nameText = new() { Look = Look.Value, Grow = 1 };

    protected override Element Layout() => new Row { Gap = Theme.Wide, Children = [_slot, _nameText] };

    /// <summary>Reads the item from a packet and shows it.</summary>
    public void SetData(InPacket packet, bool success = true)
    {
        var item = packet.GetItem();
        _slot.Assign(item);
        _slot.CountColor = Theme.Bone;
        _nameText.Text = Item.GetNameFull(item, false);
        if (success) return;
        var lost = ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
        (_slot.Rarity, _slot.CountColor) = (lost, lost);
        if (_slot.Count != "") _slot.Count = $"-{_slot.Count}";
        _nameText.Text = Item.GetName(item, true, false).SetColorID(ItemColorType.LOW_LEVEL);
    }
}
