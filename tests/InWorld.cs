using Talveria.Client.World;

namespace Talveria.Tests;

/// <summary>A base for tests in which the player's character stands in cell 1, 2 of a small map and walks three cells per second.</summary>
public abstract class InWorld : IDisposable
{
    protected TestGame GameInWorld { get; } = TestGame.Online();

    protected InWorld()
    {
        Boot.Init();
        SceneLoader.SetCurrentScene(SceneID.Gameplay);
        TestMap.Load("......", "..#...", "..#...", "..#...");
        UserManager.X = 1.5f;
        UserManager.Y = 2.5f;
        UserManager.Name = "Corva";
        ViewportManager.CreateMe();
        GameInWorld.Receive(PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddUInt32(UserManager.Index).AddFloat(3));
        GameInWorld.Sent.Clear();
    }

    protected static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>The index of the player's character in hexadecimal, as in packets.</summary>
    protected static string OwnIndexHex => Convert.ToHexString(BitConverter.GetBytes(UserManager.Index));

    /// <summary>Spawns a creature in the middle of a cell. NPCs block their cell, but monsters do not.</summary>
    protected WorldCreature Creature(uint index, float x, float z, WorldObjectType type = WorldObjectType.Creature, byte hp = 100, ushort id = 1)
    {
        const float DIRECTION = 0, SPEED = 2;
        const int LEVEL = 1;
        const byte VERSION = 1;
        var flags = new ChainedFlags();
        if (type == WorldObjectType.NPC) flags.Add(MonsterViewportFlag.BLOCK_COORDINATE);
        GameInWorld.Receive(PacketCode.VIEWPORT_CREATURE, packet => flags.Write(packet
            .AddUInt32(index).AddFloat(x + 0.5f).AddFloat(z + 0.5f).AddFloat(DIRECTION)
            .AddUInt8(hp).AddInt32(LEVEL).AddUInt16(id).AddUInt8(VERSION).AddFloat(SPEED).AddUInt8((byte)type)));
        return ViewportManager.FindCreature(index)!;
    }

    public void Dispose()
    {
        GameInWorld.Dispose();
        GC.SuppressFinalize(this);
    }
}
