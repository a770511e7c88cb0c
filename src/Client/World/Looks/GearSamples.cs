using Talveria.Client.Ui;
using static Talveria.Client.World.EquipmentChainedFlag;

namespace Talveria.Client.World;

static class GearSamples
{
    /// <summary>Higher than the index of any unit of the realm.</summary>
    const uint FIRST_INDEX = 900_000;

    /// <summary>An armour set for the dark knight, with wings.</summary>
    static readonly (byte Slot, ushort Item)[] s_suit =
    [
        (EquipmentType.HELM, 3587), (EquipmentType.ARMOR, 4099), (EquipmentType.PANTS, 4611), (EquipmentType.GLOVES, 5123),
        (EquipmentType.BOOTS, 5635), (EquipmentType.WINGS, 6145),
    ];

    /// <summary>One armour set in five variants: plain, excellent, ancient, additive and illusion.</summary>
    [Gallery(World = true)]
    static void Gear(GameDriver driver)
    {
        driver.Warp(GameDriver.TOWN, 144, 124);
        var place = ViewportManager.Me!.Position;
        ChainedFlags[] looks = [new(), new(EXCELLENT), new(ANCIENT), new(ADDITIVE), new(ILLUSION)];
        for (var i = 0; i < looks.Length; i++)
        {
            var flags = looks[i];
            var index = FIRST_INDEX + (uint)i;
            var shift = i * 1.2f - 1.8f;
            Arrive(index, place.X + shift + 1, place.Z + shift - 1, CharacterClass.DarkKnight);
            foreach (var (slot, item) in s_suit)
                Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet => flags.Write(packet.AddUInt32(index).AddBool(false).AddUInt8(slot).AddUInt16(item)));
        }
        driver.Step(2);
    }

    /// <summary>Shows whether the widest wings fit into the character window.</summary>
    [Gallery(World = true)]
    static void Wings(GameDriver driver)
    {
        const ushort WIDEST_WINGS = 6182;

        driver.Command("hero");
        Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet =>
        {
            packet.AddUInt32(UserManager.Index).AddBool(false).AddUInt8(EquipmentType.WINGS).AddUInt16(WIDEST_WINGS);
            new ChainedFlags().Write(packet);
        });
        driver.Open(WindowId.Character);
        driver.Step(2);
    }

    [Gallery(World = true)] static void ClassesOnPaving(GameDriver driver) => LineUp(driver, GameDriver.TOWN, 129, 123);
    [Gallery(World = true)] static void ClassesOnGrass(GameDriver driver) => LineUp(driver, GameDriver.HUNTING_GROUND, 72, 129);
    [Gallery(World = true)] static void ClassesOnSnow(GameDriver driver) => LineUp(driver, GameDriver.SNOW, 128, 128);

    /// <summary>Shows all classes without equipment, in two rows around the player.</summary>
    static void LineUp(GameDriver driver, int map, int x, int z)
    {
        driver.Warp(map, x, z);
        var place = ViewportManager.Me!.Position;
        for (byte id = 0; id <= CharacterClass.IllusionKnight; id++)
        {
            var across = (id % 7 - 3) * 1.3f;
            var ahead = id < 7 ? -2.2f : 2.2f;
            Arrive(FIRST_INDEX + id, place.X + across + ahead, place.Z + across - ahead, id);
        }
        driver.Step(2);
    }

    /// <summary>Adds a player of a class. The packet ends after the class, so there is no name.</summary>
    static void Arrive(uint index, float x, float z, byte characterClass)
    {
        const float TO_CAMERA = 135;
        const byte HEALTH = 100;
        const short LEVEL = 1;
        byte[] look = [characterClass, CharacterClass.ChangeUp.NONE, 0, 1, CharacterClass.ChangeUp.COMMON];
        Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(index).AddFloat(x).AddFloat(z).AddFloat(TO_CAMERA)
            .AddUInt8(HEALTH).AddInt16(LEVEL).AddUInt8(PlayerState.Normal).AddArray(look));
    }

    static void Receive(ushort code, Action<OutPacket> body) => PacketReceiver.ReceivePacket(OutPacket.Create(code, body).AsReceived());
}
