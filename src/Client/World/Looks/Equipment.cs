using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The animations of an item. Equip plays when the item is put on.</summary>
public enum EquipmentAnimationState { Idle, Move, Attack, Equip }

/// <summary>Applies an item's level, colours and effects to its model.</summary>
public sealed class Equipment : Component
{
    static readonly int s_idle = AnimationState.HashOf("Idle"), s_move = AnimationState.HashOf("Move"), s_attack = AnimationState.HashOf("Attack"),
        s_equip = AnimationState.HashOf("Equip"), s_safe = AnimationState.HashOf("Safe"), s_battle = AnimationState.HashOf("Battle");

    readonly SpawnedObject _illusion = new();
    readonly List<SpawnedObject> _effects = [];

    bool _restoreOnEnable = true;

    Color? _color;

    public EquipmentData? Data { get; private set; }
    public ushort Id => Data?.Id ?? Item.Empty;

    protected override void OnCreate() => Own(_illusion);

    /// <summary>Makes the model look like an item, and removes the looks of the last one.</summary>
    public void Build(EquipmentData data, bool createEffects)
    {
        ClearLooks();
        Data = data;
        _restoreOnEnable = true;
        _color = null;
        _floating = null;
        Node.Get<Animator>()?.Speed = GameDefines.COMMON_ANIMATION_SPEED;
        ApplyLooks(data, createEffects);
    }

    /// <summary>Clears the item before the model returns to its pool. Otherwise the next wearer would get its effects.</summary>
    public void Remove()
    {
        ClearLooks();
        Data = null;
        _floating = null;
    }

    /// <summary>Whether the looks return when the model is enabled again. Off for thrown copies, because <see cref="Remove"/> is never called for them.</summary>
    public void SetRestoreOnEnable(bool value) => _restoreOnEnable = value;

    protected override void OnEnable()
    {
        if (_restoreOnEnable && Data is { } data) ApplyLooks(data, createEffects: true);
    }

    protected override void OnDisable() => ClearLooks();

    void ApplyLooks(EquipmentData data, bool createEffects)
    {
        foreach (var model in Node.All<Model>()) Paint(model, data);
        if (_color is { } color) SetColor(color);
        if (data.HasFlag(EquipmentChainedFlag.ILLUSION))
            _illusion.Load(AssetBundleID.EFFECT, "IllusionWeapon", new AsyncData { Parent = Node }, FitToModel);
        if (createEffects) CreateEffects();
    }

    /// <summary>Fits an effect to the size of the model.</summary>
    void FitToModel(Node effect)
    {
        if (Node.GetBelow<Model>() is not { Asset: { } asset } model) return;
        model.Attach(effect, ((asset.Min + asset.Max) / 2) with { Y = asset.Min.Y });
        foreach (var emitter in effect.All<Emitter>()) emitter.Box = asset.Max - asset.Min;
    }

    void ClearLooks()
    {
        if (Data is null) return;
        _illusion.Clear();
        RemoveEffects();
        foreach (var model in Node.All<Model>())
            for (var i = 0; i < model.MaterialCount; i++) model.SetMaterial(i, null);
    }

    // Materials

    static void Paint(Model model, EquipmentData data)
    {
        var isAncient = data.HasFlag(EquipmentChainedFlag.ANCIENT);
        var isExcellent = !isAncient && data.HasFlag(EquipmentChainedFlag.EXCELLENT);
        for (var i = 0; i < model.MaterialCount; i++)
        {
            var material = model.MaterialAt(i);
            if (data.HasFlag(EquipmentChainedFlag.ADDITIVE)) material.ShaderName = "Shaders/ShaderLevel_Additive";
            material.Set("_Level", data.Level);
            material.Set("_MaxLevelSetUpgrade", ItemDefine.MAX_LEVEL);
            material.Set("_isAncient", isAncient ? 1 : 0);
            material.Set("_isExcelent", isExcellent ? 1 : 0);
            material.Set("_isNormal", isAncient || isExcellent ? 0 : 1);
        }
        // Colours for all materials go first, because those for single materials replace them.
        foreach (var color in data.ShaderData)
            if (color.MeshIndex == EquipmentShaderData.ALL_MESHES)
                for (var i = 0; i < model.MaterialCount; i++) model.MaterialAt(i).Set("_Color", new Color(color.R, color.G, color.B));
        foreach (var color in data.ShaderData)
        {
            if (color.MeshIndex == EquipmentShaderData.ALL_MESHES || color.MeshIndex >= model.MaterialCount) continue;
            // Black means the material's own colour.
            var isBlack = (color.R, color.G, color.B) == default;
            model.MaterialAt(color.MeshIndex).Set("_Color", isBlack ? Color.White : new Color(color.R, color.G, color.B));
        }
    }

