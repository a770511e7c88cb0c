using Talveria.Art.Figures;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public sealed class OutfitTests
{
    // Stances and budgets of triangles are fitted to the arms of the pictures.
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
}
