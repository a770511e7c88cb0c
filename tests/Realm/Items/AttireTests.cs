/*
 * Puts gear on a dark knight in a running game and checks how weapons, other worn things and stats
 * change the numbers of a fight. Things are put on with Bags.Change, then Might and Attire give
 * the realm's numbers, and the client's managers those on the screen. What has been put on stays
 * on until its slot is changed again, so the order of the measurements within a test matters. Some
 * tests need no worn gear and look only at completed things or at the tables of options.
 */
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>What somebody wears and is must be felt in a fight.</summary>
public sealed class AttireTests : IDisposable
{
    const ushort SWORD = 2, PICKAXE = 41, RED_GEM = 6160, WINGS = 6144, GREATSWORD = 5, SCEPTRE = 1027, SHIELD = 3072;
    const ushort STRIDER = 6658, LEFT_EARRING = 6716, RIGHT_EARRING = 6717;

    /// <summary>
    /// The base of many variants. A with expression makes a changed copy, so this one stays at
    /// level 9.
    /// </summary>
    static readonly Thing s_sword = new(SWORD) { Level = 9 };

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    Person Hero => _game.Player.Person!;

    /// <summary>How hard the hero strikes with a weapon, which stays in the hand.</summary>
    int BlowWith(Thing weapon)
    {
        // If the change were refused, the blow of the previous weapon would be measured, so its
        // success is checked first.
        Assert.True(_game.Player.Bags.Change(Spot.Worn(EquipmentType.WEAPON_01), weapon));
        return Might.Attack(Hero);
    }

    [Fact]
    public void A_better_weapon_and_all_that_is_done_to_it_strike_harder()
    {
        _game.Command("hero").Step();
        // The measure for all that follows. If it were 1000, the pickaxe and the worn-out sword
        // would have to stay below about 714, and every better sword would have to exceed 1010.
        var plain = BlowWith(s_sword);
        Assert.True(plain > 1.4 * BlowWith(new(PICKAXE)), $"{plain}");
        Thing[] better =
        [
            s_sword with { Level = 10 }, s_sword with { Option = 4 }, s_sword with { Excellent = 0b11000 }, s_sword with { Sockets = [new(0, 4)] },
            s_sword with { GemSockets = [new(0, Gems.Complete(new(RED_GEM)))] }, s_sword with { Harmony = (5, 5) }, s_sword with { MasteryBonus = 1 },
        ];
        Assert.All(better, weapon => Assert.True(BlowWith(weapon) > 1.01 * plain));
        Assert.True(BlowWith(s_sword with { Durability = (0, 100) }) < plain / 1.4);
        // The first wings add a tenth to all damage.
        _game.Player.Bags.Change(Spot.Worn(EquipmentType.WINGS), new(WINGS));
        // The wings come last because they would also raise the other blows. The blow is a whole
        // number, so the tenth is checked with some margin.
        Assert.InRange(BlowWith(s_sword), 1.09 * plain, 1.11 * plain);
    }

    [Fact]
    public void Two_weapons_strike_alike_in_either_hand()
    {
        _game.Command("hero").Step();
        var weak = s_sword with { Level = 0 };
        // The tuples are compared as a whole, so both force and speed must be independent of the
        // hand.
        Assert.Equal(Armed(s_sword, weak), Armed(weak, s_sword));
        Assert.True(Armed(s_sword, weak).Force > Armed(s_sword, null).Force);
        Assert.Equal(Armed(s_sword, null), Armed(null, s_sword));

        (int Force, int Speed) Armed(Thing? right, Thing? left)
        {
            // Both hands are set in every call, and null empties one, so no weapon is left over
            // from the call before.
            _game.Player.Bags.Change(Spot.Worn(EquipmentType.WEAPON_02), left);
            _game.Player.Bags.Change(Spot.Worn(EquipmentType.WEAPON_01), right);
            return (Might.Attack(Hero), Might.AttackSpeed(Hero));
        }
    }

    [Fact]
    public void A_level_raises_what_a_mended_weapon_can_bear()
    {
        // This is the maximum at level 9. The loop stores it in a sword of level 10, and Complete
        // must raise it. If it were 40, then 30 of 40 would become 32 of 42, but 0 of 40 would
        // become 0 of 42.
        var durability = s_sword.Complete().Durability!.Value.Max;
        // A level brings two points, but not to what is worn out.
        foreach (var (before, after) in ((int, int)[])[(durability, durability + 2), (durability - 10, durability - 8), (0, 0)])
        {
            var better = s_sword with { Level = 10, Durability = ((ushort)before, durability) };
            Assert.Equal(((ushort)after, (ushort)(durability + 2)), better.Complete().Durability);
        }
    }

