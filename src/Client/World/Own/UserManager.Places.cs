using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Respawns, warps, and walks that the server starts for the player's character.</summary>
partial class UserManager
{
    static readonly List<SpawnedObject> s_pathMarks = [];
    static Vector2 s_automaticGoal;
    static bool s_hasArrived;

    /// <summary>Raised with the number of the character's new map.</summary>
    public static Signal<ushort> OnChangeMap { get; } = new();

    public static bool IsAutomaticMove => AutomaticMoveSerial != 0;

    static void HandleRespawn(InPacket packet)
    {
        if (!SceneLoader.IsGameplay || ViewportManager.Me is not { } me) return;
        // On the same map, the server removes the units that are out of view.
        if (Teleport(WorldEntry.Read(packet))) ViewportManager.RemoveAllUnits(me: false);
        WorldManager.StartLoading();
        me.IsLive = true;
    }

    static void HandleWarp(InPacket packet)
    {
        if (!SceneLoader.IsGameplay || ViewportManager.Me is not { } me) return;
        AutoAttackProc.EndFollowing();
        AutoAttack.StartStopAutoAttack(false);
        me.SetMoving(false);
        Teleport(WorldEntry.Read(packet));
        // After a warp, the server sends all units again, even on the same map.
        ViewportManager.RemoveAllUnits(me: false);
        WorldManager.StartLoading();
    }

    /// <summary>Brings the character back into the world after a reconnect or a change of channel.</summary>
    public static void ReturnToWorld(WorldEntry entry)
    {
        Teleport(entry);
        EnterWorld(entry);
        WorldManager.StartLoading();
    }

    /// <summary>Moves the player's character. Returns true for another map, or the same one in the colours of another element.</summary>
    static bool Teleport(WorldEntry entry)
    {
        var isNewMap = WorldData.GetRealMapID(entry.World) != (World, WorldManager.ElementalAttribute);
        if (isNewMap) OnChangeMap.Invoke(entry.World);
        OnWorldTeleportEvent.Invoke();
        InitAutomaticMove();
        NotePlace(entry);
        return isNewMap;
    }

    static void HandleFireworks(InPacket packet) =>
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.EFFECT, "Fireworks",
            new AsyncData { Position = WorldManager.GetHeight(packet.GetFloat(), packet.GetFloat()) });

    // Walks started by the server

    static void HandleAutomaticMove(InPacket packet)
    {
        const byte START = 0, CANCEL = 1;
        switch (packet.GetUInt8())
        {
            case START:
                s_automaticGoal = packet.GetVector2();
                AutomaticMoveSerial = packet.GetInt64();
                s_hasArrived = false;
                ViewportManager.Me?.FindPath(new(s_automaticGoal.X, 0, s_automaticGoal.Y), WalkSource.Server);
                break;
            case CANCEL:
                InitAutomaticMove();
                break;
        }
    }

    /// <summary>Cancels the walk that the server has started, for example when the player walks elsewhere.</summary>
    public static void InitAutomaticMove()
    {
        AutomaticMoveSerial = 0;
        s_automaticGoal = default;
        RemovePathMarks();
    }

    /// <summary>Shows markers on the ground along the path.</summary>
    internal static void BuildAutomaticMovePath(IReadOnlyList<Vector2> path)
    {
        if (!IsAutomaticMove) return;
        RemovePathMarks();
        foreach (var point in path)
        {
            var mark = new SpawnedObject();
            s_pathMarks.Add(mark);
            mark.Load(AssetBundleID.EFFECT, "Path", new AsyncData { Position = WorldManager.GetHeight(point.X, point.Y) });
        }
    }

    /// <summary>Notifies the server once when the character has reached the goal.</summary>
    internal static void VerifyAutomaticMove(WorldPlayer me)
    {
        if (!IsAutomaticMove || s_hasArrived || !me.IsSameCoordinate(new(s_automaticGoal.X, 0, s_automaticGoal.Y))) return;
        s_hasArrived = true;
        RemovePathMarks();
        OutPacket.Create(PacketCode.AUTOMATIC_MOVE).AddFloat(me.Position.X).AddFloat(me.Position.Z).Send();
    }

    static void RemovePathMarks()
    {
        foreach (var mark in s_pathMarks) mark.Clear();
        s_pathMarks.Clear();
    }
}