    /// <summary>Colours the wings of killers red.</summary>
    public void SetPKColor(byte level) => SetColor(level is >= PKLevelType.KILLER and not PKLevelType.UNKNOWN ? new(255, 0, 0) : Color.White);

    public void SetColor(Color color)
    {
        _color = color;
        foreach (var model in Node.All<Model>())
            for (var i = 0; i < model.MaterialCount; i++) model.MaterialAt(i).Set("_BaseColor", color);
    }

    // Effects on parts of the model, from the ItemEffect table

    public void CreateEffects()
    {
        // The model may have been attached to its wearer's bones after the illusion was loaded.
        if (_illusion.Node.NullIfDestroyed() is { } illusion) FitToModel(illusion);
        if (!EquipmentManager.IsVisualEffect || _effects.Count > 0 || Data is null || DatabaseManager.GetItemEffect(Id) is not { } effects) return;
        // Find all parts first. Otherwise an effect that is already attached would count as a part, and get effects itself.
        var parts = new List<(Node Part, string Asset)>();
        foreach (var effect in effects)
            foreach (var part in PartsOf(effect.Id, withAllBelow: effect.ToChild == 1)) parts.Add((part, effect.Effect));
        foreach (var (part, asset) in parts)
        {
            var effect = new SpawnedObject();
            _effects.Add(effect);
            effect.Load(AssetBundleID.EFFECT_ITEM, asset, new AsyncData { Parent = part });
        }
    }

    List<Node> PartsOf(string name, bool withAllBelow)
    {
        var part = Node.Name == name ? Node : Node.Get<Model>()?.Bone(name) ?? Node.Find(name);
        if (part is null) return [];
        return withAllBelow ? Model.DescendantsAndSelf(part) : [part];
    }

    public void RemoveEffects()
    {
        foreach (var effect in _effects) effect.Clear();
        _effects.Clear();
    }

    // Movement

    public void PlayAnimation(EquipmentAnimationState state, bool isSafe, float speed)
    {
        if (state == EquipmentAnimationState.Attack && Data?.Kind2 is ItemKind2.CROSSBOW or ItemKind2.BOW)
            AudioManager.PlayClip(Data.Kind2 == ItemKind2.BOW ? "Bow" : "Crossbow");
        var hash = state switch
        {
            EquipmentAnimationState.Idle when Data?.Kind2 == ItemKind2.MAGIC_BOOK => isSafe ? s_safe : s_battle,
            EquipmentAnimationState.Idle => s_idle,
            EquipmentAnimationState.Move => s_move,
            EquipmentAnimationState.Attack => s_attack,
            _ => s_equip,
        };
        if (Node.Get<Animator>() is not { } animator || animator.State == hash || !animator.Play(hash)) return;
        animator.Speed = speed;
    }

    /// <summary>How an item that is not held, such as a magic book, floats near a bone of its wearer.</summary>
    /// <param name="Slack">The distance from which the item follows.</param>
    /// <param name="IsElastic">Whether the item follows faster from farther away.</param>
    readonly record struct Floating(WorldUnit Wearer, Node Part, Vector3 Offset, float Slack, float Speed, bool IsElastic);

    Floating? _floating;

    /// <summary>Lets the item float near a bone of its wearer.</summary>
    /// <param name="offset">x and y are the offset from that bone, z is the distance from which the item follows.</param>
    public void SetFollowTarget(WorldUnit wearer, Node target, Vector3 offset, float speed, bool isElastic, bool instant)
    {
        var place = offset with { Z = 0 };
        _floating = new(wearer, target, place, offset.Z, speed, isElastic);
        if (instant) Node.Position = target.Position + place;
    }

    protected override void OnLateUpdate()
    {
        if (_floating is not { } floating || floating.Part.IsDestroyed || floating.Wearer.IsDestroyed) return;
        // The item faces its wearer, like an open book.
        Node.Yaw = floating.Wearer.Node.Yaw - 180;
        var place = floating.Part.Position + floating.Offset;
        var distance = WorldData.Distance2(Node.Position, place);
        if (distance <= floating.Slack) return;
        ObjectUtil.Approach(Node, place, floating.Speed * (float)Game.Clock.Delta * (floating.IsElastic ? distance : 1));
    }
}
