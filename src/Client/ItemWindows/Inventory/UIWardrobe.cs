/*
 * Shows the worn items in slots around a figure of the character and keeps both up to date. The
 * slots are read again from storage by ShowItems, while the figure follows UIEquipmentUpdate,
 * which the packet handler raises once per changed slot. ShowCharacter rebuilds the figure when
 * the panel turns on and when the character or its class changes, and OnDisable clears it.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>The player's equipment around a preview of the character. The window's id decides where a right click moves an item.</summary>
public sealed class UIWardrobe(UIWindow window) : Panel
{
    EquipmentView _doll = null!;

    CharacterPreview Stage => _doll.Stage;

    [RunAtStart]
    static void Init() => PacketReceiver.RegisterHandler(PacketCode.UI_EQUIPMENT, static packet =>
    {
        foreach (var (slot, worn) in packet.List(packet.GetUInt8(), ReadChange)) UIEquipmentUpdate.Invoke(slot, worn);
    });

    /// <summary>
    /// The flag comes first and decides what follows. An empty slot sends just its number, while a
    /// worn item carries the number within its own data.
    /// </summary>
    static (int Slot, EquipmentData? Worn) ReadChange(InPacket packet)
    {
        var isWorn = packet.GetBool();
        if (!isWorn) return (packet.GetUInt8(), null);
        var worn = packet.GetEquipmentData();
        return (worn.SlotId, worn);
    }

    /// <summary>Raised when the server changes a slot in the previews of the player's character. Null empties the slot.</summary>
    public static Signal<int, EquipmentData?> UIEquipmentUpdate { get; } = new();

    protected override Element Layout() => _doll = new(slot =>
    {
        slot.SlotGroup = StorageType.Wardrobe;
        slot.IsDragAndDropEnabled = true;
        slot.OnLeftClick = UIItemSlot.ShowInfo;
        slot.OnRightClick = TakeOff;
    });

    protected override void OnCreate()
    {
        Listen(WardrobeManager.OnItemChangeEvent, ShowItems);
        Listen(WardrobeManager.OnItemBusyEvent, (_, _) => ShowItems());
        // ShowSlots works from the items in the inventory as well as from the class, so a change
        // there matters even if nothing worn has changed.
        Listen(InventoryManager.Instance.OnItemChange, ShowSlots);
        Listen(UserManager.OnChangeClass, _ => ShowCharacter());
        Listen(UserManager.OnUpdateName, (index, name) => { if (index == UserManager.Index) Stage.Title.Text = name; });
        Listen(Channels.CreateMe, _ => ShowCharacter());
        // Stage is read from _doll at this point, so Layout must have run before OnCreate.
        Listen(UIEquipmentUpdate, Stage.ShowItem);
        Listen(GlobalSettings.OnItemVisualEffect, _ => Stage.Figure?.UpdateItemEffects());
        Listen(Channels.PKLevel, level => Stage.Figure?.SetPKLevel(level));
        Listen(Channels.SkinId, (id, version) =>
        {
            // The new body model is set first, because LoadModel then loads what the figure has
            // been given.
            Stage.Figure?.SetBodyModel(id, version);
            Stage.Figure?.LoadModel();
        });
    }

    protected override void OnEnable()
    {
        ShowItems();
        ShowCharacter();
    }

    protected override void OnDisable() => Stage.Clear();

    void ShowItems()
    {
        foreach (var slot in _doll.Slots) slot.ShowStored();
        ShowSlots();
    }

    void ShowSlots() => _doll.ShowSlotsOf(CharacterManager.ClassData, InventoryManager.Instance.GetItems().Values);

    void ShowCharacter()
    {
        ShowSlots();
        Stage.Title.Text = UserManager.Name;
        // The slots and the title are kept current even while the panel is off. The figure waits
        // for OnEnable, which calls this method again.
        if (!IsOn) return;
        Stage.ShowOwn();
        if (ViewportManager.Me is not { } me || Stage.Figure is not { } figure) return;
        figure.SetPKLevel(me.PKLevel);
        figure.CopyBodyOf(me);
        figure.LoadModel();
    }

    void TakeOff(UIItemSlot slot)
    {
        // An empty slot and a busy item are both ignored.
        if (slot.GetStorageItem() is not { IsBusy: false } worn) return;
        UserManager.MoveToFreeSlot(worn, window.WindowId switch
        {
            WindowId.Trade => StorageType.Trade01,
            WindowId.Warehouse => StorageType.Warehouse,
            _ => StorageType.Inventory,
        });
    }
}
