using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A list row for one of the player's items, with a description. A click selects the item.</summary>
public abstract class OwnItemRow : ItemRow, IRow<StorageItem>
{
    const int MAX_LINES = 12;

    StorageItem? _storageItem;

    protected OwnItemRow(Action<StorageItem> chosen)
    {
        Title.Lines = 2;
        LineText.Lines = MAX_LINES;
        // The item may have moved since the list was filled.
        Clicked = () => { if (_storageItem!.IsAvailable()) chosen(_storageItem); };
    }

    public void Show(StorageItem storageItem)
    {
        _storageItem = storageItem;
        Slot.SlotGroup = storageItem.StorageId;
        Slot.Id = storageItem.SlotId;
        Show(storageItem.Item!);
        Line = string.Join('\n', Describe(storageItem.Item!).Where(static line => line != ""));
    }

    protected abstract IEnumerable<string> Describe(Item item);
}

/// <summary>A guardian mount with its options.</summary>
/// <param name="chosen">Called with the slot in the inventory.</param>
public sealed class UIGuardianMountItem(Action<int> chosen) : OwnItemRow(mount => chosen(mount.SlotId))
{
    protected override IEnumerable<string> Describe(Item item) =>
        ItemToolTipManager.DescribeGuardian(item, addLimit: false, addElite: true).ToString().Split('\n');
}

/// <summary>A seed sphere with the bonus that it gives in a socket.</summary>
public sealed class UISeedSphereItem(Action<StorageItem> chosen) : OwnItemRow(chosen)
{
    protected override IEnumerable<string> Describe(Item item) =>
        ItemToolTipManager.BuildSeedSphere(item) is { Length: > 0 } option ? [option.SetColorID(ItemColorType.OPTION)] : [];
}
