/*
 * Lays out the character page for tovras: a card per type and the upgrade materials on one side,
 * the stored tovras on the other. OnCreate subscribes to the tovra and inventory events. An event
 * redraws all cards through UpdateEquipmentSlot or all counters through UpdateMaterials, without
 * working out which slot changed. Right-clicks on the cards and in the storage both end in
 * ToggleEquipped, which UITovraInfo also calls for its own buttons.
 */
using Talveria.Client.Character;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The tovra page of the character window, with equipped tovras, stored tovras and upgrade materials.</summary>
public sealed class UITovra : Panel
{
    /// <summary>
    /// The number of counters in the row. Their positions 0 to 3 serve as the keys of MaterialList,
    /// so a material with a higher key gets no counter.
    /// </summary>
    const int MATERIALS = 4;

    [CharacterPage(CharacterTab.Tovras)] static UITovra Page(UIWindow _) => new();

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("hero");
        UICharacter.Open(CharacterTab.Tovras);
        driver.Step(1);
        // Slots 0 to TYPES - 1 hold equipped tovras, so TYPES is the first storage slot and this
        // click equips the tovra there.
        driver.RightClick(driver.Slot(StorageType.Tovra, TovraManager.TYPES));
        return driver.Open(WindowId.Character);
    }

    EquippedTovraCard[] _mainSlots = null!;
    UICurrency[] _currencies = null!;

    protected override Element Layout() => new Row
    {
        Gap = Theme.Margin,
        Grow = 1,
        Children =
        [
            new Column
            {
                Grow = 1,
                Gap = Theme.Gap,
                Align = Align.Stretch,
                Children =
                [
                    .. _mainSlots = [.. Enumerable.Range(0, TovraManager.TYPES)
                        .Select(static slot => new EquippedTovraCard(TovraManager.Instance, slot, HandleRightClick))],
                    new Row
                    {
                        Height = 42,
                        Gap = Theme.Margin,
                        Children = _currencies = [.. Enumerable.Range(0, MATERIALS).Select(static _ => new UICurrency { Visible = false })],
                    },
                ],
            },
            new Column
            {
                Gap = Theme.WideGap,
                Align = Align.Stretch,
                Children =
                [
                    new StorageView(StorageType.Tovra) { HasFooter = false, Slots = { OnRightClick = HandleRightClick } },
                    new Remark(Icon.Mouse, T("Right-click one to call it out, or back.")),
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(TovraManager.Instance.OnItemChange, UpdateEquipmentSlot);
        Listen(TovraManager.Instance.OnUpdateItems, UpdateEquipmentSlot);
        Listen(TovraManager.OnItemBusyEvent, (_, _) => UpdateEquipmentSlot());
        Listen(TovraManager.MaterialEvent, (_, _) => UpdateMaterials());
        Listen(InventoryManager.Instance.OnUpdateItems, UpdateMaterials);
        Listen(InventoryManager.Instance.OnItemChange, UpdateMaterials);
        // The counters start hidden and OnEnable only refreshes the cards, so they are filled once
        // here without waiting for an event.
        UpdateMaterials();
    }

    /// <summary>Counts down the remaining time of the bonuses.</summary>
    protected override void OnEnable() => Every(1, () =>
    {
        UpdateEquipmentSlot();
        return true;
    });

    void UpdateEquipmentSlot()
    {
        foreach (var card in _mainSlots) card.Show();
    }

    void UpdateMaterials()
    {
        foreach (var (key, currency) in _currencies.Index())
        {
            // The position is the key. With materials under keys 0 and 2 only, counters 1 and 3
            // stay hidden.
            var material = TovraManager.MaterialList.GetValueOrDefault((byte)key);
            currency.Visible = material is not null;
            if (material is null) continue;
            // The currency is set only when the material differs from the one shown, while the
            // amount is refreshed on each pass.
            if (currency.CurrencyId != material.Id) currency.SetCurrency(material);
            currency.SetValue(InventoryManager.Instance.GetItemAmount(material));
        }
    }

    static void HandleRightClick(UIItemSlot slot) => ToggleEquipped(slot.RealSlot);

    /// <summary>Equips a stored tovra, or stores an equipped one.</summary>
    internal static void ToggleEquipped(int slot)
    {
        var tovras = TovraManager.Instance;
        // Empty and busy slots are ignored. GetOtherSlot names the target, so the same call serves
        // both directions.
        if (tovras.GetItem(slot) is { } tovra && !tovras.IsBusy(slot))
            UserManager.MoveIfFree(new(StorageType.Tovra, slot, tovra), StorageType.Tovra, tovras.GetOtherSlot(slot));
    }
}
