/*
 * Picks and plays the clips of weapon swings and of hits on one target. The overloads that take a
 * unit read its weapon or animation time and hand over to those without one. Where several clips
 * fit, each call draws one at random, so the same may come twice in a row.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemKind2;

namespace Talveria.Client.Combat;

// The sounds of attacks
partial class AttackManager
{
    /// <summary>The fraction of an attack's animation after which the hit lands.</summary>
    public const float IMPACT_FRACTION = 0.45f;

    static readonly ushort s_lightSword = Item.Get(0, 10);
    static readonly string[] s_swings = ["Skill_Weapon01", "Skill_Weapon02"];
    static readonly string[] s_hits = ["MeleeHit1", "MeleeHit2", "MeleeHit3", "MeleeHit4", "MeleeHit5"];

    public static void PlaySwordSwing(int equipmentKind2, bool laser)
    {
        // The range relies on the numeric order of the kinds from SWORD to SPEAR. Any kind outside
        // both tests is silent, and a magic gun ignores laser.
        if (equipmentKind2 == MAGIC_GUN) AudioManager.PlayClip("Gun_Attack_MagicGun");
        else if (equipmentKind2 is (>= SWORD and <= SPEAR) or STAFF or STICK or BLADE or RUNIC_MACE or SHORT_SWORD)
            AudioManager.PlayClip(laser ? "eSwingLightSword" : s_swings[Game.Random.Next(s_swings.Length)]);
    }

    public static void PlaySingleTargetHit() => AudioManager.PlayClip(s_hits[Game.Random.Next(s_hits.Length)]);

    static void PlaySwordSwing(WorldUnit unit) =>
        PlaySwordSwing(unit.GetEquipmentKind2(EquipmentType.WEAPON_01), unit.GetEquipmentItemId(EquipmentType.WEAPON_01) == s_lightSword);

    /// <summary>Plays the sound of a hit when the unit's current attack lands.</summary>
    static void PlaySingleTargetHit(WorldUnit unit) => unit.Later(unit.GetAnimationTime() * IMPACT_FRACTION, static () => PlaySingleTargetHit());
}
