using Talveria.Client.Combat;

namespace Talveria.Client.World;

/// <summary>A buff or debuff on a unit.</summary>
/// <param name="GroupId">Buffs with the same effect share a group; 0 for none.</param>
public sealed record UnitBuff(ushort Id, byte Version, ushort GroupId)
{
    internal SpawnedObject Effect { get; } = new();
}

/// <summary>A unit's state, and the packets that change it.</summary>
partial class WorldUnit
{
    // Buffs that do more than show an effect.
    const ushort STUN_01 = 61, STUN_02 = 72, BLIND = 73, REAPER = 306;

    readonly SortedList<ushort, UnitBuff> _buffs = [];
    readonly SpawnedObject _reaper = new();

    /// <summary>The unit's health in percent.</summary>
    public byte HP { get; private set; }

    public byte ElementalAttribute { get; private set; }
    public bool IsStun { get; private set; }
    public bool IsImmobilized { get; private set; }

    /// <summary>The summoned reaper that fights beside the unit.</summary>
    public SkillReaper? Reaper { get => field.NullIfDestroyed(); private set; }

    public void UpdateHP(byte value)
    {
        HP = value;
        NamePlate?.SetHP(value);
    }

    public void SetTitle(uint titleId, string title) => NamePlate?.SetTitle(titleId, title);
    public void RemoveTitle() => SetTitle(0, "");

    internal void HandleTitle(InPacket packet)
    {
        if (packet.GetBool()) SetTitle(packet.GetUInt32(), packet.GetString());
        else RemoveTitle();
    }

    // Effects

    /// <summary>Plays an effect that ends by itself.</summary>
    public void PlayEffect(ushort effect) => this.Spawn(AssetBundleID.EFFECT, $"Effect_{effect}", Here);

    /// <summary>Shows the hit effect of a skill.</summary>
    public void SkillEffect(ushort skillId, bool follow)
    {
        var place = follow ? new AsyncData { Parent = Node, Follow = true } : Here;
        this.Spawn(AssetBundleID.GetSkillEffectBundle(skillId), $"SkillEffect_{skillId}_Hit", place);
    }

    AsyncData Here => new() { Position = Position, Rotation = Node.Rotation };

    // Gear

    internal void HandleEquipment(InPacket packet)
    {
        SetFullAncientSet(packet.GetBool());
        foreach (var data in packet.ReadToEnd(static p => p.GetEquipmentData())) CreateEquipment(data, all: true);
        UpdateEquipmentSetLevelEffect();
        UpdateSkillBinds();
    }

    internal void HandleEquipmentUpdate(InPacket packet)
    {
        SetFullAncientSet(packet.GetBool());
        CreateEquipment(packet.GetEquipmentData(), all: false);
        UpdateSkillBinds();
    }

    internal void HandleEquipmentRemove(InPacket packet)
    {
        SetFullAncientSet(packet.GetBool());
        RemoveEquipment(packet.GetUInt8());
        UpdateSkillBinds();
    }

    internal void HandleMount(InPacket packet)
    {
        SetMountEquipment(packet.GetBool() ? packet.GetEquipmentData() : null);
        LoadMount();
    }

    void UpdateSkillBinds()
    {
        if (IsMe) Channels.SkillBindState.Invoke();
    }

    internal void HandleRavenAttack(InPacket packet)
    {
        if (GetItemNode(EquipmentType.WEAPON_02)?.Get<DarkRaven>() is not { } raven) return;
        foreach (var index in packet.ReadToEnd(static p => p.GetUInt32()))
            if (ViewportManager.FindUnit(index) is { } target) raven.Attack(target);
    }

    // Stun and immobilisation

    internal void HandleStun(bool value)
    {
        IsStun = value;
        if (IsMe) Channels.ChromaticAberration.Invoke(value);
        if (value)
        {
            // A dead unit is not frozen, because it is only removed after its death animation.
            if (IsLive) StopAnimation();
            Halt();
        }
        // A frozen action must finish, because the unit cannot walk before that.
        else if (IsNonLoopAnimation()) _animator?.Speed = CurrentAnimationSpeed;
        else PlayIdle();
    }

