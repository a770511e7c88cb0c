namespace Talveria.Client.World;

/// <summary>
/// The looks of a unit. People share one skeleton and wear parts of bodies and gear on it; other creatures are one model.
/// Each part has its own place, in which only the last wish counts, so everything may arrive late and in any order.
/// </summary>
partial class WorldUnit
{
    protected const ushort NO_MODEL = ushort.MaxValue;

    readonly Spawned _skeletonModel = new(), _bodyModel = new();

    // The parts of the body that show where nothing is worn, by equipment slot.
    readonly Spawned[] _skin = [.. Enumerable.Range(0, EquipmentType.BOOTS + 1).Select(static _ => new Spawned())];

    BoneReference? _skeleton;
    BoneStorage? _bones;
    Animator? _animator;

    /// <summary>Moves the beast in whose shape a player goes.</summary>
    Animator? _shapeAnimator;
    bool _isModelNew;

    protected Node BodyContainer { get; private set; } = null!;

    /// <summary>A pale light in place of the model, while that is not shown.</summary>
    protected Node InitialSoul { get; private set; } = null!;

    /// <summary>Whether the unit is shown with its full model.</summary>
    public bool IsVisible { get; set; }

    public CharacterClassData ClassData { get; set; }

    /// <summary>The unit is built like a player, and wears what players wear.</summary>
    protected bool UsesPlayerSkeleton { get; set; }

    /// <summary>Whether all parts of the unit have come that can be had.</summary>
    public bool IsWhole => !((Spawned[])[_skeletonModel, _bodyModel, .. _skin, .. _items]).Any(static part => part.IsAwaited);

    public ushort BodyModelId { get; private set; } = NO_MODEL;
    public byte BodyModelVersion { get; private set; }

    /// <summary>The model of the unit's body, without what it wears.</summary>
    protected Model? Figure => (_bodyModel.Node ?? _skeletonModel.Node).Live()?.Get<Model>();

    AsyncData InBody => new() { Parent = BodyContainer };

    protected override void OnEnable()
    {
        BindParts();
        PlayIdle();
    }

    /// <summary>Everything that the unit wore or shone with goes back to its pool.</summary>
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

    /// <summary>Chooses the model of the body. The game's table may put that of another creature in its place.</summary>
    public void SetBodyModel(ushort id, byte version)
    {
        BodyModelId = MonsterManager.GetModel(id);
        BodyModelVersion = version;
    }

    public void TakeBodyOf(WorldUnit other)
    {
        BodyModelId = other.BodyModelId;
        BodyModelVersion = other.BodyModelVersion;
    }

    /// <summary>Brings what is missing of the model and lets go what is no longer wanted. Each large part that arrives calls this again.</summary>
    public void LoadModel()
    {
        if (!IsVisible)
        {
            UnloadModel();
            UnloadMount();
            return;
        }
        LoadMount();
        if (UsesPlayerSkeleton) _skeletonModel.Want(AssetBundleID.PLAYER, "player", InBody, SetSkeleton);
        else if (_skeleton is not null) UnloadModel();

        if (BodyModelId != NO_MODEL)
        {
            var bundle = AssetBundleID.GetMonsterBundle(BodyModelId, BodyModelVersion);
            _bodyModel.Want(bundle, $"Monster{BodyModelId}", InBody, SetBody);
        }
        else if (UsesPlayerSkeleton)
        {
            _bodyModel.Clear();
            _shapeAnimator = null;
        }
        else
        {
            // Some creatures are only a name and a place.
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
        // Nothing can be worn without bones, so the next call asks for the skeleton again.
        if (_skeleton is null) _skeletonModel.Clear();
        else Animate(skeleton);
    }

    void SetBody(Node body)
    {
        if (UsesPlayerSkeleton)
        {
            Reshape(body);
            LoadModel();
        }
        else Animate(body);
        IsLifeless = body.Get<Lifeless>() is not null;
        if (IsLifeless) UpdateDisplayHP();
        UpdateBodyElementalMaterial();
    }

    /// <summary>People of other shapes move with the player's skeleton, beasts by themselves.</summary>
    void Reshape(Node body)
    {
        var model = body.Get<Model>();
        var isBeast = model?.Asset is { } shape && _skeleton?.Model?.Asset is { } skeleton && !shape.Fits(skeleton);
        _shapeAnimator = isBeast ? model?.Animator : null;
        BindPart(body);
        PlayLastAnimation();
    }

    void Animate(Node model)
    {
        Join(model, this is WorldPlayer { IsPreview: true });
        _bones = model.GetOrAdd<BoneStorage>();
        _animator = model.Get<Model>()?.Animator;
        RootBone = model;
        _isModelNew = true;
        // The gear on the bones of the last body went away with it, so all of it is loaded anew.
        for (var slot = 0; slot < SLOTS; slot++) UnloadEquipment(slot);
        BindParts();
        PlayLastAnimation();
        LoadModel();
    }

    /// <summary>Shows a part in the layer of its unit.</summary>
    /// <param name="hasBlob">A dark spot lies below the part. Units in the world have a mark for that, which the player can switch off.</param>
    void Join(Node part, bool hasBlob = false)
    {
        part.Layer = Node.Layer;
        part.Get<Model>()?.HasBlob = hasBlob;
    }

    /// <summary>Lets a part move with the skeleton.</summary>
    void BindPart(Node part)
    {
        Join(part);
        if (UsesPlayerSkeleton && (_shapeAnimator is null || part != _bodyModel.Node)) part.GetOrAdd<BoneRemap>().RemapBones(_skeleton);
    }

    /// <summary>Parts that were hidden have forgotten their skeleton and their looks.</summary>
    void BindParts()
    {
        if (_bones is null) return;
        if (_bodyModel.Node is { } body && UsesPlayerSkeleton) Reshape(body);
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

    /// <summary>The bone on which things of an equipment slot hang.</summary>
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

    /// <summary>The unit vanishes on its way through the air.</summary>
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
