using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A player, simulated player, monster or NPC on a map.</summary>
public abstract class Being(uint index, Map map, Vector2 place, float direction)
{
    public uint Index { get; } = index;
    public Map Map { get; set; } = map;
    public Vector2 Place { get; set; } = place;

    /// <summary>Degrees, from +z towards +x.</summary>
    public float Direction { get; set; } = direction;

    public int Level { get; set; } = 1;

    /// <summary>Depends on the level until it is set.</summary>
    public int MaxLife
    {
        get
        {
            if (field > 0) return field;
            return this is Person person ? CharacterSheet.FullLife(person) : 25 + 50 * Level;
        }
        set;
    }

    /// <summary>Usually changed by <see cref="World.Hurt"/> and <see cref="World.Heal"/>, which notify the clients.</summary>
    public int Life
    {
        get => Math.Min(field, MaxLife);
        // Full life is stored as int.MaxValue, so that it stays full when MaxLife changes.
        internal set => field = value >= MaxLife ? int.MaxValue : Math.Max(0, value);
    } = int.MaxValue;

    internal int Deaths { get; set; }

    /// <summary>Life in percent, rounded up, so that it is 0 only after death.</summary>
    public byte LifePercent => (byte)((100L * Life + MaxLife - 1) / MaxLife);

    /// <summary>Temporary buffs. <see cref="World.Buff(Being, ushort, double, Being?)"/> adds them.</summary>
    public Dictionary<ushort, TemporaryBuff> TemporaryBuffs { get; init; } = [];

    public virtual bool HasBuff(ushort id) => TemporaryBuffs.ContainsKey(id);

    /// <summary>Other code controls this being, so it does not roam.</summary>
    public bool IsControlled { get; set; }

    /// <summary>The radius in cells.</summary>
    public virtual float Radius => 0.55f;

    /// <summary>Cells per second.</summary>
    public float Speed { get; set; }

    /// <summary>Where it walks to; null while it stands.</summary>
    public Vector2? Target { get; private set; }
    public bool IsDead => Life == 0;

    /// <summary>Sends everything that a client needs to show this being.</summary>
    public abstract void Show(Session to);

    public float DistanceTo(Being other) => other.Map == Map ? Vector2.Distance(Place, other.Place) : float.MaxValue;

    public void Face(Vector2 place)
    {
        var way = place - Place;
        if (way != default) Direction = MathF.Atan2(way.X, way.Y) * (180 / MathF.PI);
    }

    public void WalkTo(Vector2? target)
    {
        Target = target;
        if (target is { } place) Face(place);
    }

    internal void Move(float seconds)
    {
        if (Target is not { } target) return;
        var way = target - Place;
        var step = Speed * seconds;
        if (way.Length() > step) Place += Vector2.Normalize(way) * step;
        else
        {
            Place = target;
            Target = null;
        }
    }

    protected void ShowBuffs(Session to, IReadOnlyCollection<ushort> buffs)
    {
        to.Send(PacketCode.VIEWPORT_BUFF_LIST, packet =>
        {
            packet.AddUInt32(Index).AddUInt8((byte)buffs.Count);
            foreach (var buff in buffs) AddBuffLooks(packet.AddUInt16(buff));
        });
        if (this.IsStunned()) to.Send(PacketCode.VIEWPORT_STUN, packet => packet.AddUInt32(Index).AddBool(true));
        if (HasBuff(Buffs.ROOTED)) to.Send(PacketCode.VIEWPORT_IMMOBILIZE, packet => packet.AddUInt32(Index).AddBool(true));
    }

    /// <summary>Adds the fields that follow the id of a buff. All buffs of the realm have the same version and no group.</summary>
    internal static void AddBuffLooks(OutPacket packet)
    {
        const byte VERSION = 1;
        const ushort NO_GROUP = 0;

        packet.AddUInt8(VERSION).AddUInt16(NO_GROUP);
    }