    /// <summary>Whether the unit cannot move.</summary>
    protected bool CannotMove => IsStun || IsImmobilized;

    internal void HandleImmobilize(bool value)
    {
        IsImmobilized = value;
        if (value) Halt();
    }

    /// <summary>Stops the unit. The player's character also drops its plan.</summary>
    protected void Halt()
    {
        SetMoving(false);
        if (IsMe) AutoAttackProc.EndFollowing();
    }

    // Buffs

    public UnitBuff? GetBuff(ushort id) => _buffs.GetValueOrDefault(id);
    public bool HasBuff(ushort id) => _buffs.ContainsKey(id);
    public bool HasBuffOrGroup(ushort id, ushort groupId) => HasBuff(id) || groupId != 0 && _buffs.Values.Any(buff => buff.GroupId == groupId);

    internal void HandleBuffs(InPacket packet)
    {
        InitBuff();
        foreach (var buff in packet.List(packet.GetUInt8(), ReadBuff)) AddBuff(buff, viewport: true);

        static UnitBuff ReadBuff(InPacket p) => new(p.GetUInt16(), p.GetUInt8(), p.GetUInt16());
    }

    internal void HandleBuffUpdate(InPacket packet)
    {
        var id = packet.GetUInt16();
        var isRemoved = packet.GetBool();
        if (isRemoved) RemoveBuff(id);
        else AddBuff(new(id, packet.GetUInt8(), packet.GetUInt16()), viewport: false);
    }

    /// <param name="viewport">Whether the unit had the buff when it came into view.</param>
    public void AddBuff(UnitBuff buff, bool viewport)
    {
        if (!_buffs.TryAdd(buff.Id, buff)) return;
        // In one edition, buff 28 has its own effect.
        var asset = buff.Id == 28 && Edition.ProductName == "Vorn Ascendant" ? "Buff_28_China" : $"Buff_{buff.Id}";
        buff.Effect.Load(AssetBundleID.GetBuffBundle(buff.Id, buff.Version), asset, Here, effect =>
        {
            if (effect.Get<BuffTemplate>() is { } template) template.Set(this, viewport);
            else buff.Effect.Clear();
        });
        if (buff.Id == REAPER) _reaper.Load(AssetBundleID.SKILL_EFFECT, "Reaper", Here, SetReaper);
        if (buff.Id == BLIND && IsMe) Channels.VignetteBlind.Invoke(true);
    }

    void SetReaper(Node node)
    {
        Reaper = node.Get<SkillReaper>();
        if (Reaper is null) _reaper.Clear();
        else Reaper.OnAppear(this);
    }

    public void RemoveBuff(ushort id)
    {
        if (!_buffs.Remove(id, out var buff)) return;
        buff.Effect.Clear();
        switch (id)
        {
            case STUN_01 or STUN_02:
                // By the rules of the game, the unit goes idle even if an action still plays.
                PlayIdle();
                // The screen effect ends with the buff, even if the server ends the stun later.
                if (IsMe) Channels.ChromaticAberration.Invoke(false);
                break;
            case BLIND when IsMe:
                Channels.VignetteBlind.Invoke(false);
                break;
            case REAPER:
                // The reaper plays an animation, and then returns to its pool by itself.
                if (Reaper is { } reaper)
                {
                    _reaper.Detach();
                    reaper.OnDisappear();
                }
                _reaper.Clear();
                Reaper = null;
                break;
        }
    }

    public void InitBuff()
    {
        foreach (var id in _buffs.Keys.ToArray()) RemoveBuff(id);
    }

    /// <summary>Clears the state that the server sends again after a new connection.</summary>
    internal virtual void ForgetState()
    {
        InitBuff();
        if (IsStun) HandleStun(false);
        IsImmobilized = false;
        SetMountEquipment(null);
        SetFullAncientSet(false);
        UpdateElementalAttribute(0);
    }
}
