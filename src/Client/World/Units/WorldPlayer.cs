using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>The states of a player. From Sit on, the player rests.</summary>
public static class PlayerState
{
    public const byte Normal = 0;

    /// <summary>The player has just appeared, which shows an effect.</summary>
    public const byte Appearing = 1;
    public const byte Sit = 2;
    public const byte SitChair = 3;
    public const byte Float = 4;
    public const byte Lean = 5;
}

/// <summary>The player's character, another player, or a preview figure.</summary>
public sealed partial class WorldPlayer : WorldUnit
{
    const ushort APPEAR_EFFECT = 19;

    /// <summary>The only action in ACTION packets that is not a <see cref="PlayerState"/>.</summary>
    const ushort DIGS = 1;

    /// <summary>Seconds after which the player's character is shown again if the server does not complete a teleport.</summary>
    const double LONGEST_TELEPORT = 3;

    Routine? _teleport;

    /// <summary>Whether this is a figure in a window or on a stage. Its ID is 0, so <see cref="ObjectBase.IsMe"/> may be true, too.</summary>
    public bool IsPreview { get; init; }

    public byte State { get; private set; }

    /// <summary>The speed of other players. That of the player's character is in <see cref="CharacterManager"/>.</summary>
    public int AttackSpeed { get; internal set; }

    protected override void OnCreate()
    {
        Type = WorldObjectType.Player;
        UsesPlayerSkeleton = true;
        base.OnCreate();
        if (!IsMe || IsPreview) return;
        BeginWalking();
        Channels.CreateMe.Invoke(this);
    }

    protected override void OnStart() => TriggerOnChangeCoordinate();

    protected override void OnDestroy()
    {
        ReleaseTovra();
        RemoveVisualEffects();
        base.OnDestroy();
    }

    /// <summary>Reads the record of a player who comes into view, or whom the server sends again.</summary>
    internal void Load(InPacket packet)
    {
        IsLive = true;
        var x = packet.GetFloat();
        var z = packet.GetFloat();
        var direction = packet.GetFloat();
        UpdateHP(packet.GetUInt8());
        Level = packet.GetInt16();
        State = packet.GetUInt8();
        ClassData = packet.GetCharacterClass();
        var pkLevel = packet.GetUInt8();
        var name = packet.GetString();
        MovementSpeed = packet.GetFloat();
        SetNameColor(useColor: packet.GetUInt8(), upper: packet.GetString(), lower: packet.GetString());

        if (IsMe || ViewportManager.GetPercentOfActivePlayers() < ViewportManager.PlayerSoulDisplay) IsVisible = true;
        Reappear();
        UpdatePosition(x, z, direction, Placement.AtOnce);
        PlayIdle();
        UpdateWeaponsOut(instant: true);
        DisplayMount();
        SetColliderActive(true);
        SetName(name);
        SetMoving(false);
        SetPKLevel(pkLevel);
        if (State == PlayerState.Appearing) PlayEffect(APPEAR_EFFECT);
        CreateShadow();
        ViewportManager.OnAddUnit.Invoke(this);
        LoadModel();
    }

    /// <summary>Hides the player's character for a teleport, until the server sends its record again.</summary>
    internal void Vanish()
    {
        CharacterManager.IsTeleporting = true;
        BeginTeleport();
        // The server may cancel the teleport without a packet. The character is then still where it was.
        _teleport?.Stop();
        _teleport = Later(LONGEST_TELEPORT, Reappear);
    }

    void Reappear()
    {
        if (!IsMe || !CharacterManager.IsTeleporting) return;
        CharacterManager.IsTeleporting = false;
        _teleport?.Stop();
        EndTeleport();
    }

    /// <summary>Fills the player's character with known data until the server sends its record.</summary>
    internal void LoadMe()
    {
        ClassData = CharacterManager.ClassData;
        SetName(UserManager.Name);
        IsVisible = true;
        LoadModel();
        CreateShadow();
    }

    public void SetState(byte state) => State = state;

    /// <summary>Shows how the player digs or rests.</summary>
    internal override void HandleAction(InPacket packet)
    {
        if (!IsLive) return;
        var action = packet.GetUInt16();
        SetDirection(packet.GetFloat(), smooth: false);
        switch (action)
        {
            case DIGS:
                SetMoving(false);
                PlayAnimation(Mining, loop: false);
                break;
            case PlayerState.Sit or PlayerState.SitChair or PlayerState.Float or PlayerState.Lean:
                State = (byte)action;
                PlayIdle();
                break;
        }
    }

