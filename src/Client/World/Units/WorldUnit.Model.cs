namespace Talveria.Client.World;

/// <summary>
/// A unit's model. Players and some creatures use the player skeleton, to which body parts and equipment are bound. Other creatures are
/// a single model. Each part has its own <see cref="SpawnedObject"/>, so the parts may load in any order.
/// </summary>
partial class WorldUnit
{
    protected const ushort NO_MODEL = ushort.MaxValue;

    readonly SpawnedObject _skeletonModel = new(), _bodyModel = new();

    // The bare body parts, by equipment slot.
    readonly SpawnedObject[] _skin = [.. Enumerable.Range(0, EquipmentType.BOOTS + 1).Select(static _ => new SpawnedObject())];

    BoneReference? _skeleton;
    BoneStorage? _bones;
    Animator? _animator;

    /// <summary>Animates a player's creature model that does not fit the player skeleton.</summary>
    Animator? _shapeAnimator;
    bool _isModelNew;

    protected Node BodyContainer { get; private set; } = null!;

    /// <summary>A pale light that replaces the model while it is hidden or loading.</summary>
    protected Node InitialSoul { get; private set; } = null!;

    /// <summary>Whether the unit is shown with its full model.</summary>
    public bool IsVisible { get; set; }

    public CharacterClassData ClassData { get; set; }

    /// <summary>Whether the unit has the player skeleton, and can therefore wear armour.</summary>
    protected bool UsesPlayerSkeleton { get; set; }

    /// <summary>Whether no part of the model is still loading.</summary>
    public bool IsModelLoaded => !((SpawnedObject[])[_skeletonModel, _bodyModel, .. _skin, .. _items]).Any(static part => part.IsLoading);

    public ushort BodyModelId { get; private set; } = NO_MODEL;
    public byte BodyModelVersion { get; private set; }

    /// <summary>The body's model, without equipment.</summary>
    protected Model? BodyModel => (_bodyModel.Node ?? _skeletonModel.Node).NullIfDestroyed()?.Get<Model>();

    AsyncData InBody => new() { Parent = BodyContainer };

    protected override void OnEnable()
    {
        BindParts();
        PlayIdle();
    }

    /// <summary>Returns all models and effects to their pools.</summary>
    protected override void OnDestroy()
    {
        UnloadModel();
        MountNode?.Get<Equipment>()?.Remove();
        _mountModel.Clear();
        _ancientEffect.Clear();
        _elementEffect.Clear();
        _reaper.Clear();
        foreach (var buff in _buffs.Values) buff.Effect.Clear();
        base.OnDestroy();
    }

    public void SetVisibleStatus(bool value)
    {
        IsVisible = value;
        LoadModel();
    }

    /// <summary>Sets the body model. In the monster table, a creature may use another one's model.</summary>
    public void SetBodyModel(ushort id, byte version)
    {
        BodyModelId = MonsterManager.GetModel(id);
        BodyModelVersion = version;
    }

    public void CopyBodyOf(WorldUnit other)
    {
        BodyModelId = other.BodyModelId;
        BodyModelVersion = other.BodyModelVersion;
    }

    /// <summary>Loads missing parts and unloads unwanted ones. Called again when the skeleton or the body has loaded.</summary>
    public void LoadModel()
    {
        if (!IsVisible)
        {
            UnloadModel();
            UnloadMount();
            return;
        }
        LoadMount();
        if (UsesPlayerSkeleton) _skeletonModel.Load(AssetBundleID.PLAYER, "player", InBody, SetSkeleton);
        else if (_skeleton is not null) UnloadModel();

        if (BodyModelId != NO_MODEL)
        {
            var bundle = AssetBundleID.GetMonsterBundle(BodyModelId, BodyModelVersion);
            _bodyModel.Load(bundle, $"Monster{BodyModelId}", InBody, SetBody);
        }
        else if (UsesPlayerSkeleton)
        {
            _bodyModel.Clear();
            _shapeAnimator = null;
        }
        else
        {
            // Some creatures are invisible.
            UnloadModel();
            InitialSoul.Active = false;
        }
        if (_bones is null) return;

        for (var slot = 0; slot < SLOTS; slot++) LoadEquipment(slot);
        UpdateEquipmentSetLevelEffect();
        InitialSoul.Active = false;
        if (!_isModelNew) return;
        _isModelNew = false;
        OnModelLoaded();
    }

    protected virtual void OnModelLoaded() { }

    void SetSkeleton(Node skeleton)
    {
        _skeleton = skeleton.Get<BoneReference>();
        // Without a BoneReference, the skeleton is useless. The next LoadModel requests it again.
        if (_skeleton is null) _skeletonModel.Clear();
        else UseSkeletonOf(skeleton);
    }

