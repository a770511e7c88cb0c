/*
 * Ties the use of certain items to their effects: a random find from a crate, buffs, a warp to
 * town, and refilled bars. The constructor registers one handler per item id, and ItemsAnswers
 * calls it inside a transaction that has already taken one piece. A handler that returns false
 * makes that transaction fail, so each must return true only if the piece is to be used up. The
 * item rule describes the same buffs and durations that the handlers apply, from shared constants.
 */
using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Handles the use of crates, return scrolls, and drinks that do not heal.</summary>
sealed class GoodsAnswers : Answers
{
    const ushort STAMINA_POTION = 7175;

    /// <summary>The duration of a drink's buff, in seconds.</summary>
    const int ELIXIR_TIME = 600, ALE_TIME = 60;

    /// <summary>
    /// One entry is picked per crate. Both ends of a range can be drawn, so the ring's level is 0
    /// to 4. An entry without a level gives level 0.
    /// </summary>
    static readonly BoxEntry[] s_crateContents =
    [
        new(HEALING_POTION) { Count = (5, 10) },
        new(BRIGHT_PEARL) { Count = (1, 1) },
        new(IRON_BAR) { Count = (2, 6) },
        new(GALE_ELIXIR) { Count = (1, 2) },
        new(EventListing.TICKET) { Count = (1, 1) },
        new(STINGRAY_RING) { Level = (0, 4), Luck = 1, ColorId = ItemColorType.OPTION },
    ];

    public GoodsAnswers(PracticeRealm realm) : base(realm)
    {
        OnItemUsed(CRATE, (player, _) => OpenCrate(player));
        OnItemUsed(GALE_ELIXIR, (player, _) => Drink(player, person => World.Buff(person, Buffs.HASTE, ELIXIR_TIME)));
        OnItemUsed(ALE, (player, _) => Drink(player, person => World.Buff(person, Buffs.STRENGTH, ALE_TIME)));
        OnItemUsed(RETURN_SCROLL, (player, _) => Return(player));
        OnItemUsed(STAMINA_POTION, static (player, _) => FillHalf(player, CharacterSheet.STAMINA));
        OnItemUsed(SHIELD_POTION, static (player, _) => FillHalf(player, CharacterSheet.SHIELD));
    }

    /// <summary>Items for which <see cref="Thing.IsConsumable"/> is true get these flags automatically.</summary>
    [ItemRule]
    static Thing Describe(Thing thing) => thing.Id switch
    {
        CRATE => thing.WithFlags(USABLE, MULTIUSE) with { Box = s_crateContents },
        GALE_ELIXIR => thing.WithFlags(USABLE, ACTION_BAR_BIND) with { Buff = Buffs.HASTE, BuffDuration = ELIXIR_TIME },
        ALE => thing with { Buff = Buffs.STRENGTH, BuffDuration = ALE_TIME },
        SHIELD_POTION => thing.WithFlags(USABLE, MULTIUSE, ACTION_BAR_BIND),
        _ => thing,
    };

    bool OpenCrate(Session player)
    {
        // The crate has already been taken at this point, so the find is given to a bag without
        // it.
        var found = Draw(Realm.Pick(s_crateContents));
        if (!player.Bags.Give(found))
        {
            player.Tell(T("Your bag is full."));
            return false;
        }
        Realm.Get<RewardAnswers>().ShowSoon(player, found);
        return true;
    }

    bool Return(Session player)
    {
        if (!CanGo()) return false;
        if (Realm.Get<EventMaps>().IsInMatch(player))
        {
            // The client asks for confirmation first. The scroll is only used up after that.
            Realm.Get<EventMaps>().ConfirmLeaving(player, () => { if (CanGo() && player.Bags.Take(new Thing(RETURN_SCROLL))) Go(); });
            // False keeps the caller from using up this scroll as well, because the callback takes
            // one itself. The callback looks for a scroll by id, so the one clicked may have been
            // moved in the meantime.
            return false;
        }
        // The reply to the use of the scroll must be sent before the warp.
        Realm.Later(0, () => { if (CanGo()) Go(); });
        return true;

        // Asked again inside both callbacks, because the player can die or leave the world between
        // the request and the warp.
        bool CanGo() => player.Person is { IsDead: false };
        void Go() => World.Warp(player, World.TOWN);
    }

    /// <summary>
    /// A full bar returns false, so no potion is wasted. If five are requested and the bar is full
    /// after two, the third attempt fails and only two are used up.
    /// </summary>
    static bool FillHalf(Session player, byte bar)
    {
        if (player.Person is not { } drinker || CharacterSheet.IsFull(drinker, bar)) return false;
        return Drink(player, person => CharacterSheet.Fill(person, bar, CharacterSheet.MaxOf(person, bar) / 2));
    }

    /// <summary>
    /// Refuses the dead and players without a person in the world, for all drinks and bar potions.
    /// The effect itself cannot refuse, so conditions must be checked before this call.
    /// </summary>
    static bool Drink(Session player, Action<Person> effect)
    {
        if (player.Person is not { IsDead: false } person) return false;
        effect(person);
        return true;
    }

    Thing Draw(BoxEntry entry) => new(entry.Id, Between(entry.Count ?? (1, 1))) { Level = (byte)Between(entry.Level ?? (0, 0)), Luck = entry.Luck ?? 0 };

    /// <summary>
    /// Next excludes its upper bound, so one is added: (5, 10) becomes Next(5, 11), and (1, 1)
    /// always gives 1.
    /// </summary>
    int Between((int Min, int Max) range) => Realm.Random.Next(range.Min, range.Max + 1);
}
