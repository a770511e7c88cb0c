using Talveria.Client.Character;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The tovras' page of the character window: the three that are out, those that wait, and what they are raised with.</summary>
public sealed class UITovra : Panel
{
    const int MATERIALS = 4;

    [CharacterPage(CharacterTab.Tovras)] static UITovra Page(UIWindow _) => new();

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        visitor.Command("hero");
        UICharacter.Open(CharacterTab.Tovras);
        visitor.Step(1);
        visitor.RightClick(visitor.Slot(StorageType.Tovra, TovraManager.TYPES));
        return visitor.Open(WindowId.Character);
    }

    OutCard[] _mainSlots = null!;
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
                    .. _mainSlots = [.. Enumerable.Range(0, TovraManager.TYPES).Select(static slot => new OutCard(slot))],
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
                Gap = Theme.Wide,
                Align = Align.Stretch,
                Children =
                [
                    new Bag(StorageType.Tovra) { HasFoot = false, Slots = { OnRightClick = HandleRightClick } },
                    new Remark(Icon.Mouse, T("The right button calls one out, or back.")),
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
        UpdateEquipmentSlot();
        UpdateMaterials();
    }

    void UpdateEquipmentSlot()
    {
        foreach (var card in _mainSlots) card.Show();
    }

    void UpdateMaterials()
    {
        foreach (var (key, currency) in _currencies.Index())
        {
            var material = TovraManager.MaterialList.GetValueOrDefault((byte)key);
            currency.Visible = material is not null;
            if (material is null) continue;
            if (currency.CurrencyId != material.Id) currency.SetCurrency(material);
            currency.SetValue(InventoryManager.Instance.GetItemAmount(material));
        }
    }

    static void HandleRightClick(UIItemSlot slot) => MoveOver(slot.RealSlot);

    /// <summary>Calls a tovra out, or sends it back.</summary>
    internal static void MoveOver(int slot)
    {
        if (!TovraManager.Instance.IsBusy(slot)) UserManager.StorageItemMove(StorageType.Tovra, slot, StorageType.Tovra, TovraManager.Instance.GetOtherSlot(slot));
    }

    /// <summary>The place of one type, and what its tovra gives. All but the plain type's are locked until the player has such a one.</summary>
    sealed class OutCard : Card
    {
        readonly UITovraSlot _slot;
        readonly Label _name = new() { Look = Look.Value, Lines = 1 }, _information = new();
        readonly int _type;

        public OutCard(int slot)
        {
            (_type, Grow, Height) = (TovraManager.TYPES - 1 - slot, 1, 84);
            _slot = new()
            {
                Id = slot, SlotGroup = StorageType.Tovra, IsDragAndDropEnabled = true, OnLeftClick = UIItemSlot.ShowInfo, OnRightClick = HandleRightClick,
            };
            Add(new Row { Gap = Theme.Wide, Children = [_slot, new Column { Grow = 1, Children = [_name, _information] }] });
        }

        protected override bool Clips => true;

        public void Show()
        {
            _slot.ShowStored();
            var item = _slot.GetItem();
            var isLocked = item is null && _type != 0 && !TovraManager.Instance.HasTovraType(_type);
            _slot.SetLocked(isLocked);
            _slot.SetBusy(isLocked || _slot.IsBusy);
            _slot.Sign = isLocked ? Icon.None : Icon.Paw;
            _name.Visible = item is not null;
            _information.Color = item is null ? Theme.Ash : Theme.Bone;
            if (item is null) _information.Caption = T(1860, "Empty");
            else
            {
                (_name.Text, _name.Color) = (Item.GetName(item, false, false), item.Tint);
                _information.Text = ItemToolTipManager.Build(new(item) { AddFlags = false, AddRepair = false }).TrimEnd();
            }
        }
    }
}
