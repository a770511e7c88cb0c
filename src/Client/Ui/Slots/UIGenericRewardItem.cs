using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>An item among rewards or results, with its name below. A lost item is red, with a negative count.</summary>
/// <param name="isAlone">Whether it is the only item, which is shown larger.</param>
public sealed class UIGenericRewardItem(bool isAlone = false) : Panel
{
    readonly UIItemSlot _slot = new(isAlone ? 84 : 60) { Align = Align.Centre, IsResult = true };
    readonly Label _nameText = new()
    {
        Look = isAlone ? Look.Name.OnScene : Look.Text.OnScene, TextAlign = Align.Centre, Lines = isAlone ? 2 : 3, ShrinksToFit = true,
    };

    protected override Element Layout() => new Column { Gap = isAlone ? Theme.WideGap : 3, Children = [_slot, _nameText] };

    /// <summary>Reads the item from a packet and shows it. Not used by the game yet.</summary>
    public void SetData(InPacket packet, bool success = true) => SetData(packet.GetItem(), success);

    public void SetData(Item item, bool success = true)
    {
        _slot.Assign(item);
        _slot.CountColor = Theme.Bone;
        _nameText.ShowName(item);
        // The slot abbreviates large amounts, so the name includes the full one.
        var sum = CurrencyConverter.ConvertToString(item.Amount);
        if (item.Amount > 0 && sum != _slot.Count) _nameText.Text += $": {sum}";
        if (success) return;
        var lost = ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
        _slot.Rarity = lost;
        _slot.CountColor = lost;
        _nameText.Color = lost;
        if (_slot.Count != "") _slot.Count = $"-{_slot.Count}";
    }
}
