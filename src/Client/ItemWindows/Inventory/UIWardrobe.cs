using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.World.EquipmentType;

namespace Talveria.Client.ItemWindows;

/// <summary>The doll: what the own character wears, around its figure. The id of its window says where the right button sends a piece.</summary>
public sealed class UIWardrobe(UIWindow window) : Panel
{
    readonly UIItemSlot[] _slots = new UIItemSlot[WardrobeManager.Instance.MaxItems];

    FigureStage _stage = null!;

    [Wakes]
    static void Init() => PacketReceiver.Claim(PacketCode.UI_EQUIPMENT, static packet =>
    {
        foreach (var (slot, worn) in packet.List(packet.GetUInt8(), ReadChange)) UIEquipmentUpdate.Invoke(slot, worn);
    });

    static (int Slot, EquipmentData? Worn) ReadChange(InPacket packet) =>
        packet.GetBool() && packet.GetEquipmentData() is var worn ? (worn.SlotId, worn) : (packet.GetUInt8(), null);

    /// <summary>Figures of the own character wear something else in a slot, or nothing.</summary>
    public static Signal<int, EquipmentData?> UIEquipmentUpdate { get; } = new();

    protected override Element Layout() => new Row
    {
        Gap = Theme.Wide,
        AlignChildren = Align.Start,
        Children =
        [
            Places(HELM, ARMOR, GLOVES, PANTS, BOOTS, WINGS, MOUNT),
            new Column
            {
                Grow = 1,
                Gap = Theme.Gap,
                Children =
                [
                    _stage = new FigureStage { Height = 390 },
                    new Row { Gap = Theme.Gap, Align = Align.Centre, Children = [MakeSlot(WEAPON_01), MakeSlot(WEAPON_02)] },
                ],
            },
            Places(PENDANT, EARRING_R, EARRING_L, RING_01, RING_02, PENTAGRAM, PET),
        ],
    };

    /// <summary>The sign of a place where something is worn.</summary>
    public static Icon SignOf(int slot) => slot switch
    {
        WEAPON_01 => Icon.Sword, WEAPON_02 => Icon.Shield, HELM => Icon.Helm, ARMOR => Icon.Armour, PANTS => Icon.Pants, GLOVES => Icon.Gloves,
        BOOTS => Icon.Boot, WINGS => Icon.Wings, PET => Icon.Paw, PENDANT => Icon.Amulet, RING_01 or RING_02 => Icon.Ring, MOUNT => Icon.Horse,
        PENTAGRAM => Icon.StarDisc, EARRING_R or EARRING_L => Icon.Earrings, _ => Icon.None,
    };

    Column Places(params int[] places) => new() { Gap = Theme.Gap, Children = [.. places.Select(MakeSlot)] };

    UIItemSlot MakeSlot(int id) => _slots[id] = new()
    {
        Id = id, Sign = SignOf(id), SlotGroup = StorageType.Wardrobe, IsDragAndDropEnabled = true,
        OnLeftClick = UIItemSlot.ShowInfo, OnRightClick = TakeOff,
    };

    protected override void OnCreate()
    {
        Listen(WardrobeManager.OnItemChangeEvent, ShowItems);
        Listen(WardrobeManager.OnItemBusyEvent, (_, _) => ShowItems());
        Listen(UserManager.OnChangeClass, _ => ShowCharacter());
        Listen(UserManager.OnUpdateName, (index, name) => { if (index == UserManager.Index) _stage.Title.Text = name; });
        Listen(Channels.CreateMe, _ => ShowCharacter());
        Listen(UIEquipmentUpdate, _stage.Dress);
        Listen(GlobalSettings.OnItemVisualEffect, _ => _stage.Figure?.UpdateItemEffects());
        Listen(Channels.PKLevel, level => _stage.Figure?.SetPKLevel(level));
        Listen(Channels.SkinId, (id, version) =>
        {
            _stage.Figure?.SetBodyModel(id, version);
            _stage.Figure?.LoadModel();
        });
    }

    protected override void OnEnable()
    {
        ShowItems();
        ShowCharacter();
    }

    protected override void OnDisable() => _stage.Clear();

    void ShowItems()
    {
        foreach (var slot in _slots) slot.ShowStored();
    }

    void ShowCharacter()
    {
        var classId = CharacterManager.ClassData.Id;
        _slots[WEAPON_02].Visible = classId != CharacterClass.IllusionKnight;
        _slots[GLOVES].Visible = classId != CharacterClass.RageFighter;
        _slots[HELM].Visible = classId != CharacterClass.MagicGladiator;
        _slots[EARRING_R].Visible = _slots[EARRING_L].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Earrings);
        _slots[PENTAGRAM].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Elemental);
        _stage.Title.Text = UserManager.Name;
        if (!IsOn) return;
        _stage.ShowOwn();
        if (ViewportManager.Me is { } me) _stage.Figure?.SetPKLevel(me.PKLevel);
    }

    void TakeOff(UIItemSlot slot)
    {
        if (slot.GetStorageItem() is not { } worn || StorageManager.IsBusy(worn.StorageId, worn.SlotId)) return;
        UserManager.MoveToFreeSlot(worn, window.WindowId switch
        {
            WindowId.Trade => StorageType.Trade01,
            WindowId.Warehouse => StorageType.Warehouse,
            _ => StorageType.Inventory,
        });
    }
}