    /// <summary>Creates the packet that shows a being, with the fields common to all kinds.</summary>
    protected OutPacket Packet(ushort code) => OutPacket.Create(code).AddUInt32(Index).AddFloat(Place.X).AddFloat(Place.Y).AddFloat(Direction).AddUInt8(LifePercent);
}

/// <summary>A monster or NPC.</summary>
public sealed class Creature(uint index, Map map, Mark home, ushort id, WorldObjectType kind) : Being(index, map, home.Place, home.Direction)
{
    sealed record Build(ushort Creature, float Radius, float Width = 0, float Height = 0);

    static readonly Dictionary<ushort, Build> s_builds = Catalogue.Read<Build>("Bodies").ToDictionary(static build => build.Creature);

    public ushort Id { get; } = id;
    public override float Radius => s_builds.GetValueOrDefault(Id)?.Radius ?? base.Radius;
    public WorldObjectType Kind { get; } = kind;
    public Mark Home { get; } = home;

    /// <summary>Null for monsters and a few other creatures.</summary>
    public Role? Role { get; init; }

    /// <summary>The icon and name on the world map, for creatures without a role.</summary>
    public (byte Sign, Caption Name) Landmark { get; init; }

    /// <summary>Whether it respawns after its death.</summary>
    public bool Respawns { get; init; }

    /// <summary>Seconds until it respawns, if longer than the default.</summary>
    public double RespawnSeconds { get; set; }

    /// <summary>The time of its next action.</summary>
    public double NextActionTime { get; set; }

    /// <summary>The person who summoned it, if any.</summary>
    public Person? Master { get; init; }
    public bool IsElite { get; init; }

    /// <summary>The players who have damaged it since it last had full life, also through their summons and followers.</summary>
    public HashSet<Session> Hunters { get; } = [];

    /// <summary>It can be attacked, but takes no damage and no buffs.</summary>
    public bool IsInvulnerable { get; init; }

    /// <summary>The icon of a monster in the target frame, from a paw to a dragon.</summary>
    byte Rank => Level switch { < 8 => 0, < 18 => 1, < 33 => 2, < 60 => 3, < 200 => 4, _ => 5 };

    public override void Show(Session to)
    {
        const byte MODEL_VERSION = 1;

        var packet = Packet(PacketCode.VIEWPORT_CREATURE).AddInt32(Level).AddUInt16(Id).AddUInt8(MODEL_VERSION).AddFloat(Speed).AddUInt8((byte)Kind);
        // Only grates define a box for clicks. The client fits those of others to the model.
        var grate = s_builds.GetValueOrDefault(Id) is { Width: > 0 } build ? build : null;
        var flags = new ChainedFlags();
        if (Kind == WorldObjectType.NPC && Speed == 0) flags.Add(MonsterViewportFlag.BLOCK_COORDINATE);
        if (Master is not null) flags.Add(MonsterViewportFlag.SUMMONED);
        if (IsElite) flags.Add(MonsterViewportFlag.ELITE);
        if (grate is not null) flags.Add(MonsterViewportFlag.COLLIDER);
        if (Kind == WorldObjectType.Creature) flags.Add(MonsterViewportFlag.ICON_TYPE);
        flags.Write(packet);
        if (Master is not null) packet.AddUInt32(Master.Index).AddString(Master.Name);
        if (grate is not null)
        {
            packet.AddUInt8(MonsterCollider.BOX);
            // The centre of the box, then its size.
            foreach (var length in (float[])[0, grate.Height / 2, 0, grate.Width, grate.Height, 1]) packet.AddFloat(length);
        }
        if (Kind == WorldObjectType.Creature) packet.AddUInt8(Rank);
        to.Send(packet);
        if (TemporaryBuffs.Count > 0) ShowBuffs(to, TemporaryBuffs.Keys);
    }
}

