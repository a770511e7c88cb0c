using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The flags of a creature's record. Their fields, if any, follow in this order.</summary>
public static class MonsterViewportFlag
{
    public const uint INITIAL_POSITION = 0;
    public const uint PLAYER_SKELETON = 1;
    public const uint SCALE = 2;
    public const uint BLOCK_COORDINATE = 3;
    public const uint SUMMONED = 4;
    public const uint ELITE = 5;
    public const uint COLLIDER = 6;
    public const uint IDLE_ANIMATION = 7;
    public const uint GROUP_TYPE = 8;
    public const uint ICON_TYPE = 9;
}

/// <summary>A monster or an NPC.</summary>
public sealed partial class WorldCreature : WorldUnit
{
    public const uint NO_MASTER = uint.MaxValue;
    public const byte NO_TYPE = 255;

    readonly SpawnedObject _eliteEffect = new();
    string _masterName = "";
    (float X, float Z)? _blockedCell;

    /// <summary>The creature's kind. A new creature has none until its record is read, and so no sounds.</summary>
    public ushort CreatureId { get; private set; } = ushort.MaxValue;

    /// <summary>The index of the unit that summoned the creature.</summary>
    public uint MasterIndex { get; private set; } = NO_MASTER;
    public bool IsSummoned { get; private set; }
    public bool IsElite { get; private set; }

    /// <summary>Selects the colour of the name.</summary>
    public byte GroupType { get; set; } = NO_TYPE;

    /// <summary>Selects the icon in the target frame.</summary>
    public byte MonsterClassType { get; set; } = NO_TYPE;

    ushort Model => MonsterManager.GetModel(CreatureId);

    protected override void OnCreate()
    {
        Type = WorldObjectType.Creature;
        base.OnCreate();
        Listen(LanguageManager.OnChangeLanguage, () => SetName(BuildName()));
        Own(_eliteEffect);
    }

    protected override void OnDestroy()
    {
        FreeCell();
        base.OnDestroy();
    }

    /// <summary>Reads the record of a creature that comes into view, or that the server sends again.</summary>
    internal void Load(InPacket packet)
    {
        IsLive = true;
        _dying?.Stop();
        var x = packet.GetFloat();
        var z = packet.GetFloat();
        var direction = packet.GetFloat();
        UpdateHP(packet.GetUInt8());
        Level = packet.GetInt32();
        CreatureId = packet.GetUInt16();
        var version = packet.GetUInt8();
        MovementSpeed = packet.GetFloat();
        Type = (WorldObjectType)packet.GetUInt8();

        var flags = packet.GetChainedFlags();
        SetBodyOffset(flags.HasId(MonsterViewportFlag.INITIAL_POSITION) ? packet.GetVector3() : default);
        UsesPlayerSkeleton = flags.HasId(MonsterViewportFlag.PLAYER_SKELETON);
        var scale = flags.HasId(MonsterViewportFlag.SCALE) ? packet.GetFloat() : 1;
        var isStatic = flags.HasId(MonsterViewportFlag.BLOCK_COORDINATE);
        IsSummoned = flags.HasId(MonsterViewportFlag.SUMMONED);
        MasterIndex = IsSummoned ? packet.GetUInt32() : NO_MASTER;
        _masterName = IsSummoned ? packet.GetString() : "";
        IsElite = flags.HasId(MonsterViewportFlag.ELITE);
        _monsterCollider = flags.HasId(MonsterViewportFlag.COLLIDER) ? MonsterCollider.Read(packet) : null;
        var idle = flags.HasId(MonsterViewportFlag.IDLE_ANIMATION) ? packet.GetString() : "";
        GroupType = flags.HasId(MonsterViewportFlag.GROUP_TYPE) ? packet.GetUInt8() : NO_TYPE;
        MonsterClassType = flags.HasId(MonsterViewportFlag.ICON_TYPE) ? packet.GetUInt8() : NO_TYPE;

        BodyContainer.LocalScale = new(scale);
        ItemScale = scale * MonsterManager.GetScale(CreatureId);
        UpdatePosition(x, z, direction, Placement.AtOnce);
        FreeCell();
        if (isStatic) BlockCell(x, z);
        SetName(BuildName());
        UpdateDisplayHP();
        CreateShadow();
        ViewportManager.OnAddUnit.Invoke(this);

        if (ViewportManager.GetPercentOfActiveMonsters() < ViewportManager.MonsterSoulDisplay) IsVisible = true;
        SetBodyModel(HasBodyModel(Model) ? Model : NO_MODEL, version);
        LoadModel();
        CreateCollider();
        if (IsElite) _eliteEffect.Load(AssetBundleID.EFFECT, "Elite", new AsyncData { Parent = Node });
        else _eliteEffect.Clear();
        SetIdleAnimation(idle, play: true);
        SetMoving(false);
    }

    // Names

