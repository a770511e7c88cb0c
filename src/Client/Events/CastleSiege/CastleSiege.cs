using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>Whether the castle is under siege, and what that does to its map: music, embers, and a crown behind a shield.</summary>
public sealed class CastleSiege : Singleton<CastleSiege>
{
    /// <summary>The creature that is the crown.</summary>
    public const ushort CROWN = 216;

    /// <summary>Whether the siege is on, told whenever the server says so and when the map is left.</summary>
    public static Signal<bool> OnStarted { get; } = new();

    readonly Spawned _environmentEffect = new();

    public bool IsRunning { get; private set; }
    public Node? EnvironmentEffect => _environmentEffect.Node;

    static bool IsOnMap => WorldManager.World == WorldLocation.CastleSiege;

    [Wakes]
    static void Init()
    {
        Template.Register<CastleSiegeTower>();
        PacketReceiver.Claim(PacketCode.CASTLE_SIEGE_STATE, static packet => { if (SceneLoader.IsGameplay) Instance.SetStarted(packet.GetBool()); });
        WorldQuestions.IsSiege = static () => IsOnMap && Instance.IsRunning;
        WorldQuestions.IsTargetAvailable = static target => IsCrownAvailable(target as WorldCreature);
    }

    protected override void OnCreate()
    {
        Own(_environmentEffect);
        Listen(SceneLoader.OnLoadScene, _ => HandleLoadScene());
        Listen(WorldManager.OnUnloadMap, map => { if (map == WorldLocation.CastleSiege) SetStarted(false); });
    }

    /// <summary>Whether a creature can be a target. Only the crown cannot, while it is shielded in a siege.</summary>
    public static bool IsCrownAvailable(WorldCreature? creature)
    {
        if (creature?.CreatureId != CROWN) return true;
        var isShielded = IsOnMap && Instance.IsRunning && AI_CastleSiegeManager.IsCrownShield;
        return !isShielded;
    }

    public void SetStarted(bool value)
    {
        IsRunning = value;
        if (IsOnMap) WorldManager.PlayBackground(value ? EventTrack.PLAYING : EventTrack.USUAL, loop: true);
        // After each warp the server tells the state again, which brings the embers back outside.
        var isUnderRoof = WorldData.IsCastleSiegeSeal();
        if (!value || isUnderRoof) _environmentEffect.Clear();
        else if (IsOnMap) ShowEmbers();
        if (!value && IsOnMap)
        {
            // During a siege the names of guilds have the colours of the two sides. They go back to their own.
            foreach (var unit in ViewportManager.UnitList) unit.ToPlayer?.SetGuildInfo();
            UIUpperTimer.StopTimer();
        }
        OnStarted.Invoke(value);
    }

    void ShowEmbers() =>
        _environmentEffect.Want(AssetBundleID.EFFECT, "CastleSiege_Environment", new() { Parent = CameraManager.CameraTransform, Follow = true });

    /// <summary>Does not raise <see cref="OnStarted"/>, for the siege's panel goes with its scene.</summary>
    void HandleLoadScene()
    {
        IsRunning = false;
        _environmentEffect.Clear();
    }
}
