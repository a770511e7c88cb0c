using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>What time does to those who fight: buffs end, poison works, and powers come back. Potions bring powers back at once.</summary>
sealed class SpellAnswers : Answers
{
    /// <summary>A potion gives points, and a share of the whole bar so that it stays of use.</summary>
    static readonly (ushort Item, byte Bar, int Points, int Percent)[] s_potions =
    [
        (ItemId.APPLE, Sheet.LIFE, 10, 10), (ItemId.SMALL_HEALING_POTION, Sheet.LIFE, 30, 20),
        (ItemId.HEALING_POTION, Sheet.LIFE, 60, 30), (ItemId.LARGE_HEALING_POTION, Sheet.LIFE, 100, 45),
        (ItemId.SMALL_MANA_POTION, Sheet.MANA, 20, 20), (ItemId.MANA_POTION, Sheet.MANA, 40, 30), (ItemId.LARGE_MANA_POTION, Sheet.MANA, 70, 45),
    ];

    readonly List<Being> _enchanted = [];

    /// <summary>The players' people under the buff of haste, whose games have been told how fast they strike with it.</summary>
    readonly HashSet<Person> _hasted = [];

    public SpellAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, Gnaw);
        Every(1, Recover);
        EachStep(EndSpells);
        foreach (var (item, bar, points, percent) in s_potions) Used(item, (player, _) => Drink(player, bar, points, percent));
        Used(ItemId.ANTIDOTE, (player, _) =>
        {
            if (player.Person is not { IsDead: false } person || !person.Spells.Keys.Any(Buffs.IsHarm)) return false;
            World.Dispel(person, Buffs.IsHarm);
            return true;
        });
        // What a player has drunk or was blessed with outlasts a death.
        Died((victim, _) => World.Dispel(victim, id => victim is not Person { Player: not null } || Buffs.IsHarm(id)));
        Killed((player, _) =>
        {
            if (player.Person is not { IsDead: false } person) return;
            World.Heal(person, (int)Growth.Of(person, Gift.LifeOfKill));
            Sheet.Fill(person, Sheet.MANA, (int)Growth.Of(person, Gift.ManaOfKill));
        });
        Entered(player => World.Dispel(player.Person!, Buffs.IsHarm), Turn.World);
    }

    bool Drink(Session player, byte bar, int points, int percent)
    {
        if (player.Person is not { IsDead: false } person || Sheet.IsFull(person, bar)) return false;
        if (bar == Sheet.LIFE) World.Heal(person, points + person.MaxLife * percent / 100);
        else Sheet.Fill(person, bar, points + Sheet.Most(person, bar) * percent / 100);
        return true;
    }

    void Gnaw()
    {
        foreach (var being in Enchanted()) Gnaw(being);
    }

    void Recover()
    {
        // A player who has left has no person in the world, and one who was warped has another.
        _hasted.RemoveWhere(static person => person.Player!.Person != person);
        foreach (var person in World.Players) Recover(person);
    }

    void EndSpells()
    {
        foreach (var being in Enchanted())
            // A dictionary bears that entries are removed while a loop goes through it.
            foreach (var (id, spell) in being.Spells)
                if (spell.End <= Realm.Now) World.Dispel(being, id);
    }

    /// <summary>
    /// All beings with spells on them. The list is a copy, because a death may change who is in the world. The same list serves each time.
    /// </summary>
    List<Being> Enchanted()
    {
        _enchanted.Clear();
        for (var i = 0; i < World.Beings.Count; i++)
            if (World.Beings[i].Spells.Count > 0) _enchanted.Add(World.Beings[i]);
        return _enchanted;
    }

    /// <summary>
    /// Lets poison and the like take life. A spell is as strong as whoever cast it, so it works only while that one is in the world.
    /// </summary>
    void Gnaw(Being being)
    {
        foreach (var id in (ReadOnlySpan<ushort>)[Buffs.POISONED, Buffs.BLEEDING, Buffs.BURNING, Buffs.OPEN_WOUND])
        {
            if (!being.Spells.TryGetValue(id, out var spell)) continue;
            if (spell.By is not { } by || !World.Beings.Contains(by)) continue;
            var type = id == Buffs.POISONED ? DamageData.TYPE_POISON : DamageData.TYPE_DEBUFF;
            Realm.Get<Blows>().Wound(by, being, Math.Max(1, Might.Attack(by) / 4), type);
        }
    }

    /// <summary>Gives a person the powers that come back in a second.</summary>
    public void Refresh(Person person)
    {
        var manaOfGifts = (int)(Sheet.Most(person, Sheet.MANA) * Growth.Of(person, Gift.ManaBack) / 100);
        Sheet.Fill(person, Sheet.MANA, 1 + Sheet.Mana(person.Level) / 30 + manaOfGifts);
        Sheet.Fill(person, Sheet.STAMINA, 4);
        if (Realm.Get<Blows>().IsResting(person))
        {
            var lifeOfGifts = (int)(person.MaxLife * Growth.Of(person, Gift.LifeBack) / 100);
            if (person.Life < person.MaxLife) World.Heal(person, 1 + person.MaxLife / 50 + lifeOfGifts);
            Sheet.Fill(person, Sheet.SHIELD, 1 + person.MaxLife / 50);
        }
    }

    void Recover(Person person)
    {
        if (person.IsDead) return;
        Refresh(person);
        var hasChanged = person.HasBuff(Buffs.HASTE) ? _hasted.Add(person) : _hasted.Remove(person);
        if (hasChanged) Sheet.SendAttackSpeed(person.Player!);
    }
}
