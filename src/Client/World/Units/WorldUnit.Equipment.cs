using Talveria.Client.Combat;
using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>A unit's equipment.</summary>
partial class WorldUnit
{
    const int SLOTS = EquipmentType.PET + 1;

    readonly EquipmentData?[] _worn = new EquipmentData?[SLOTS];
    readonly SpawnedObject[] _items = [.. Enumerable.Range(0, SLOTS).Select(static _ => new SpawnedObject())];

    /// <summary>The scale of the equipment models.</summary>
    protected float ItemScale { get; set; } = 1;

    public EquipmentData? GetEquipmentData(int slot) => (uint)slot < SLOTS ? _worn[slot] : null;
    public bool IsEquipment(int slot) => GetEquipmentData(slot) is not null;
    public ushort GetEquipmentItemId(int slot) => GetEquipmentData(slot)?.Id ?? Item.Empty;
    public int GetEquipmentKind2(int slot) => GetEquipmentData(slot)?.Kind2 ?? ItemKind2.NONE;
    public int GetEquipmentLevel(int slot) => GetEquipmentData(slot)?.Level ?? 0;
    public bool IsTwoHandWeapon(int slot) => GetEquipmentData(slot)?.HasFlag(EquipmentChainedFlag.TWO_HAND) ?? false;
    public bool IsUsingWing() => IsEquipment(EquipmentType.WINGS);
    public int GetBookLevel() => GetEquipmentKind2(EquipmentType.WEAPON_02) == ItemKind2.BOOK ? GetEquipmentLevel(EquipmentType.WEAPON_02) : 0;

    /// <summary>The special arrow of the bow or crossbow in the right hand, if it has one.</summary>
    public string? GetArrowType() => RightKind is ItemKind2.BOW or ItemKind2.CROSSBOW ? DatabaseManager.GetItemArrow(RightId) : null;

    /// <summary>The model of an equipped item.</summary>
    protected Node? GetItemNode(int slot) => (uint)slot < SLOTS ? _items[slot].Node.NullIfDestroyed() : null;
    public Equipment? GetEquipment(int slot) => GetItemNode(slot)?.Get<Equipment>();

    /// <summary>Equips an item in its slot.</summary>
    /// <param name="all">True for one of several items. The caller then updates the set's glow after the last one.</param>
    public void CreateEquipment(EquipmentData data, bool all)
    {
        if (data.SlotId >= SLOTS) return;
        // Ravens are only shown in the game itself, not in character selection.
        if (data.Id == Item.Empty || data.Id == Item.Raven && !SceneLoader.IsGameplay)
        {
            RemoveEquipment(data.SlotId);
            return;
        }
        _worn[data.SlotId] = data;
        if (_bones is not null) LoadEquipment(data.SlotId, isNew: !all);
        if (!all) UpdateEquipmentSetLevelEffect();
    }

    public void RemoveEquipment(int slot)
    {
        if ((uint)slot >= SLOTS || _worn[slot] is null) return;
        _worn[slot] = null;
        if (_bones is not null) LoadEquipment(slot);
        UpdateEquipmentSetLevelEffect();
    }

    public void RemoveEquipment()
    {
        for (var slot = 0; slot < SLOTS; slot++) RemoveEquipment(slot);
    }

    /// <summary>Shows or hides the equipment according to the settings.</summary>
    public void UpdateEquipmentDisplay() => LoadModel();

    /// <summary>Units with the model of a creature can hold items in their hands at most.</summary>
    bool CanWear(int slot) => slot < EquipmentType.HELM ? _shapeAnimator is null : UsesPlayerSkeleton && BodyModelId == NO_MODEL;

    bool CanLoadEquipment(int slot) =>
        _worn[slot] is not null && CanWear(slot)
        && (this is not WorldPlayer player || player.IsPreview || ViewportManager.IsShown(ViewportManager.EquipmentDisplay, this));

