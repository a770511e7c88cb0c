using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>A knight in town, a long way from the server, whose player does not wait for answers.</summary>
public sealed class SlowLineTests : IDisposable
{
    const double ROUND_TRIP = 0.4;
    const ushort RING = 6664, OTHER_RING = 6665;

    readonly TestGame _game = new(ArtFolder.Path);
    readonly SlowNetwork _network;

    public SlowLineTests()
    {
        _network = new(_game.Realm);
        _game.EnterTown(CharacterClass.DarkKnight);
    }

    public void Dispose() => _game.Dispose();

    static List<int> Places(StorageType storage) => [.. StorageManager.HeldIn(storage).Select(static one => one.SlotId)];

    void RightClickAll(StorageType storage, IEnumerable<int> places)
    {
        foreach (var place in places.ToList()) _game.RightClick(_game.Slot(storage, place));
        _game.Step(2 * ROUND_TRIP);
    }

    [Fact]
    public void Each_thing_that_is_quickly_taken_off_or_put_on_gets_a_place_of_its_own()
    {
        _game.Command($"item {RING}").Command($"item {OTHER_RING}").Open(WindowId.Character);
        _network.Delay = ROUND_TRIP / 2;
        var (worn, carried) = (Places(StorageType.Wardrobe), Places(StorageType.Inventory));

        RightClickAll(StorageType.Wardrobe, worn);
        Assert.Empty(Places(StorageType.Wardrobe));
        var takenOff = Places(StorageType.Inventory).Except(carried);
        Assert.Equal(worn.Count, takenOff.Count());

        var rings = StorageManager.HeldIn(StorageType.Inventory).Where(static one => one.Item!.Id is RING or OTHER_RING).Select(static one => one.SlotId);
        RightClickAll(StorageType.Inventory, takenOff.Concat(rings));
        Assert.Equal([.. worn, EquipmentType.RING_01, EquipmentType.RING_02], Places(StorageType.Wardrobe));
    }
}
