using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>Tracks whether the siege is running, and switches the map's music and embers with it.</summary>
public sealed class CastleSiege : Singleton<CastleSiege>
{
    /// <summary>The creature ID of the crown.</summary>
    public const ushort CROWN = 216;

    /// <summary>Whether the siege is running. Raised for each state packet and when the map is unloaded.</summary>
    public static Signal<bool> OnStarted { get; } = new();

    readonly SpawnedObject _environmentEffect = new();

    public bool IsRunning { get; private set; }
    public Node? EnvironmentEffect => _environmentEffect.Node;

    static bool IsOnMap => WorldManager.World == WorldLocation.CastleSiege;

    [RunAtStart]
    static void Init()
    {
        Template.Register<CastleSiegeTower>();
        PacketReceiver.RegisterHandler(PacketCode.CASTLE_SIEGE_STATE, static packet => { if (SceneLoader.IsGameplay) Instance.SetStarted(packet.GetBool()); });
        WorldCallbacks.IsSiege = static () => IsOnMap && Instance.IsRunning;
        WorldCallbacks.IsTargetAvailable = static target => IsCrownAvailable(target as WorldCreature);
    }

    protected override void OnCreate()
    {
        Own(_environmentEffect);
        Listen(SceneLoader.OnLoadScene, _ => HandleLoadScene());
        Listen(WorldManager.OnUnloadMap, map => { if (map == WorldLocation.CastleSiege) SetStarted(false); });
    }

    /// <summary>Whether a creature can be targeted: always, except for the crown while it is shielded in a siege.</summary>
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
        // The server sends the state again after each warp, so the embers return outside.
        var isUnderRoof = WorldData.IsCastleSiegeSeal();
        if (!value || isUnderRoof) _environmentEffect.Clear();
        else if (IsOnMap) ShowEmbers();
        if (!value && IsOnMap)
        {
            // During a siege, guild names have their side's colour. This restores their own.
            foreach (var unit in ViewportManager.UnitList) unit.ToPlayer?.SetGuildInfo();
            UIUpperTimer.StopTimer();
        }
        OnStarted.Invoke(value);
    }

    void ShowEmbers() =>
        _environmentEffect.Load(AssetBundleID.EFFECT, "CastleSiege_Environment", new() { Parent = CameraManager.CameraTransform, Follow = true });

    /// <summary>Does not raise <see cref="OnStarted"/>, because the siege panel is destroyed with the scene.</summary>
    void HandleLoadScene()
    {
        IsRunning = false;
        _environmentEffect.Clear();
    }
}
