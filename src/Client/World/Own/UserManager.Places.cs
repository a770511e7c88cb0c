using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The server puts the own character somewhere else, or leads it there on foot.</summary>
partial class UserManager
{
    static readonly List<Spawned> s_pathMarks = [];
    static Vector2 s_automaticGoal;
    static bool s_hasArrived;

    /// <summary>The own character goes to the map of this number.</summary>
    public static Signal<ushort> OnChangeMap { get; } = new();

    public static bool IsAutomaticMove => AutomaticMoveSerial != 0;

    static void HandleRespawn(InPacket packet)
    {
        if (!SceneLoader.IsGameplay || ViewportManager.Me is not { } me) return;
        // On the same map the server says who has gone out of sight; nobody comes along to another one.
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
        // After a warp the server shows everybody anew, even on the same map.
        ViewportManager.RemoveAllUnits(me: false);
        WorldManager.StartLoading();
    }

    /// <summary>After a lost connection, or on another channel, the character comes back into the world.</summary>
    public static void Return(WorldEntry entry)
    {
        Teleport(entry);
        Enter(entry);
        WorldManager.StartLoading();
    }

    /// <summary>Moves the own character. True when the place is on another map, or on the same one in the colours of another element.</summary>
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

    // The walk on which the server leads

    static void HandleAutomaticMove(InPacket packet)
    {
        const byte LEADS = 0, LETS_GO = 1;
        switch (packet.GetUInt8())
        {
            case LEADS:
                s_automaticGoal = packet.GetVector2();
                AutomaticMoveSerial = packet.GetInt64();
                s_hasArrived = false;
                ViewportManager.Me?.FindPath(new(s_automaticGoal.X, 0, s_automaticGoal.Y), WalkSource.Server);
                break;
            case LETS_GO:
                InitAutomaticMove();
                break;
        }
    }

    /// <summary>Ends the walk on which the server leads, as when the player goes somewhere else.</summary>
    public static void InitAutomaticMove()
    {
        AutomaticMoveSerial = 0;
        s_automaticGoal = default;
        RemovePathMarks();
    }

    /// <summary>Marks the way on the ground.</summary>
    internal static void BuildAutomaticMovePath(IReadOnlyList<Vector2> path)
    {
        if (!IsAutomaticMove) return;
        RemovePathMarks();
        foreach (var point in path)
        {
            var mark = new Spawned();
            s_pathMarks.Add(mark);
            mark.Want(AssetBundleID.EFFECT, "Path", new AsyncData { Position = WorldManager.GetHeight(point.X, point.Y) });
        }
    }

    /// <summary>Tells the server once that the character has come where it was led.</summary>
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
