using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>A unit's mount, and the position of the body on it.</summary>
partial class WorldUnit
{
    readonly SpawnedObject _mountModel = new();
    EquipmentData? _mountData;
    MountItem? _mount;

    /// <summary>The body's usual offset from the unit's position.</summary>
    Vector3 _usualBodyOffset;

    /// <summary>The body's current offset. Some actions move the body aside until they end.</summary>
    Vector3 _bodyOffset;

    protected Node? MountNode => _mount.NullIfDestroyed()?.Node;

    /// <summary>The mount, even while the settings hide it.</summary>
    public EquipmentData? GetMountEquipment() => _mountData;
    public MountType GetMountType() => _mount.NullIfDestroyed()?.Kind ?? MountType.None;

    /// <summary>Whether the unit rides a visible mount.</summary>
    public virtual bool IsMount() => _mount is { IsDestroyed: false, Node.Active: true };

    public void SetMountEquipment(EquipmentData? data)
    {
        if (data?.Id == _mountData?.Id) return;
        _mountData = data;
        UnloadMount();
    }

    public void LoadMount()
    {
        if (_mountData is not { } data || !IsVisible) return;
        if (!ViewportManager.IsShown(ViewportManager.MountDisplay, this) && this is not WorldPlayer { IsPreview: true }) return;
        _mountModel.Load(data.Bundle, data.ModelName, new AsyncData { Parent = Node }, SetMount);
        DisplayMount();
    }

    void SetMount(Node node)
    {
        if (_mountData is not { } data || node.Get<MountItem>() is not { } mount)
        {
            _mountModel.Clear();
            return;
        }
        InitPart(node);
        node.Get<Equipment>()?.Build(data, createEffects: true);
        mount.LoadMount(data);
        _mount = mount;
        // Riding ends a player's rest.
        ToPlayer?.SetState(PlayerState.Normal);
        ToPlayer?.UpdateVisualEffect();
        OnChangeMount();
        DisplayMount();
        PlayMount(IsMove ? MountMove.Walk : MountMove.Stand);
    }

    protected void UnloadMount()
    {
        MountNode?.Get<Equipment>()?.Remove();
        _mountModel.Clear();
        if (_mount is null) return;
        _mount = null;
        ToPlayer?.UpdateVisualEffect();
        OnChangeMount();
    }

    /// <summary>Called after a mount has loaded or was removed.</summary>
    protected virtual void OnChangeMount() { }

    /// <summary>Shows or hides the mount, depending on the location and the settings.</summary>
    public void DisplayMount()
    {
        if (_mount.NullIfDestroyed() is not { } mount) return;
        var isShown = IsMountShown();
        if (isShown == mount.Node.Active) return;
        mount.Node.Active = isShown;
        ToPlayer?.UpdateVisualEffect();
        if (isShown) PlayMount(IsMove ? MountMove.Walk : MountMove.Stand);
    }

    bool IsMountShown()
    {
        if (this is WorldPlayer { IsPreview: true }) return true;
        // Dead riders lie on the ground, where the mount would cover them.
        if (!IsLive) return false;
        if (IsSafe() && !GameDefines.MountOnSafeZone) return false;
        if (IsMe && CharacterManager.IsTeleporting) return false;
        return ViewportManager.IsShown(ViewportManager.MountDisplay, this);
    }

    public void UpdateMountDisplay()
    {
        if (ViewportManager.IsShown(ViewportManager.MountDisplay, this)) LoadMount();
        else UnloadMount();
    }

    protected void PlayMount(MountMove kind)
    {
        if (!IsMount()) return;
        var isFlying = WorldData.IsFlyZone();
        var type = _mount!.Kind;
        switch (kind)
        {
            case MountMove.Stand: _mount.PlayAnimation(isFlying ? MountAnimation.IdleFly : MountAnimation.Idle); break;
            case MountMove.Walk: _mount.PlayAnimation(isFlying ? MountAnimation.MoveFly : MountAnimation.Move); break;
            case MountMove.Flinch: _mount.PlayAnimation(isFlying ? MountAnimation.InterruptFly : MountAnimation.Interrupt); break;
            case MountMove.Attack: _mount.PlayAnimation(isFlying ? MountAnimation.AttackFly : MountAnimation.Attack, CurrentAnimationSpeed); break;
            case MountMove.Stamp when type == MountType.Horse: _mount.PlayAnimation(MountAnimation.AttackEarth, CurrentAnimationSpeed); break;
            case MountMove.Summon when type == MountType.Horse: _mount.PlayAnimation(MountAnimation.AttackSummon); break;
            case MountMove.Plasma when type == MountType.Fenrir: _mount.PlayAnimation(MountAnimation.AttackPlasma); break;
        }
    }

    /// <summary>Plays the mount's animation for an action of its rider.</summary>
    void PlayMountWith(CharacterAction action)
    {
        if (action is SkillEarthquake or SkillMount210) PlayMount(MountMove.Stamp);
        else if (action is >= SkillPlasmaStorm and <= SkillPlasmaStormBoth) PlayMount(MountMove.Plasma);
        else if (action is (>= AttackMount01 and <= AttackMountSlayer) or SkillMagic01 or SkillMagic02 or AttackMount155
            or (>= SkillMagicMount01 and <= SkillMount212 and not SkillMount206) or (>= MountGo and <= SkillSlayerBuff03Mount)
            or (>= ShiningBird and <= MagicAttackOrb01) or (>= SkillOrbBurst and <= SkillFierceDragonMount))
            PlayMount(GetMountType() == MountType.Horse ? MountMove.Summon : MountMove.Attack);
    }

    // Body position

    /// <summary>Sets the body's usual offset.</summary>
    protected void SetBodyOffset(Vector3 offset)
    {
        _usualBodyOffset = offset;
        _bodyOffset = offset;
    }

    /// <summary>Puts the body on the mount, or back on the ground.</summary>
    void PlaceBody()
    {
        if (IsLive && _bodyOffset == default && IsMount())
        {
            BodyContainer.Position = _mount!.Seat;
            return;
        }
        var place = IsLive ? _bodyOffset : default;
        if (BodyContainer.LocalPosition != place) BodyContainer.LocalPosition = place;
    }
}