    /// <summary>Loads the model of a slot: the item, or the bare body part.</summary>
    void LoadEquipment(int slot, bool isNew = false)
    {
        if (!CanLoadEquipment(slot))
        {
            UnloadEquipment(slot);
            LoadSkin(slot);
            return;
        }
        var data = _worn[slot]!;
        if (data.ShowSkin) LoadSkin(slot);
        _items[slot].Load(data.Bundle, data.ModelName, InBody, node => Receive(slot, node, isNew), missing: () => LoadSkin(slot));
        if (GetEquipment(slot) is not { } item || item.Data is not { } shown || shown == data) return;
        // The model stays, but its level or colours may have changed.
        var isSameModel = shown.Version == data.Version && shown.ModelName == data.ModelName;
        if (isSameModel) Wear(slot, item, data);
    }

    void Receive(int slot, Node node, bool isNew)
    {
        if (node.Get<Equipment>() is not { } item || _worn[slot] is not { } data)
        {
            _items[slot].Clear();
            LoadSkin(slot);
            return;
        }
        node.LocalScale *= ItemScale;
        Wear(slot, item, data);
        if (isNew) item.PlayAnimation(EquipmentAnimationState.Equip, IsSafe(), GameDefines.COMMON_ANIMATION_SPEED);
    }

    void Wear(int slot, Equipment item, EquipmentData data)
    {
        var node = item.Node;
        InitPart(node, hasBlob: slot == EquipmentType.PET || data.Id == Item.Raven);
        item.Build(data, createEffects: false);
        Place(slot, item, data);
        // The effects move with bones, which the item only has after it was attached.
        item.CreateEffects();
        if (data.HasFlag(EquipmentChainedFlag.DARK_RAVEN)) node.Get<DarkRaven>()?.SetUnit(this);
        if (slot is >= EquipmentType.HELM and <= EquipmentType.BOOTS && !data.ShowSkin) _skin[slot].Clear();
        if (slot == EquipmentType.WINGS) UpdatePKColor();
        if (slot is EquipmentType.WEAPON_01 or EquipmentType.WEAPON_02 or EquipmentType.WINGS) ToPlayer?.UpdateVisualEffect();
        UpdateEquipmentLevelEffect(slot);
    }

    void Place(int slot, Equipment item, EquipmentData data)
    {
        var node = item.Node;
        // Claws (FIST) are the only weapons that are not held. They move with the skeleton, like gloves.
        if (slot < EquipmentType.HELM && data.Id != Item.Raven && data.Kind2 != ItemKind2.FIST)
        {
            foreach (var controller in node.All<EquipmentController>()) controller.SetUnit(this);
            SetWeaponsOut(AreWeaponsOut, slot, instant: true);
            return;
        }
        if (slot == EquipmentType.PET) node.Get<GuardianItem>()?.SetUnit(this);
        if (slot == EquipmentType.PET || data.Id == Item.Raven) return;
        if (slot == EquipmentType.WINGS) node.SetParent(_bones?.BoneWings ?? BodyContainer, keepPlace: false);
        else BindPart(node);
        // Both are zero without their flags, which resets the values of an earlier item.
        node.LocalPosition = data.Position;
        node.LocalRotation = ObjectUtil.EulerRotation(data.Rotation);
    }

    /// <summary>Colours the wings by the player's player-kill level.</summary>
    protected void UpdatePKColor() => GetEquipment(EquipmentType.WINGS)?.SetPKColor(ToPlayer?.PKLevel ?? 0);

    void UnloadEquipment(int slot)
    {
        GetEquipment(slot)?.Remove();
        _items[slot].Clear();
        UpdateEquipmentLevelEffect(slot);
    }

    /// <summary>Loads the bare body part, which is shown until an item covers it.</summary>
    void LoadSkin(int slot)
    {
        if (slot is < EquipmentType.HELM or > EquipmentType.BOOTS) return;
        if (UsesPlayerSkeleton && BodyModelId == NO_MODEL && ClassData.IsValid())
            _skin[slot].Load(ClassData.Bundle, ClassData.GetAsset(slot), InBody, BindPart);
        else _skin[slot].Clear();
    }
}
