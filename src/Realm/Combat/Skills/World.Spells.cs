/*
 * Keeps timed buffs on beings and tells clients about them. World.Buff stores an end time and a
 * causer in the being's TemporaryBuffs, and World.Dispel removes entries; both then report through
 * TellSpell, which also holds or releases the being. Nothing here watches the clock:
 * TemporaryBuffAnswers compares End with the realm's time and calls Dispel.
 */
using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>When a temporary buff ends, and who caused it.</summary>
public readonly record struct TemporaryBuff(double End, Being? By);

/// <summary>The buffs that affect fights.</summary>
public static class Buffs
{
    public const ushort STRENGTH = 1, STURDY = 2, BLESSING = 3, MANA_SHIELD = 4, SHARP_EYE = 5, FORTITUDE = 7, MIRROR = 9, FURY = 10, LIGHT_FEET = 11;
    public const ushort CLEAR_MIND = 12, IRON = 14, HASTE = 16, REAPER = 306;
    public const ushort POISONED = 55, FROZEN = 57, WEAKENED = 58, CURSED = 59, STUNNED = 61, ROOTED = 62,
        BLEEDING = 63, BURNING = 64, ASLEEP = 72, BLINDED = 73, FUSED = 76, DEADLY_POISON = 277, OPEN_WOUND = 279;

    /// <summary>
    /// Unnamed ids inside the ranges count too, such as 56 or 278. Antidotes and a player's death
    /// remove whatever this accepts.
    /// </summary>
    public static bool IsHarmful(ushort id) => id is (>= POISONED and <= FUSED) or (>= DEADLY_POISON and <= OPEN_WOUND);
    public static bool Stuns(ushort id) => id is STUNNED or ASLEEP or FROZEN;
    public static bool IsStunned(this Being being) => being.HasBuff(STUNNED) || being.HasBuff(ASLEEP) || being.HasBuff(FROZEN);

    /// <summary>The bonus that gives a chance to resist a harmful buff.</summary>
    public static StatBonus ResistanceTo(ushort id) => id switch
    {
        FROZEN => StatBonus.ResistIce,
        POISONED => StatBonus.ResistPoison,
        STUNNED => StatBonus.ResistLightning,
        BURNING => StatBonus.ResistFire,
        _ => StatBonus.None,
    };

    public static bool CannotMove(this Being being) => being.IsStunned() || being.HasBuff(ROOTED);
}

/// <summary>Temporary buffs.</summary>
partial class World
{
    /// <summary>Puts a buff on somebody for a time, or renews it.</summary>
    public void Buff(Being being, ushort id, double seconds, Being? by = null)
    {
        if (being is { IsDead: true } or Creature { IsInvulnerable: true }) return;
        // Without a matching resistance the bonus is 0, so nothing is rolled and the buff lands.
        if (Bonuses.Of(being, Buffs.ResistanceTo(id)) is > 0 and var resistance && realm.Chance(resistance))
        {
            SendToViewers(being, PacketCode.DAMAGE, static packet => packet.AddInt32(0).AddInt32(0).AddUInt32(DamageData.TYPE_RESIST));
            return;
        }
        // Replaces the old entry instead of adding time: at 100, a buff of 5 seconds ends at 105,
        // even if the old one ran to 120.
        being.TemporaryBuffs[id] = new(realm.Now + seconds, by);
        TellSpell(being, id, isOn: true);
    }

    public void Dispel(Being being, ushort id)
    {
        // A person may also have the same buff permanently, and then keeps it.
        if (being.TemporaryBuffs.Remove(id)) TellSpell(being, id, being.HasBuff(id));
    }

    public void Dispel(Being being, Func<ushort, bool> which)
    {
        // The ids are copied first, because Dispel changes the dictionary that is being
        // enumerated.
        foreach (var id in being.TemporaryBuffs.Keys.Where(which).ToArray()) Dispel(being, id);
    }

    void TellSpell(Being being, ushort id, bool isOn)
    {
        TellBuff(being, id, isOn);
        // Stuns can overlap: if ASLEEP ends while FROZEN lasts, the being stays held. This needs
        // TemporaryBuffs to be updated before the call.
        if (Buffs.Stuns(id)) Hold(PacketCode.VIEWPORT_STUN, being.IsStunned());
        else if (id == Buffs.ROOTED) Hold(PacketCode.VIEWPORT_IMMOBILIZE, isOn);

        void Hold(ushort code, bool isHeld)
        {
            if (isHeld) being.WalkTo(null);
            SendToViewers(being, code, packet => packet.AddBool(isHeld));
        }
    }
}
