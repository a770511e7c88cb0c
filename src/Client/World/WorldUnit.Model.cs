using System.Numerics;
using Talveria.Client.Items;
using Talveria.Engine;

namespace Talveria.Client.World;

/// <summary>What one sees of a unit.</summary>
partial class WorldUnit
{
    protected Node BodyContainer { get; private set; } = null!;

    /// <summary>Stands in for the model while that is not shown.</summary>
    protected Node InitialSoul { get; private set; } = null!;

    /// <summary>Whether the unit is shown with its full model.</summary>
    public bool IsVisible { get; set; }

    public CharacterClassData ClassData { get; set; }

    /// <summary>It is built like a player, and wears what players wear.</summary>
    protected bool UsesPlayerSkeleton { get; set; }

    public ushort BodyModelId { get; private set; } = ushort.MaxValue;
    public byte BodyModelVersion { get; private set; }

    /// <summary>How much larger than their own size the things are that it wears.</summary>
    protected float ItemScale { get; set; } = 1;

    public void SetVisibleStatus(bool value)
    {
        IsVisible = value;
        LoadModel();
    }

    public void SetBodyModel(ushort id, byte version) => (BodyModelId, BodyModelVersion) = (id, version);

    /// <summary>Brings what is missing of the model and lets go what is no longer wanted.</summary>
    public void LoadModel() { }

    /// <summary>The model is complete.</summary>
    protected virtual void OnModelLoaded() { }

    public void CreateShadow()
    {
        if (IsShadow()) LoadProjector(EntityProjectorId.Shadow);
        else UnloadProjector(EntityProjectorId.Shadow);
    }

    protected virtual bool IsShadow() => true;
    protected virtual bool IsAlwaysFlying() => false;

    /// <summary>Moves the body away from where the unit stands.</summary>
    protected void SetBodyOffset(Vector3 offset) => BodyContainer.LocalPosition = offset;

    protected Node? FindBone(string name) => null;

    public void UpdateWeaponsOut(bool instant) { }
    public void DisplayMount() { }

    /// <summary>Show or hide what a player wears and rides, as the settings have it.</summary>
    public void UpdateEquipmentDisplay() { }
    public void UpdateMountDisplay() { }

    public virtual bool IsMount() => false;
    public MountType GetMountType() => MountType.None;

    public void EndTeleport() { }

    public EquipmentData? GetEquipmentData(int slot) => null;
    public ushort GetEquipmentItemId(int slot) => GetEquipmentData(slot)?.Id ?? ushort.MaxValue;
    public int GetEquipmentKind2(int slot) => GetEquipmentData(slot)?.Kind2 ?? ItemKind2.NONE;

    /// <summary>Wears a record in its slot.</summary>
    /// <param name="all">More of the same set follow.</param>
    public void CreateEquipment(EquipmentData data, bool all) { }

    public bool IsUsingWing() => false;

    /// <summary>The model of a worn thing, and that of the mount.</summary>
    protected Node? GetItemNode(int slot) => null;
    protected Node? MountNode => null;

    /// <summary>Wings take the colour of what their wearer has done.</summary>
    protected void UpdatePKColor() { }
}
