using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The units around the player's character, by their index from the server.</summary>
public static partial class ViewportManager
{
    const int UNIT_LAYER = 10;

    static readonly SortedList<uint, WorldUnit> s_units = [];
    static readonly Dictionary<uint, SpawnedObject> s_corpses = [];
    static Node? s_unitRoot, s_corpseRoot, s_petRoot;

    static ViewportManager()
    {
        RegisterParts();
        BindSettings();
        SceneLoader.OnLoadScene.AddPermanentListener(static scene =>
        {
            if (scene != SceneID.Gameplay) RemoveAllUnits(me: true);
        });
        NetworkManager.OnConnect.AddPermanentListener(static () => UpdateIndex(NetworkManager.UnitIndex));
        Game.OnRestart(Reset);
        Reset();
    }

    // Runs first, so that the static constructor is the first to bind OnLoadScene. Units are then removed before other classes clear their data.
    [RunAtStart(order: -1)]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_PLAYER, HandleAddPlayer);
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_CREATURE, HandleAddCreature);
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_REMOVE, HandleRemoveObject);
        PacketReceiver.RegisterHandler(PacketCode.CORPSE_VIEWPORT, HandleCorpseViewport);
        RegisterUnitPackets();
    }

    /// <summary>The player's character.</summary>
    public static WorldPlayer? Me { get => field.NullIfDestroyed(); private set; }

    /// <summary>All units in view, sorted by index.</summary>
    public static IList<WorldUnit> UnitList => s_units.Values;

    /// <summary>A unit has come into view, or the server has sent its record again.</summary>
    public static Signal<WorldUnit> OnAddUnit { get; } = new();

    /// <summary>The unit with this index was removed.</summary>
    public static Signal<uint> OnRemoveUnit { get; } = new();

    public static Signal<WorldUnit> OnUnitDeath { get; } = new();

    public static WorldUnit? FindUnit(uint index) => s_units.GetValueOrDefault(index);
    public static WorldPlayer? FindPlayer(uint index) => FindUnit(index) as WorldPlayer;
    public static WorldCreature? FindCreature(uint index) => FindUnit(index) as WorldCreature;

    public static List<WorldCreature> FindSummonedMonsters(WorldPlayer? player)
    {
        if (player is null) return [];
        return [.. s_units.Values.OfType<WorldCreature>().Where(IsSummonedByPlayer)];

        bool IsSummonedByPlayer(WorldCreature creature) =>
            creature is { IsLive: true, IsSummoned: true, Type: WorldObjectType.Creature } && creature.MasterIndex == player.ID;
    }

    /// <summary>Registers the components in the models of units and equipment.</summary>
    static void RegisterParts()
    {
        Template.Register<BoneReference>();
        Template.Register<BoneStorage>();
        Template.Register<BoneRemap>();
        Template.Register<Equipment>();
        Template.Register<EquipmentController>();
        Template.Register<GuardianItem>();
        Template.Register<Lifeless>();
        Template.Register<MountItem>();
        Template.Register<TovraItem>();
        Template.Register<DarkRaven>();
        Template.Register<SkillReaper>();
        Template.Register<BuffTemplate>();
    }

    // Adding units

    /// <summary>Adds a new unit, and removes any other with the same index.</summary>
    static T Create<T>(uint index, T unit) where T : WorldUnit
    {
        if (s_units.ContainsKey(index)) RemoveUnit(index);
        // Creating a unit is slow, so only a few are created per frame.
        NetworkManager.NoteHeavyPacket();
        unit.ID = index;
        s_units[index] = unit;
        Root(ref s_unitRoot, "Units").Add(new Node(typeof(T).Name, unit) { Layer = UNIT_LAYER });
        return unit;
    }

    /// <summary>The parent of all players' companions.</summary>
    internal static Node PetRoot => Root(ref s_petRoot, "Pets");

    /// <summary>The parent of a unit's pet. A preview figure is shown and hidden together with its pet.</summary>
    internal static Node PetRootOf(WorldUnit owner) => owner is WorldPlayer { IsPreview: true } ? owner.Node : PetRoot;

    static Node Root(ref Node? root, string name) => root.NullIfDestroyed() ?? (root = Game.Persistent.Add(new Node(name) { Layer = UNIT_LAYER }));

    static void HandleAddPlayer(InPacket packet)
    {
        var index = packet.GetUInt32();
        (FindPlayer(index) ?? Create(index, new WorldPlayer())).Load(packet);
    }

    static void HandleAddCreature(InPacket packet)
    {
        var index = packet.GetUInt32();
        // The creature would replace the player's character for good.
        if (Me?.ID == index) return;
        (FindCreature(index) ?? Create(index, new WorldCreature())).Load(packet);
    }

    /// <summary>Puts the player's character on the loaded map.</summary>
    public static void CreateMe()
    {
        var known = FindPlayer(UserManager.Index);
        var me = known ?? Create(UserManager.Index, new WorldPlayer());
        Me = me;
        me.IsLive = true;
        me.UpdatePosition(UserManager.X, UserManager.Y, UserManager.Direction, Placement.AtOnce);
        me.PlayIdle();
        if (known is null) me.LoadMe();
        // Reports the end of a warp. WorldManager.LoadWorldFinish reports the first entry.
        else OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        OnAddUnit.Invoke(me);
    }

    /// <summary>Updates the character's index on a new connection, and clears its state, which the server sends again.</summary>
    static void UpdateIndex(uint index)
    {
        if (Me is not { } me) return;
        s_units.Remove(me.ID);
        if (s_units.ContainsKey(index)) RemoveUnit(index);
        me.ID = index;
        s_units[index] = me;
        me.ForgetState();
    }

    // Removing units

    public static void RemoveUnit(uint index)
    {
        if (s_units.Remove(index, out var unit))
        {
            OnRemoveUnit.Invoke(index);
            unit.Node.Destroy();
        }
        RemoveTarget(index);
        UpdateVisibleMonsters();
        UpdateVisiblePlayers();
    }

    public static void RemoveAllUnits(bool me)
    {
        foreach (var unit in s_units.Values.ToArray())
        {
            if (!me && unit == Me) continue;
            s_units.Remove(unit.ID);
            OnRemoveUnit.Invoke(unit.ID);
            unit.Node.Destroy();
            RemoveTarget(unit.ID);
        }
        foreach (var index in s_corpses.Keys.ToArray()) RemoveCorpse(index);
        OnRemoveAllLoot.Invoke();
    }

    static void HandleRemoveObject(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var isLoot = packet.GetBool();
        var index = packet.GetUInt32();
        if (isLoot) OnRemoveLoot.Invoke(index);
        // Later warps and respawns need the player's character.
        else if (Me?.ID != index) RemoveUnit(index);
    }

    /// <summary>An item on the ground was removed.</summary>
    public static Signal<uint> OnRemoveLoot { get; } = new();
    public static Signal OnRemoveAllLoot { get; } = new();

    static void HandleCorpseViewport(InPacket packet)
    {
        var index = packet.GetUInt32();
        var isPresent = packet.GetBool();
        RemoveCorpse(index);
        if (!isPresent) return;
        var model = packet.GetUInt8();
        var x = packet.GetFloat();
        var y = packet.GetFloat();
        var corpse = s_corpses[index] = new();
        corpse.Load(AssetBundleID.EFFECT, $"Corpse_{model}",
            new AsyncData { Position = WorldManager.GetHeight(x, y), Parent = Root(ref s_corpseRoot, "Corpses") });
    }

    static void RemoveCorpse(uint index)
    {
        if (s_corpses.Remove(index, out var corpse)) corpse.Clear();
    }

    // Updates

    /// <summary>Adapts all units to a newly loaded map.</summary>
    public static void UpdateUnitOnWorldChange()
    {
        foreach (var unit in s_units.Values)
        {
            if (!unit.IsMove) unit.StandOnGround();
            unit.UpdateWeaponsOut(instant: true);
            unit.DisplayMount();
        }
    }

    /// <summary>Shows the name and emblem of a guild on its players' name plates.</summary>
    public static void SetGuildInfo(GuildInfo info)
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>())
            if (player.GuildID == info.ID) player.SetGuildInfo(info);
    }

    /// <summary>Removes a disbanded guild from its players.</summary>
    public static void ClearGuildInfo(uint guildId)
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>())
        {
            if (player.GuildID != guildId) continue;
            player.LeaveGuild();
            if (player == Me) Channels.PlayerGuildChange.Invoke();
        }
    }

    /// <summary>Updates the guild colours on name plates after the player's guild has changed.</summary>
    public static void UpdateGuildColors()
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>()) player.SetGuildInfo();
    }

    /// <summary>Shakes the camera.</summary>
    public static Signal ShakeCamera { get; } = new();

    /// <summary>Makes the camera pulse like a heartbeat, endlessly if the first value is true. If the second one is true, stops it.</summary>
    public static Signal<bool, bool> BeatCamera { get; } = new();

    /// <summary>Reports an action of the player's character, such as resting.</summary>
    public static void SendAction(ushort action, float direction, uint target)
    {
        if (!SceneLoader.IsGameplay || Me is not { } me) return;
        OutPacket.Create(PacketCode.ACTION).AddUInt32(me.ID).AddUInt16(action).AddFloat(direction).AddUInt32(target).Send();
    }

    /// <summary>Lets the player's character rest at a place that it has reached.</summary>
    public static void OnClickRest(AI_Rest rest)
    {
        if (Me is not { IsLive: true, IsStun: false } me || CharacterManager.IsTeleporting) return;
        me.SetMoving(false);
        // The resting states have the same order as RestType.
        me.SetState((byte)(PlayerState.Sit + rest.Kind));
        if (rest.Kind is RestType.SitChair or RestType.Lean) me.SetDirection(rest.Node.Yaw, smooth: false);
        me.PlayIdle();
        // Only plain poses are sent, not those with a book or an orb, which the server does not know.
        if ((CharacterAction)me.CurrentAction is >= CharacterAction.Rest01 and <= CharacterAction.Rest08)
            SendAction(me.State, me.LootAtDirection, NO_TARGET);
    }

    static void Reset()
    {
        s_units.Clear();
        s_corpses.Clear();
        Me = null;
        s_target = NO_TARGET;
        IsManualTarget = false;
        ResetSettings();
    }
}
