using Talveria.Art.Figures;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public sealed class OutfitTests
{
    // The art draws each class with these arms, and fits its stance and the size of its model to them.
    [Fact]
    public void Every_class_is_given_the_arms_that_it_is_drawn_with()
    {
        for (byte id = 0; id < People.Names.Length; id++)
            for (var tier = 1; tier <= 3; tier++)
            {
                var (right, left) = Gear.ArmsOf(id, tier);
                var given = ItemList.Outfit(id, tier).Where(static piece => piece.Slot <= EquipmentType.WEAPON_02).Select(static piece => (int)piece.Item);
                Assert.Equal(left is null ? [right.Id] : [right.Id, left.Id], given);
            }
    }

    [Fact]
    public void From_tier_to_tier_there_is_ever_better_gear_for_ever_higher_levels()
    {
        for (byte classId = 0; classId < Character.CLASSES; classId++)
        {
            Thing[] swords = [.. Enumerable.Range(1, Ratings.BestQuality).Select(grade => Ratings.Refined(Weapon(tier: 2), grade)), Weapon(tier: 3)];
            foreach (var (worse, better) in swords.Zip(swords.Skip(1)))
            {
                var before = worse.Complete();
                var after = better.Complete();
                var pair = $"{before.Info.Name} {before.Quality} {after.Quality}";
                Assert.True(after.Damage!.Value.Max > before.Damage!.Value.Max, pair);
                Assert.True(after.RequiredLevel > (before.RequiredLevel ?? 0), pair);
                Assert.True(Worth.Price(better) > Worth.Price(worse), pair);
            }

            Thing Weapon(int tier) => new(ItemList.Outfit(classId, tier).Find(static piece => piece.Slot == EquipmentType.WEAPON_01).Item);
        }
    }
}
