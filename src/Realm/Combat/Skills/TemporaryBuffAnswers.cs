using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>Ends buffs, applies poison, regenerates health, mana, stamina and shield, and handles potions.</summary>
sealed class TemporaryBuffAnswers : Answers
{
    /// <summary>A potion restores points, and a percentage so that it stays useful at high levels.</summary>
    static readonly (ushort Item, byte Bar, int Points, int Percent)[] s_potions =
    [
        (ItemId.APPLE, CharacterSheet.LIFE, 10, 10), (ItemId.SMALL_HEALING_POTION, CharacterSheet.LIFE, 30, 20),
        (ItemId.HEALING_POTION, CharacterSheet.LIFE, 60, 30), (ItemId.LARGE_HEALING_POTION, CharacterSheet.LIFE, 100, 45),
        (ItemId.SMALL_MANA_POTION, CharacterSheet.MANA, 20, 20), (ItemId.MANA_POTION, CharacterSheet.MANA, 40, 30), (ItemId.LARGE_MANA_POTION, CharacterSheet.MANA, 70, 45),
    ];

    readonly List<Being> _enchanted = [];

    /// <summary>The players' characters with the haste buff, whose clients know the higher attack speed.</summary>
    readonly HashSet<Person> _hasted = [];

    public TemporaryBuffAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, ApplyDamageOverTime);
        Every(1, Recover);
        EachStep(EndSpells);
        foreach (var (item, bar, points, percent) in s_potions) OnItemUsed(item, (player, _) => Drink(player, bar, points, percent));
        OnItemUsed(ItemId.ANTIDOTE, (player, _) =>
        {
            if (player.Person is not { IsDead: false } person || !person.TemporaryBuffs.Keys.Any(Buffs.IsHarmful)) return false;
            World.Dispel(person, Buffs.IsHarmful);
            return true;
        });
        // Players keep their good buffs when they die.
        OnDied((victim, _) => World.Dispel(victim, id => victim is not Person { Player: not null } || Buffs.IsHarmful(id)));
        OnMonsterKilled((player, _) =>
        {
            if (player.Person is not { IsDead: false } person) return;
            World.Heal(person, (int)Bonuses.Of(person, StatBonus.LifeOfKill));
            CharacterSheet.Fill(person, CharacterSheet.MANA, (int)Bonuses.Of(person, StatBonus.ManaOfKill));
        });
        // A map change or a reconnect ends harmful buffs.
        OnEntered(player => World.Dispel(player.Person!, Buffs.IsHarmful), HookOrder.World);
    }

    bool Drink(Session player, byte bar, int points, int percent)
    {
        if (player.Person is not { IsDead: false } person || CharacterSheet.IsFull(person, bar)) return false;
        if (bar == CharacterSheet.LIFE) World.Heal(person, points + person.MaxLife * percent / 100);
        else CharacterSheet.Fill(person, bar, points + CharacterSheet.MaxOf(person, bar) * percent / 100);
        return true;
    }

    void ApplyDamageOverTime()
    {
        foreach (var being in Enchanted()) ApplyDamageOverTime(being);
    }

    void Recover()
    {
        // A player who has left has no Person, and one who was warped has another.
        _hasted.RemoveWhere(static person => person.Player!.Person != person);
        foreach (var person in World.Players) Recover(person);
    }

    void EndSpells()
    {
        foreach (var being in Enchanted())
            // Entries of a dictionary can be removed during its enumeration.
            foreach (var (id, spell) in being.TemporaryBuffs)
                if (spell.End <= Realm.Now) World.Dispel(being, id);
    }

    /// <summary>All beings with active spells. It is a copy, because a death can change World.Beings. The next call reuses the list.</summary>
    List<Being> Enchanted()
    {
        _enchanted.Clear();
        for (var i = 0; i < World.Beings.Count; i++)
            if (World.Beings[i].TemporaryBuffs.Count > 0) _enchanted.Add(World.Beings[i]);
        return _enchanted;
    }

    /// <summary>Applies poison and similar spells while their caster is in the world, because the damage depends on the caster's attack.</summary>
    void ApplyDamageOverTime(Being being)
    {
        foreach (var id in (ReadOnlySpan<ushort>)[Buffs.POISONED, Buffs.BLEEDING, Buffs.BURNING, Buffs.OPEN_WOUND])
        {
            if (!being.TemporaryBuffs.TryGetValue(id, out var spell)) continue;
            if (spell.By is not { } by || !World.Beings.Contains(by)) continue;
            var type = id == Buffs.POISONED ? DamageData.TYPE_POISON : DamageData.TYPE_DEBUFF;
            Realm.Get<AttackResolver>().DealDamage(by, being, Math.Max(1, CombatFormulas.Attack(by) / 4), type);
        }
    }

    /// <summary>Regenerates a person's mana, stamina, health and shield for one second.</summary>
    public void Refresh(Person person)
    {
        var manaOfGifts = (int)(CharacterSheet.MaxOf(person, CharacterSheet.MANA) * Bonuses.Of(person, StatBonus.ManaBack) / 100);
        CharacterSheet.Fill(person, CharacterSheet.MANA, 1 + CharacterSheet.Mana(person.Level) / 30 + manaOfGifts);
        CharacterSheet.Fill(person, CharacterSheet.STAMINA, 4);
        if (Realm.Get<AttackResolver>().IsOutOfCombat(person))
        {
            var lifeOfGifts = (int)(person.MaxLife * Bonuses.Of(person, StatBonus.LifeBack) / 100);
            if (person.Life < person.MaxLife) World.Heal(person, 1 + person.MaxLife / 50 + lifeOfGifts);
            CharacterSheet.Fill(person, CharacterSheet.SHIELD, 1 + person.MaxLife / 50);
        }
    }

    void Recover(Person person)
    {
        if (person.IsDead) return;
        Refresh(person);
        var hasChanged = person.HasBuff(Buffs.HASTE) ? _hasted.Add(person) : _hasted.Remove(person);
        if (hasChanged) CharacterSheet.SendAttackSpeed(person.Player!);
    }
}