    void SetBody(Node body)
    {
        if (UsesPlayerSkeleton)
        {
            BindBody(body);
            LoadModel();
        }
        else UseSkeletonOf(body);
        IsInanimate = body.Get<Lifeless>() is not null;
        if (IsInanimate) UpdateDisplayHP();
        UpdateBodyElementalMaterial();
    }

    /// <summary>Binds a creature model to the player skeleton. If it does not fit, it is animated by itself.</summary>
    void BindBody(Node body)
    {
        var model = body.Get<Model>();
        var isBeast = model?.Asset is { } shape && _skeleton?.Model?.Asset is { } skeleton && !shape.Fits(skeleton);
        _shapeAnimator = isBeast ? model?.Animator : null;
        BindPart(body);
        PlayLastAnimation();
    }

    void UseSkeletonOf(Node model)
    {
        InitPart(model, this is WorldPlayer { IsPreview: true });
        _bones = model.GetOrAdd<BoneStorage>();
        _animator = model.Get<Model>()?.Animator;
        RootBone = model;
        _isModelNew = true;
        // The equipment was attached to the previous model's bones, so it must be loaded again.
        for (var slot = 0; slot < SLOTS; slot++) UnloadEquipment(slot);
        BindParts();
        PlayLastAnimation();
        LoadModel();
    }

    /// <summary>Sets the layer and the soft shadow of a part.</summary>
    /// <param name="hasBlob">Whether to draw a soft shadow. Units in the world have a ground mark instead, which the player can switch off.</param>
    void InitPart(Node part, bool hasBlob = false)
    {
        part.Layer = Node.Layer;
        part.Get<Model>()?.HasBlob = hasBlob;
    }

    /// <summary>Binds a part to the skeleton.</summary>
    void BindPart(Node part)
    {
        InitPart(part);
        if (UsesPlayerSkeleton && (_shapeAnimator is null || part != _bodyModel.Node)) part.GetOrAdd<BoneRemap>().RemapBones(_skeleton);
    }

    /// <summary>Binds all parts again, because parts lose their skeleton and effects while they are hidden.</summary>
    void BindParts()
    {
        if (_bones is null) return;
        if (_bodyModel.Node is { } body && UsesPlayerSkeleton) BindBody(body);
        foreach (var part in _skin)
            if (part.Node is { } skin) BindPart(skin);
        for (var slot = 0; slot < SLOTS; slot++)
            if (GetEquipment(slot) is { } item && _worn[slot] is { } data) Wear(slot, item, data);
    }

    void UnloadModel()
    {
        for (var slot = 0; slot < SLOTS; slot++) UnloadEquipment(slot);
        foreach (var part in _skin) part.Clear();
        _bodyModel.Clear();
        _skeletonModel.Clear();
        _skeleton = null;
        _bones = null;
        _animator = null;
        _shapeAnimator = null;
        RootBone = InitialSoul;
        UpdateEquipmentSetLevelEffect();
        InitialSoul.Active = true;
    }

    // Bones

    /// <summary>The bone for the item of an equipment slot.</summary>
    public Node? GetBone(int slot) => slot switch
    {
        EquipmentType.WEAPON_01 => _bones?.BoneHandRight,
        EquipmentType.WEAPON_02 => _bones?.BoneHandLeft,
        EquipmentType.WINGS => _bones?.BoneWings,
        EquipmentType.PET => _bones?.BoneHelper,
        _ => null,
    };

    public Node? GetChestBone() => _bones?.BoneChest;
    public Node? GetSpecialBone(int id) => _bones?.GetSpecialBone(id);

    /// <summary>Hand, upper arm and forearm.</summary>
    public List<Node> GetArmR() => _bones?.ArmR ?? [];
    public List<Node> GetArmL() => _bones?.ArmL ?? [];

    protected Node? FindBone(string name) => _bones?.Find(name);

    // Teleports

    /// <summary>Hides the unit during a teleport.</summary>
    public void BeginTeleport()
    {
        StopTranslation();
        BodyContainer.Active = false;
        MountNode?.Active = false;
    }

    public void EndTeleport()
    {
        BodyContainer.Active = true;
        BindParts();
        DisplayMount();
    }

    // Shadow

    public void CreateShadow()
    {
        if (IsShadow()) LoadProjector(EntityProjectorId.Shadow);
        else UnloadProjector(EntityProjectorId.Shadow);
    }

    protected virtual bool IsShadow() => true;
    protected virtual bool IsAlwaysFlying() => false;
}
