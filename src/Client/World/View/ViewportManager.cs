using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The units around the own character, by the numbers that the server gives them.</summary>
public static partial class ViewportManager
{
    const int UNIT_LAYER = 10;

    static readonly SortedList<uint, WorldUnit> s_units = [];
    static readonly Dictionary<uint, Spawned> s_corpses = [];
    static Node? s_unitRoot, s_corpseRoot, s_petRoot;

    static ViewportManager()
    {
        RegisterParts();
        BindSettings();
        SceneLoader.OnLoadScene.Bind(static scene =>
        {
            if (scene != SceneID.Gameplay) RemoveAllUnits(me: true);
        });
        NetworkManager.OnConnect.Bind(static () => UpdateIndex(NetworkManager.UnitIndex));
        Game.OnRestart(Reset);
        Reset();
    }

    // This wakes first, and with it the static constructor. So at a change of scene the units leave while all others still know them.
    [Wakes(order: -1)]
    static void Init()
    {
        PacketReceiver.Claim(PacketCode.VIEWPORT_PLAYER, HandleAddPlayer);
        PacketReceiver.Claim(PacketCode.VIEWPORT_CREATURE, HandleAddCreature);
        PacketReceiver.Claim(PacketCode.VIEWPORT_REMOVE, HandleRemoveObject);
        PacketReceiver.Claim(PacketCode.CORPSE_VIEWPORT, HandleCorpseViewport);
        ClaimUnitPackets();
    }

    /// <summary>The own character.</summary>
    public static WorldPlayer? Me { get => field.Live(); private set; }

    /// <summary>All units in view, in the order of their numbers.</summary>
    public static IList<WorldUnit> UnitList => s_units.Values;

    /// <summary>A unit has come into view, or the server has told it anew.</summary>
    public static Signal<WorldUnit> OnAddUnit { get; } = new();

    /// <summary>The unit of this number has gone.</summary>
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

    /// <summary>What the models of units, and of what they wear, may be made of.</summary>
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

    // Coming

    /// <summary>Puts a new unit into the world, in place of any other of its number.</summary>
    static T Create<T>(uint index, T unit) where T : WorldUnit
    {
        if (s_units.ContainsKey(index)) RemoveUnit(index);
        // A unit costs much time, so a frame may bring only some.
        NetworkManager.NoteHeavyPacket();
        unit.ID = index;
        s_units[index] = unit;
        Root(ref s_unitRoot, "Units").Add(new Node(typeof(T).Name, unit) { Layer = UNIT_LAYER });
        return unit;
    }

    /// <summary>Where the companions of all players are.</summary>
    internal static Node PetRoot => Root(ref s_petRoot, "Pets");

    /// <summary>Where the pet of a unit belongs. A figure on a stage comes and goes with its pet.</summary>
    internal static Node PetRootOf(WorldUnit owner) => owner is WorldPlayer { IsPreview: true } ? owner.Node : PetRoot;

    static Node Root(ref Node? root, string name) => root.Live() ?? (root = Game.Persistent.Add(new Node(name) { Layer = UNIT_LAYER }));

    static void HandleAddPlayer(InPacket packet)
    {
        var index = packet.GetUInt32();
        (FindPlayer(index) ?? Create(index, new WorldPlayer())).Load(packet);
    }

    static void HandleAddCreature(InPacket packet)
    {
        var index = packet.GetUInt32();
        // The creature would take the place of the own character, and nothing brings that back.
        if (Me?.ID == index) return;
        (FindCreature(index) ?? Create(index, new WorldCreature())).Load(packet);
    }

    /// <summary>Puts the own character on the map that has been loaded.</summary>
    public static void CreateMe()
    {
        var known = FindPlayer(UserManager.Index);
        var me = known ?? Create(UserManager.Index, new WorldPlayer());
        Me = me;
        me.IsLive = true;
        me.UpdatePosition(UserManager.X, UserManager.Y, UserManager.Direction, Placement.AtOnce);
        me.PlayIdle();
        // The server hears of a warp here. A first entry is told by WorldManager.LoadWorldFinish.
        if (known is null) me.LoadMe();
        else OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        OnAddUnit.Invoke(me);
    }

    /// <summary>Each connection numbers the own character anew and tells its state again, even if the number stays.</summary>
    static void UpdateIndex(uint index)
    {
        if (Me is not { } me) return;
        s_units.Remove(me.ID);
        if (s_units.ContainsKey(index)) RemoveUnit(index);
        me.ID = index;
        s_units[index] = me;
        me.ForgetState();
    }

    // Going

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
        // Without the own character every later warp and respawn would be dropped.
        else if (Me?.ID != index) RemoveUnit(index);
    }

    /// <summary>Something that lay on the ground has gone.</summary>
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
        corpse.Want(AssetBundleID.EFFECT, $"Corpse_{model}",
            new AsyncData { Position = WorldManager.GetHeight(x, y), Parent = Root(ref s_corpseRoot, "Corpses") });
    }

    static void RemoveCorpse(uint index)
    {
        if (s_corpses.Remove(index, out var corpse)) corpse.Clear();
    }

    // Changes that concern all

    /// <summary>Adapts all units to another map under their feet.</summary>
    public static void UpdateUnitOnWorldChange()
    {
        foreach (var unit in s_units.Values)
        {
            if (!unit.IsMove) unit.StandOnGround();
            unit.UpdateWeaponsOut(instant: true);
            unit.DisplayMount();
        }
    }

    /// <summary>The name or the picture of a guild has become known.</summary>
    public static void SetGuildInfo(GuildInfo info)
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>())
            if (player.GuildID == info.ID) player.SetGuildInfo(info);
    }

    /// <summary>A guild exists no longer.</summary>
    public static void ClearGuildInfo(uint guildId)
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>())
        {
            if (player.GuildID != guildId) continue;
            player.LeaveGuild();
            if (player == Me) Channels.PlayerGuildChange.Invoke();
        }
    }

    /// <summary>The own guild is another one, and so the plates have other friends to show.</summary>
    public static void UpdateGuildColors()
    {
        foreach (var player in s_units.Values.OfType<WorldPlayer>()) player.SetGuildInfo();
    }

    /// <summary>Something heavy came down, and the view trembles.</summary>
    public static Signal ShakeCamera { get; } = new();

    /// <summary>The view beats like a heart, for ever if the first value is true. If the second one is true, the beat ends instead.</summary>
    public static Signal<bool, bool> BeatCamera { get; } = new();

    /// <summary>Tells the server what the own character does where it stands.</summary>
    public static void SendAction(ushort action, float direction, uint target)
    {
        if (!SceneLoader.IsGameplay || Me is not { } me) return;
        OutPacket.Create(PacketCode.ACTION).AddUInt32(me.ID).AddUInt16(action).AddFloat(direction).AddUInt32(target).Send();
    }

    /// <summary>The own character has reached a place to rest, and does.</summary>
    public static void OnClickRest(AI_Rest rest)
    {
        if (Me is not { IsLive: true, IsStun: false } me || CharacterManager.IsTeleporting) return;
        me.SetMoving(false);
        // The states of rest have the order of the kinds.
        me.SetState((byte)(PlayerState.Sit + rest.Kind));
        if (rest.Kind is RestType.SitChair or RestType.Lean) me.SetDirection(rest.Node.Yaw, smooth: false);
        me.PlayIdle();
        // The server knows the plain poses only, not those with a book or an orb.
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