    [Fact]
    public void Every_weapon_strikes_harder_than_a_pickaxe_and_with_each_level()
    {
        var pickaxe = Force(PICKAXE);
        Assert.All(ItemList.All.Where(static item => item.Slot == EquipmentType.WEAPON_01 && item.Id != PICKAXE), item =>
        {
            Assert.True(Force(item.Id) > pickaxe, item.Name);
            // Levels 0 to 14 are compared with the next one, so the last comparison is between 14
            // and 15.
            Assert.All(Enumerable.Range(0, 15), level => Assert.True(Force(item.Id, level + 1) > Force(item.Id, level), $"{item.Name} +{level}"));
        });

        // The sum rises if either end of the range does. Without any Damage the pattern does not
        // match, and the force is 0.
        static int Force(ushort id, int level = 0) => new Thing(id) { Level = (byte)level }.Complete().Damage is var (least, most) ? least + most : 0;
    }

    /// <summary>What the cards of jewels, mounts, sets and folded gear promise.</summary>
    [Fact]
    public void Whatever_is_worn_gives_what_its_card_says()
    {
        _game.Command("hero").Step();
        // The hero command leaves gear on the player, whose gifts would mix with those to be
        // checked. Each slot up to and including EARRING_L is emptied.
        for (byte slot = 0; slot <= EquipmentType.EARRING_L; slot++) _game.Player.Bags.Change(Spot.Worn(slot), null);
        var helm = new Thing(ItemList.Outfit(CharacterClass.DarkKnight, tier: 2).First(static piece => piece.Slot == EquipmentType.HELM).Item);
        var strongHelm = helm with { Attributes = [new(Id: 13, IsActive: true, ColorId: 0, [new(Id: 1, Value: 7, Type: 0)])] };
        (Thing Thing, Gift Gift, int Points)[] promises =
        [
            (new(ItemId.RIME_RING), Gift.Life, 20), (new(ItemId.RIME_RING), Gift.ResistIce, 10), (new(ItemId.STORM_PENDANT), Gift.Damage, 3),
            (new(LEFT_EARRING) { Level = 3 }, Gift.Damage, 11), (new(RIGHT_EARRING) { Level = 2 }, Gift.Life, 120),
            (new(STRIDER) { Level = 1, GuardianOptions = [1] }, Gift.Damage, 12),
            (strongHelm, Gift.Strength, 7),
            (new(SHIELD), Gift.Block, 4), (new(SCEPTRE), Gift.RavenShare, 20),
            (new(GREATSWORD) { OptionPvP = 1 }, Gift.PlayerHit, 10), (new(GREATSWORD) { OptionPvP = 1 }, Gift.PlayerDamage, 60),
            (helm with { Ancient = new(2, CharacterStats.Agility, 5) }, Gift.Agility, 5),
        ];
        Assert.All(promises, promise =>
        {
            var spot = Spot.Worn((byte)promise.Thing.Info.Slot);
            Assert.True(_game.Player.Bags.Change(spot, promise.Thing));
            Assert.Equal(promise.Points, Attire.Of(Hero, promise.Gift));
            // Each thing is taken off before the next one is tried. Otherwise the 20 life of the
            // ring could still count with the earring and make 140 of its 120.
            _game.Player.Bags.Change(spot, null);
        });
        // Worn once more for the client, which needs a step to learn of it and must then show the
        // same 7 points.
        _game.Player.Bags.Change(Spot.Worn(EquipmentType.HELM), strongHelm);
        _game.Step();
        Assert.Equal(7, CharacterManager.GetAddStat(CharacterStats.Strength));
    }

    sealed record Option(int Text);
    sealed record GiftOfOption(string Table, int Text);

    [Theory]
    [InlineData("Excellent"), InlineData("HarmonyEnhanced"), InlineData("Socket"), InlineData("MasteryBonus"), InlineData("WingsGradedOption")]
    [InlineData("WingsElementalOptions"), InlineData("Errtel"), InlineData("PentagramOption")]
    public void Each_option_that_a_bench_can_give_counts_in_a_fight(string table)
    {
        // A gift counts for a table whose name begins with its Table, so a row with "Wings" would
        // serve both tables of wings. Except then leaves the options without a gift, and there
        // must be none.
        var gifts = Catalogue.Read<GiftOfOption>("GearGifts")
            .Where(row => table.StartsWith(row.Table, StringComparison.Ordinal)).Select(static row => row.Text);
        Assert.Empty(Catalogue.Read<Option>($"Item{table}").Select(static option => option.Text).Except(gifts));
    }

    [Fact]
    public void Vitality_gives_life_also_on_the_screen()
    {
        _game.Command("level 10").Step();
        // Read after the change of level, so that the difference comes from vitality alone.
        var life = Hero.MaxLife;
        // Ten points for vitality, the third stat, of which each brings four points of life.
        OutPacket.Create(PacketCode.ADD_POINTS).AddInt32(0).AddInt32(0).AddInt32(10).AddInt32(0).AddInt32(0).Send();
        _game.Step(0.2);
        Assert.Equal((life + 40, life + 40), (Hero.MaxLife, UserManager.GetPowerMax(UnitPower.Life)));
    }
}