    string BuildName()
    {
        var name = LanguageManager.GetText(LanguageFile.Monster, CreatureId);
        if (_masterName != "") name = T(997, "{0} of {1}", name, _masterName);
        return IsElite ? $"({T(1748, "Elite")}) {name}" : name;
    }

    public override (Color Top, Color Bottom) GetNameColor()
    {
        var color = GetPlainNameColor();
        return (color, color);
    }

    Color GetPlainNameColor()
    {
        if (Type == WorldObjectType.NPC) return ItemColorType.GetColor(ItemColorType.LEVEL);
        return GroupType == NO_TYPE ? Color.White : ItemColorType.GetColor(GroupType);
    }

    // The cell that the creature blocks

    void BlockCell(float x, float z)
    {
        // A cell that was already closed must stay closed after the creature is removed.
        if (!WorldManager.IsWalkZone(x, z, WorldManager.NO_CLEARANCE)) return;
        _blockedCell = (x, z);
        WorldManager.UpdateAttribute(x, z, TileType.NotWalk, apply: true);
    }

    void FreeCell()
    {
        if (_blockedCell is { } cell) WorldManager.UpdateAttribute(cell.X, cell.Z, TileType.NotWalk, apply: false);
        _blockedCell = null;
    }

    // Speech

    int _dialogId = -1;

    /// <summary>Shows a line of dialogue and plays its voice; -1 stops the voice.</summary>
    internal void SetDialogId(int dialogId, int duration)
    {
        if (_dialogId != -1 && _dialogId != dialogId) PlayVoice(_dialogId, stop: true);
        _dialogId = dialogId;
        if (dialogId == -1) return;
        SetCurrentDialog(LanguageManager.GetText(LanguageFile.NpcDialog, dialogId), duration);
        PlayVoice(dialogId, stop: false);

        static void PlayVoice(int dialogId, bool stop)
        {
            if (DatabaseManager.GetNpcDialogAsset(dialogId) is { Length: > 0 } asset)
                AudioManager.PlayClip(new AudioEventData(asset, AssetBundleID.NPC_DIALOG, "NPCDialog/", Stop: stop));
        }
    }

    // Attacks

    public override void Attack(uint target, AttackType type, ushort skill, float x, float y, float direction, int data)
    {
        if (!IsLive) return;
        if (ViewportManager.FindUnit(target) is { } unit) SetDirection(unit.Position, smooth: false);
        else SetDirection(direction, smooth: false);

        if (UsesPlayerSkeleton) PlayAttack(skill, data);
        else
        {
            // The type selects one of two plain attacks. For a special attack, the skill is its number, from 0.
            if (type <= AttackType.SKILL) PlayAnimation(CreatureAction.Attack01 + (int)type, loop: false);
            else if (type == AttackType.SPECIAL_SKILL) PlayAnimation(CreatureAction.SpecialAttack + skill, loop: false);
            CurrentAttackAction = CurrentAction;
        }
        if (type == AttackType.SPECIAL_SKILL) MonsterManager.PlaySpecialAttackSound(Model, skill);
        else MonsterManager.PlayAttackSound(Model, (int)type);
    }

    public override void PlayInterrupt()
    {
        if (!IsLive || IsStun) return;
        PlayAnimation(UsesPlayerSkeleton ? (int)CharacterAction.Interrupt : CreatureAction.Interrupt, loop: false);
        PlayInterruptSound();
    }

    /// <summary>Lets a tower shoot. The component that shoots is on its model.</summary>
    internal void HandleTowerAttack(InPacket packet)
    {
        if (ViewportManager.FindUnit(packet.GetUInt32()) is { } target) Node.GetBelow<ITower>()?.Attack(target);
    }

    // Sounds

    protected override void OnChangeCoordinate() => MonsterManager.PlayMoveSound(Model);

    protected override void PlayIdleSound()
    {
        // Idle02 and Idle03 have sounds of their own, at the action's number.
        var isOtherIdle = !UsesPlayerSkeleton && CurrentAction is CreatureAction.Idle02 or CreatureAction.Idle03;
        MonsterManager.PlayIdleSound(Model, isOtherIdle ? CurrentAction : 0);
    }

    protected override void PlayDieSound() => MonsterManager.PlayDieSound(Model);
    protected override void PlayInterruptSound() => MonsterManager.PlayInterruptSound(Model);

    // Death

    Routine? _dying;

    protected override void UpdateDie()
    {
        if (_dying is not { IsRunning: true }) _dying = Run(Die());

        IEnumerator<Wait> Die()
        {
            // The death animation starts only after this call.
            yield return Wait.Frame;
            while (IsPlayingDeathAnimation()) yield return Wait.Frame;
            yield return Wait.RealSeconds(1);
            ViewportManager.RemoveUnit(ID);
        }
    }
}

/// <summary>A component on a creature's model that shoots.</summary>
public interface ITower
{
    void Attack(WorldUnit target);
}

/// <summary>Marks the model of an object, such as a ball, that is a creature only so that it can be attacked.</summary>
public sealed class Lifeless : Component;