    protected override void OnChangeCoordinate()
    {
        if (IsMe && !IsPreview)
        {
            UserManager.OnChangeCoordinateEvent.Invoke();
            UserManager.VerifyAutomaticMove(this);
            WorldManager.ChangeCoordinate(WorldData.Vector3toVector2(Position));
        }
        UpdateWeaponsOut(instant: false);
        DisplayMount();
    }

    protected override bool IsShadow() => ViewportManager.CurrentShadowStatus is ViewportManager.SHOW_ALL or ViewportManager.SHOW_PLAYERS;

    /// <summary>Gives a preview figure the equipment of the player's character.</summary>
    public void CreatePreviewEquipment()
    {
        if (!IsPreview || ViewportManager.Me is not { } me) return;
        for (var slot = EquipmentType.WEAPON_01; slot <= EquipmentType.PET; slot++)
            if (me.GetEquipmentData(slot) is { } data) CreateEquipment(data, all: false);
    }

    // Actions

    protected override int ApplyAnimation(int action) => (CharacterAction)action switch
    {
        // StayMale and WalkMale mean any kind of standing and walking.
        StayMale => GetIdleAnimtion(),
        WalkMale => GetWalkAnimation(),
        InterruptMount when GetEquipmentKind2(EquipmentType.WEAPON_01) == ItemKind2.ORB => (int)InterruptMountOrb,
        InterruptMount when GetEquipmentKind2(EquipmentType.WEAPON_02) == ItemKind2.MAGIC_BOOK => (int)InterruptMountMagicBook,
        _ => action,
    };

    protected override void PlayWalk()
    {
        if (IsLive && !IsStun) State = PlayerState.Normal;
        base.PlayWalk();
    }

    public override void StartAttack(ushort skill)
    {
        State = PlayerState.Normal;
        base.StartAttack(skill);
    }

    protected override int GetAttackSpeed() => IsMe && !IsPreview ? CharacterManager.AttackSpeed + WorldCallbacks.GetSkillSpeed(CurrentAttack) : AttackSpeed;

    protected override void OnChangeMount()
    {
        if (IsMe && !IsPreview) Channels.SkillBindState.Invoke();
    }

    /// <summary>Only turns the player's character, because its animation has begun with the input.</summary>
    public override void Attack(uint target, AttackType type, ushort skill, float x, float y, float direction, int data)
    {
        if (!IsLive || IsStun) return;
        SetDirection(direction, smooth: false);
        if (ViewportManager.FindUnit(target) is { } unit && unit != this) SetDirection(unit.Position, smooth: false);
        if (!IsMe) PlayAttack(skill, data);
    }

    public override void PlayInterrupt()
    {
        if (!IsLive || IsStun) return;
        PlayAnimation(IsMount() ? InterruptMount : Interrupt, loop: false);
        PlayInterruptSound();
        PlayMount(MountMove.Flinch);
    }

    protected override void PlayDieSound() => AudioManager.PlayClip(GetDieSound());
    protected override void PlayInterruptSound() => AudioManager.PlayClip(GetInterruptSound());

    string GetDieSound()
    {
        // In the chaos castle, dead players explode.
        if (WorldManager.World == WorldLocation.ChaosCastle) return $"eMonsterBoom{Game.Random.Next(1, 3)}";
        if (ClassData.Id == CharacterClass.DarkLord) return "Die03";
        return HasHighVoice ? "Die02" : "Die01";
    }

    string GetInterruptSound()
    {
        if (ClassData.Id == CharacterClass.DarkLord) return "Interrupt05";
        return HasHighVoice ? "Interrupt04" : $"Interrupt0{Game.Random.Next(1, 4)}";
    }

    /// <summary>By the rules of the game, the voice depends on the class, not on the gender.</summary>
    bool HasHighVoice => ClassData.Id is CharacterClass.Elf or CharacterClass.Summoner or CharacterClass.GrowLancer
        or CharacterClass.RuneWizard or CharacterClass.Slayer or CharacterClass.Mage;
}
