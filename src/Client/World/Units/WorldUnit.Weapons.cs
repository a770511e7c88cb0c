/*
 * Decides for both weapon slots whether the item is drawn or sheathed, and places it accordingly.
 * UpdateWeaponsOut hands the result of AreWeaponsOut to SetWeaponsOut, which lets the item's own
 * data overrule it, gets a Hold from GetDrawn or GetSheathed, and then either attaches the item to
 * the bone or lets it float after it. Nothing here watches for changes, so callers must run the
 * update again when the zone, the gear or the action changes. Until _bones is set, the update does
 * nothing.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Puts weapons in the hands where fights are possible, and on the back elsewhere.</summary>
partial class WorldUnit
{
    /// <summary>Where an item is attached. With Follows, it floats near the bone instead.</summary>
    readonly record struct Hold(Node? Bone, Vector3 Position = default, Vector3 Rotation = default, bool Follows = false);

    static readonly Vector3 s_grip = new(90, 0, 0);

    public bool AreWeaponsOut => !IsSafe() || WorldData.IsArena()
        || SceneLoader.IsCharacterSelect || SceneLoader.IsCharacterCreate;

    public void UpdateWeaponsOut(bool instant)
    {
        if (_bones is null) return;
        SetWeaponsOut(AreWeaponsOut, EquipmentType.WEAPON_01, instant);
        SetWeaponsOut(AreWeaponsOut, EquipmentType.WEAPON_02, instant);
    }

    void SetWeaponsOut(bool isOut, int slot, bool instant)
    {
        if (_bones is null || GetEquipment(slot) is not { Data: { } data } item || data.Id == Item.Raven) return;
        // An item with the HELD flag ignores the zone: if Held is false, it stays sheathed even
        // where fights are possible.
        if (data.HasFlag(EquipmentChainedFlag.HELD)) isOut = data.Held;
        var hold = isOut ? GetDrawn(slot, data.Kind2) : GetSheathed(slot, data);
        // Fists get a default Hold without a bone, so they end here and are never attached.
        if (hold.Bone is not { } bone) return;
        if (hold.Follows)
        {
            // This asks for the zone and not for isOut, so a book that is drawn in a safe arena
            // still drifts at speed 2.
            var isCalm = data.Kind2 == ItemKind2.MAGIC_BOOK && IsSafe();
            item.SetFollowTarget(this, bone, hold.Position, speed: isCalm ? 2 : 10, isElastic: isCalm, instant);
            return;
        }
        // The item is already attached. Its offset can only differ after a change of equipment, for which instant is true.
        if (item.Node.Parent == bone && !instant) return;
        var position = hold.Position;
        var rotation = hold.Rotation;
        // The item's own values replace those of the Hold only while it is drawn, and each flag
        // counts alone: with POSITION only, the rotation stays s_grip for a sword.
        if (isOut && data.HasFlag(EquipmentChainedFlag.POSITION)) position = data.Position;
        if (isOut && data.HasFlag(EquipmentChainedFlag.ROTATION)) rotation = data.Rotation;
        ObjectUtil.Attach(item.Node, bone, position, rotation);
        ToPlayer?.UpdateVisualEffect();
    }

    /// <summary>
    /// The caller has already checked _bones for null. The order of the arms matters: a book hovers
    /// at the left hand when idle, on stage or in a book animation, and otherwise falls to the
    /// helper bone.
    /// </summary>
    Hold GetDrawn(int slot, int kind) => kind switch
    {
        ItemKind2.FIST => default,
        ItemKind2.MAGIC_BOOK when _isIdle || IsOnStage || UnitAnimation.IsMagicBookAnimation(CurrentAction) =>
            new(_bones!.BoneHandLeft, new(0, 0.15f, 0), Follows: true),
        ItemKind2.MAGIC_BOOK => new(_bones!.BoneHelper, new(0, 0.3f, 0), Follows: true),
        ItemKind2.ORB => new(_bones!.BoneHandRight, new(0, 0.25f, 0), Follows: true),
        ItemKind2.MAGIC_GUN when slot == EquipmentType.WEAPON_01 => new(_bones!.BoneHandRight, new(0.05f, 0, 0), s_grip),
        ItemKind2.MAGIC_GUN => new(_bones!.BoneHandLeft, new(-0.05f, 0, 0), s_grip),
        _ => new(slot == EquipmentType.WEAPON_01 ? _bones!.BoneHandRight : _bones!.BoneHandLeft, default, s_grip),
    };

    /// <summary>Blades hang with the hilt over a shoulder, long weapons stand upright, and shields face backwards.</summary>
    Hold GetSheathed(int slot, EquipmentData data)
    {
        var rest = _bones!.BoneRest;
        // Kinds come before the slot, so a shield in the second slot does not hang like a blade.
        // Two blades mirror each other at X 0.2 and -0.2, and their depths differ by 0.04.
        return data.Kind2 switch
        {
            ItemKind2.FIST => default,
            ItemKind2.MAGIC_BOOK => new(_bones.BoneHelper, new(0, 0, 0.5f), Follows: true),
            ItemKind2.ORB => new(_bones.BoneHandRight, new(0, 0.25f, 0), Follows: true),
            ItemKind2.BOW => new(rest, new(0, -0.1f, -0.2f), new(-20, 90, 0)),
            ItemKind2.CROSSBOW => new(rest, new(0, -0.3f, -0.2f), new(-90, 0, 0)),
            ItemKind2.ARROW or ItemKind2.QUIVER or ItemKind2.BOLT => new(rest, new(-0.15f, 0.3f, -0.1f), new(70, 90, 0)),
            ItemKind2.STAFF or ItemKind2.STICK or ItemKind2.SPEAR => new(rest, new(0, -0.05f, -0.14f), new(0, 0, -20)),
            ItemKind2.SHIELD => new(rest, new(0, -0.3f, -0.2f), new(0, 180, 0)),
            ItemKind2.MAGIC_GUN when slot == EquipmentType.WEAPON_01 => new(rest, new(-0.1f, -0.2f, -0.18f), new(-55, 90, 0)),
            ItemKind2.MAGIC_GUN => new(rest, new(0.1f, -0.2f, -0.26f), new(-55, -90, 0)),
            _ when slot == EquipmentType.WEAPON_02 => new(rest, new(-0.2f, 0.22f, -0.16f), new(0, 0, -155)),
            _ => new(rest, new(0.2f, 0.22f, -0.12f), new(0, 0, 155)),
        };
    }
}
