/*
 * Equips a dark knight in a running game and compares the values that the realm calculates for
 * fights, such as attack power, speed and single bonuses. Bags.Replace puts an item into a worn
 * slot, then CombatFormulas and GearBonuses read the result from the player's Person. Equipment
 * stays on between the measurements of a test, so each one depends on what was equipped before.
 * Other tests calculate the values of items directly or compare data tables, and two also check
 * that the client arrives at the realm's numbers.
 */
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>The effects of equipment and stats in a fight.</summary>
public sealed class GearBonusTests : IDisposable
{
    const ushort SWORD = 2, PICKAXE = 41, RED_GEM = 6160, WINGS = 6144, GREATSWORD = 5, SCEPTRE = 1027, SHIELD = 3072;
    const ushort STRIDER = 6658, LEFT_EARRING = 6716, RIGHT_EARRING = 6717;

    /// <summary>
    /// Shared by the tests as a template. The variants are copies made with a with expression, so
    /// its level stays 9.
    /// </summary>
    static readonly Thing s_sword = new(SWORD) { Level = 9 };

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    Person Me => _game.Player.Person!;

    /// <summary>Equips a weapon, and returns the attack power with it.</summary>
    int AttackWith(Thing weapon)
    {
        // A refused replacement would leave the former weapon equipped and return its attack
        // power, hence the check.
        Assert.True(_game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), weapon));
        return CombatFormulas.Attack(Me);
    }

    [Fact]
    public void Better_weapons_and_all_upgrades_raise_the_attack_power()
    {
        _game.Command("hero").Step();
        // All limits below are relative to this value. For a plain attack of 1000, each upgrade
        // must give more than 1010, and the pickaxe and the broken sword less than about 714.
        var plain = AttackWith(s_sword);
        Assert.True(plain > 1.4 * AttackWith(new(PICKAXE)), $"{plain}");
        Thing[] better =
        [
            s_sword with { Level = 10 }, s_sword with { Option = 4 }, s_sword with { Excellent = 0b11000 }, s_sword with { Sockets = [new(0, 4)] },
            s_sword with { GemSockets = [new(0, Gems.Complete(new(RED_GEM)))] }, s_sword with { Harmony = (5, 5) }, s_sword with { MasteryBonus = 1 },
        ];
        Assert.All(better, weapon => Assert.True(AttackWith(weapon) > 1.01 * plain));
        Assert.True(AttackWith(s_sword with { Durability = (0, 100) }) < plain / 1.4);
        // The first wings add 10% to all damage.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WINGS), new(WINGS));
        // The plain value was measured without wings, so they must not be equipped any earlier.
        // The margin of one percentage point on each side allows for rounding to whole numbers.
        Assert.InRange(AttackWith(s_sword), 1.09 * plain, 1.11 * plain);
    }

    [Fact]
    public void Two_weapons_give_the_same_attack_in_either_hand()
    {
        _game.Command("hero").Step();
        var weak = s_sword with { Level = 0 };
        Assert.Equal(Armed(s_sword, weak), Armed(weak, s_sword));
        // Even the weaker second weapon must add to the attack, so it may not simply be ignored.
        Assert.True(Armed(s_sword, weak).Force > Armed(s_sword, null).Force);
        Assert.Equal(Armed(s_sword, null), Armed(null, s_sword));

        (int Force, int Speed) Armed(Thing? right, Thing? left)
        {
            // Null empties a hand. As each call sets both, the result does not depend on the calls
            // before it.
            _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), left);
            _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), right);
            return (CombatFormulas.Attack(Me), CombatFormulas.AttackSpeed(Me));
        }
    }

    [Fact]
    public void A_higher_level_raises_the_durability_of_a_weapon()
    {
        // The maximum at level 9 is put into an item of level 10, as if the item had just been
        // upgraded. WithCalculatedValues must then add the gain to both numbers: with a maximum of
        // 50, 40 of 50 would become 42 of 52. At 0 only the maximum grows, to 0 of 52.
        var durability = s_sword.WithCalculatedValues().Durability!.Value.Max;
        // A level adds two points, but not to a broken weapon.
        foreach (var (before, after) in ((int, int)[])[(durability, durability + 2), (durability - 10, durability - 8), (0, 0)])
        {
            var better = s_sword with { Level = 10, Durability = ((ushort)before, durability) };
            Assert.Equal(((ushort)after, (ushort)(durability + 2)), better.WithCalculatedValues().Durability);
        }
    }

    [Fact]
    public void Every_weapon_has_more_damage_than_a_pickaxe_and_gains_some_with_each_level()
    {
        var pickaxe = Force(PICKAXE);
        Assert.All(ItemList.All.Where(static item => item.Slot == EquipmentType.WEAPON_01 && item.Id != PICKAXE), item =>
        {
            Assert.True(Force(item.Id) > pickaxe, item.Name);
            // Fifteen steps, from level 0 to 1 up to 14 to 15; one step without a gain fails the
            // test.
            Assert.All(Enumerable.Range(0, 15), level => Assert.True(Force(item.Id, level + 1) > Force(item.Id, level), $"{item.Name} +{level}"));
        });

        // Minimum and maximum are added, so a gain in one of them is enough. An item without
        // Damage gives 0 and thus cannot pass as better than the pickaxe.
        static int Force(ushort id, int level = 0) => new Thing(id) { Level = (byte)level }.WithCalculatedValues().Damage is var (least, most) ? least + most : 0;
    }

    [Fact]
    public void Worn_items_give_the_bonuses_in_their_tooltips()
    {
        _game.Command("hero").Step();
        // Starts from empty slots, because the equipment from the hero command could add bonuses
        // of its own. The limit is inclusive, so EARRING_L is emptied too.
        for (byte slot = 0; slot <= EquipmentType.EARRING_L; slot++) _game.Player.Bags.Replace(Spot.Worn(slot), null);
        var helm = new Thing(ItemList.Outfit(CharacterClass.DarkKnight, tier: 2).First(static piece => piece.Slot == EquipmentType.HELM).Item);
        var strongHelm = helm with { Attributes = [new(Id: 13, IsActive: true, ColorId: 0, [new(Id: 1, Value: 7, Type: 0)])] };
        (Thing Thing, StatBonus Gift, int Points)[] bonuses =
        [
            (new(ItemId.RIME_RING), StatBonus.Life, 20), (new(ItemId.RIME_RING), StatBonus.ResistIce, 10), (new(ItemId.STORM_PENDANT), StatBonus.Damage, 3),
            (new(LEFT_EARRING) { Level = 3 }, StatBonus.Damage, 11), (new(RIGHT_EARRING) { Level = 2 }, StatBonus.Life, 120),
            (new(STRIDER) { Level = 1, GuardianOptions = [1] }, StatBonus.Damage, 12),
            (strongHelm, StatBonus.Strength, 7),
            (new(SHIELD), StatBonus.Block, 4), (new(SCEPTRE), StatBonus.RavenShare, 20),
            (new(GREATSWORD) { OptionPvP = 1 }, StatBonus.PlayerHit, 10), (new(GREATSWORD) { OptionPvP = 1 }, StatBonus.PlayerDamage, 60),
            (helm with { Ancient = new(2, CharacterStats.Agility, 5) }, StatBonus.Agility, 5),
        ];
        Assert.All(bonuses, bonus =>
        {
            // The slot comes from the item's own data, so a new row needs only the item, the bonus
            // and its points.
            var spot = Spot.Worn((byte)bonus.Thing.Info.Slot);
            Assert.True(_game.Player.Bags.Replace(spot, bonus.Thing));
            Assert.Equal(bonus.Points, GearBonuses.Of(Me, bonus.Gift));
            // Empties the slot for the next row. If the ring stayed on, its 20 life could turn the
            // 120 of the right earring into 140.
            _game.Player.Bags.Replace(spot, null);
        });
        // The loop has removed the helm. It is equipped again, and after a step the client must
        // also count its 7 points of strength.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.HELM), strongHelm);
        _game.Step();
        Assert.Equal(7, CharacterManager.GetAddStat(CharacterStats.Strength));
    }

    sealed record Option(int Text);
    sealed record BonusOfOption(string Kind, int Text);

    /// <summary>
    /// Each row pairs a table of options with the Kind that marks their effects in GearBonuses. The
    /// names do not always correspond: ItemWingsGradedOption goes with WingsGraded.
    /// </summary>
    [Theory]
    [InlineData("ItemExcellent", "Excellent")]
    [InlineData("ItemHarmonyEnhanced", "HarmonyEnhanced")]
    [InlineData("ItemSocket", "Socket")]
    [InlineData("ItemMasteryBonus", "MasteryBonus")]
    [InlineData("ItemWingsGradedOption", "WingsGraded")]
    [InlineData("ItemWingsElementalOptions", "WingsElemental")]
    [InlineData("ItemErrtel", "Errtel")]
    [InlineData("ItemPentagramOption", "Pentagram")]
    public void Every_option_that_an_item_can_get_has_an_effect(string table, string kind)
    {
        // Kind must match exactly, so an effect listed for another kind does not count. What
        // remains after Except are the options without an effect, and one of them is enough to
        // fail.
        var effective = Catalogue.Read<BonusOfOption>("GearBonuses").Where(row => row.Kind == kind).Select(static row => row.Text);
        Assert.Empty(Catalogue.Read<Option>(table).Select(static option => option.Text).Except(effective));
    }

    [Fact]
    public void Vitality_raises_the_maximum_life_in_realm_and_client()
    {
        _game.Command("level 10").Step();
        // Taken after the level command, which could change the life too, so that only the added
        // points are measured.
        var life = Me.MaxLife;
        // Ten points for vitality, the third stat. Each adds four points of life.
        OutPacket.Create(PacketCode.ADD_POINTS).AddInt32(0).AddInt32(0).AddInt32(10).AddInt32(0).AddInt32(0).Send();
        _game.Step(0.2);
        Assert.Equal((life + 40, life + 40), (Me.MaxLife, UserManager.GetPowerMax(UnitPower.Life)));
    }
}
