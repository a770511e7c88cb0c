/*
 * Holds the state of the current map in static members, so it outlives any single scene and has to
 * be reset explicitly. The static constructor hooks scene loading and the restart reset, while
 * Init connects two game server packets to their handlers and registers the component types.
 * Setting World also refreshes the display world that AssetBundleID holds.
 */
using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>The map of the player's character.</summary>
public static partial class WorldManager
{
    /// <summary>
    /// Equals 65535, the top of the ushort range, so no real map may use that number.
    /// </summary>
    public const ushort NONE = ushort.MaxValue;

    /// <summary>
    /// Runs once, before the first use of any static member, so the hooks are never added twice.
    /// </summary>
    static WorldManager()
    {
        SceneLoader.OnLoadScene.AddListener(HandleLoadScene);
        Game.OnRestart(() =>
        {
            // Goes through the setter, so AssetBundleID.DisplayWorld is recomputed here too. New
            // static state of a map belongs in this callback, or it would carry over into the
            // restarted game.
            World = NONE;
            ElementalAttribute = 0;
            IsLoading = false;
            IsSafe = false;
            s_mapScene = null;
        });
    }

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.ZONE_ATTRIBUTE, HandleZoneAttribute);
        PacketReceiver.RegisterHandler(PacketCode.MAP_NAME, HandleMapName);
        RegisterParts();
    }

    /// <summary>Registers common components of maps and effects. Events register their own.</summary>
    static void RegisterParts()
    {
        Template.Register<MapEditor>();
        Template.Register<Floor>();
        Template.Register<GateObject>();
        Template.Register<AI_SimpleDoor>();
        Template.Register<AI_GateDoor>();
        Template.Register<AI_AnimatedGate>();
        Template.Register<AI_Roof>();
        Template.Register<MapRoofManager>();
        Template.Register<MapSoundManager>();
        Template.Register<MapEnvironmentManager>();
        Template.Register<EnvironmentSound>();
        Template.Register<SoundRepeat>();
        Template.Register<DecalController>();
        Template.Register<ParticleCallbackManager>();
        Template.Register<ParticleCallback>();
        Template.Register<ParticleHoming>();
        Template.Register<ParticleScaler>();
        Template.Register<ParticleScalerV2>();
        Template.Register<ParticleCollision>();
        Template.Register<ParticleDestroy>();
        Template.Register<WorldParticle>();
        Template.Register<ElementalParticle>();
        Template.Register<ElementalMaterial>();
        Template.Register<SimpleDecal>();
        Template.Register<Electric>();
        Template.Register<LighteningScript>();
        Template.Register<AnimatorCallback>();
        Template.Register<AnimatorSpeed>();
        Template.Register<Follow>();
        Template.Register<LookAtCamera>();
        Template.Register<KeepAboveTerrain>();
        Template.Register<ShakeIt>();
        Template.Register<BeatIt>();
        Template.Register<PingPong1DEffect>();
        Template.Register<SinNoise1DEffect>();
        Template.Register<Fade>();
        Template.Register<AI_Rest>();
        Template.Register<NpcIdle>();
        Template.Register<ObjectDestroy>();
        Template.Register<ObjectInteractable>();
        Template.Register<OnObjectDestroy>();
    }

    /// <summary>The number of the loaded map.</summary>
    public static ushort World
    {
        get;
        // The initial NONE is written straight to the backing field and skips this setter, so
        // DisplayWorld is first pushed on the first assignment.
        internal set
        {
            // Stored before GetDisplayWorld runs, so code that reads World during that call gets
            // the new map and not the previous one.
            field = value;
            AssetBundleID.DisplayWorld = GetDisplayWorld();
        }
    } = NONE;

    /// <summary>Whether another map is being loaded.</summary>
    public static bool IsLoading { get; internal set; }
}