/// <summary>The character of a player or simulated player.</summary>
public sealed class Person(uint index, Map map, Vector2 place, float direction, string name, CharacterClassData classData, IReadOnlyList<Worn> equipment)
    : Being(index, map, place, direction)
{
    public string Name { get; set; } = name;
    public CharacterClassData ClassData { get; set; } = classData;

    /// <summary>Null for a simulated player.</summary>
    public Session? Player { get; init; }

    /// <summary>The player whom a simulated player follows, and for whom its kills count.</summary>
    public Session? FollowedPlayer { get; internal set; }

    /// <summary>Where on the same map a player respawns after this death; null for the town.</summary>
    public Vector2? RespawnPlace { get; set; }

    /// <summary>One of <see cref="PlayerState"/>, such as sitting.</summary>
    public byte State { get; set; }
    public byte PKLevel { get; set; } = PKLevelType.COMMON;
    public Worn? Mount { get; set; }

    /// <summary>The tovra that others see beside it.</summary>
    public Worn? Tovra { get; set; }
    public override float Radius
    {
        get
        {
            if (Mount is not null) return 1.3f;
            return HasWings ? 0.9f : base.Radius;
        }
    }
    public bool HasWings => equipment.Any(static piece => piece.Slot == EquipmentType.WINGS);

    /// <summary>A fixed speed; null for the usual ones.</summary>
    public float? FixedSpeed { get; set; }
    public Caption Title { get; set; }
    public HashSet<ushort> Buffs { get; init; } = [];
    public override bool HasBuff(ushort id) => Buffs.Contains(id) || base.HasBuff(id);
    public IReadOnlyList<Worn> Equipment => equipment;

    /// <summary>The missing mana, shield and stamina. The index is a constant of <see cref="CharacterSheet"/>.</summary>
    internal int[] MissingPoints { get; } = new int[4];

    /// <summary>The time of a simulated player's next action.</summary>
    public double NextActionTime { get; set; }

    /// <summary>The beings that the player's client shows; empty for a simulated player.</summary>
    public HashSet<Being> InView { get; } = [];

    public override void Show(Session to)
    {
        // The last three fields are for a coloured name, which nobody has.
        to.Send(Packet(PacketCode.VIEWPORT_PLAYER).AddInt16((short)Level).AddUInt8(State).AddClass(ClassData).AddUInt8(PKLevel)
            .AddString(Name).AddFloat(Speed).AddUInt8(0).AddString("").AddString(""));
        to.Send(PacketCode.EQUIPMENT_ITEMS, packet =>
        {
            const bool IS_ANCIENT_SET = false;

            packet.AddUInt32(Index).AddBool(IS_ANCIENT_SET);
            foreach (var piece in equipment) packet.AddEquipment(piece);
        });
        ShowBuffs(to, [.. Buffs.Union(TemporaryBuffs.Keys)]);
        if (Player is not null) to.Send(PacketCode.ATTACK_SPEED_VIEWPORT, packet => packet.AddUInt32(Index).AddInt32(CombatFormulas.AttackSpeed(this)));
        if (Mount is { } mount) to.Send(PacketCode.MOUNT_VIEWPORT, packet => packet.AddUInt32(Index).AddBool(true).AddEquipment(mount));
        if (Tovra is { } tovra) to.Send(PacketCode.PET_VIEWPORT, packet => packet.AddUInt32(Index).AddBool(true).AddEquipment(tovra));
        if (!Title.IsEmpty) ShowTitle(to);
    }

    /// <summary>Sends the title, in the language of the player who sees it.</summary>
    public void ShowTitle(Session to) => to.Send(PacketCode.TITLE_VIEWPORT, packet =>
    {
        const uint TITLE_ID = 1;

        packet.AddUInt32(Index).AddBool(!Title.IsEmpty);
        if (!Title.IsEmpty) packet.AddUInt32(TITLE_ID).AddString(Title);
    });
}
