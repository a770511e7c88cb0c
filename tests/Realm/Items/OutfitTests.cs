/*
 * Checks the weapons in the outfits of all classes: they must be those that Gear.WeaponsOf names
 * for the images, and must improve with each grade and tier. Both tests work on item data alone,
 * without a running game.
 */
using Talveria.Art.Figures;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public sealed class OutfitTests
{
    // The overview images of the art show each class with these weapons. Players should see the same.
    [Fact]
    public void Every_class_gets_the_weapons_that_its_images_show()
    {
        for (byte id = 0; id < Character.CLASSES; id++)
            for (var tier = 1; tier <= 3; tier++)
            {
                var (right, left) = Gear.WeaponsOf(id, tier);
                var given = ItemList.Outfit(id, tier).Where(static piece => piece.Slot <= EquipmentType.WEAPON_02).Select(static piece => (int)piece.Item);
                // The right weapon must come first, and a class without a left one must get a
                // single weapon.
                Assert.Equal(left is null ? [right.Id] : [right.Id, left.Id], given);
            }
    }

    [Fact]
    public void Each_quality_and_tier_has_better_weapons_for_a_higher_level()
    {
        for (byte classId = 0; classId < Character.CLASSES; classId++)
        {
            // Grades 1 to BestQuality of tier 2, followed by tier 3. Neighbours are compared, so
            // tier 3 must beat even the best grade below it.
            Thing[] weapons = [.. Enumerable.Range(1, Ratings.BestQuality).Select(grade => Ratings.WithQuality(Weapon(tier: 2), grade)), Weapon(tier: 3)];
            foreach (var (worse, better) in weapons.Zip(weapons.Skip(1)))
            {
                var before = worse.WithCalculatedValues();
                var after = better.WithCalculatedValues();
                var pair = $"{before.Info.Name} {before.Quality} {after.Quality}";
                Assert.True(after.Damage!.Value.Max > before.Damage!.Value.Max, pair);
                // A missing level counts as 0 for the worse weapon, but fails the test for the
                // better one.
                Assert.True(after.RequiredLevel > (before.RequiredLevel ?? 0), pair);
                Assert.True(Worth.Price(better) > Worth.Price(worse), pair);
            }

            Thing Weapon(int tier) => new(ItemList.Outfit(classId, tier).Find(static piece => piece.Slot == EquipmentType.WEAPON_01).Item);
        }
    }
}
