using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>What a worn thing does while its wearer stands, walks, strikes, or has just put it on.</summary>
public enum EquipmentAnimationState { Idle, Move, Attack, Equip }

/// <summary>Makes the model of a worn thing look like the item that the server described.</summary>
public sealed partial class Equipment : Component
{
    static readonly int s_idle = AnimationState.HashOf("Idle"), s_move = AnimationState.HashOf("Move"), s_attack = AnimationState.HashOf("Attack"),
        s_equip = AnimationState.HashOf("Equip"), s_safe = AnimationState.HashOf("Safe"), s_battle = AnimationState.HashOf("Battle");

    readonly Spawned _illusion = new();
    readonly List<Spawned> _effects = [];

    public EquipmentData? Data { get; private set; }
    public ushort Id => Data?.Id ?? ushort.MaxValue;

    protected override void OnCreate() => Own(_illusion);

    /// <summary>Applies level, colours and effects of an item.</summary>
    public void Build(EquipmentData data)
    {
        if (Data is not null) Restore();
        Data = data;
        Node.Get<Animator>()?.Speed = GameDefines.COMMON_ANIMATION_SPEED;
        foreach (var model in Node.All<Model>()) Paint(model, data);
        if (data.HasFlag(EquipmentChainedFlag.ILLUSION)) _illusion.Want(AssetBundleID.EFFECT, "IllusionWeapon", new AsyncData { Parent = Node });
        else _illusion.Clear();
        CreateEffects();
    }

    /// <summary>Its pool gets it back as it was.</summary>
    protected override void OnDisable()
    {
        (_target, _wearer) = (null, null);
        _illusion.Clear();
        RemoveEffects();
        Restore();
    }

    // Materials

    static void Paint(Model model, EquipmentData data)
    {
        for (var i = 0; i < model.MaterialCount; i++)
        {
            var material = model.MaterialAt(i);
            material.Set("_Level", data.Level);
            material.Set("_MaxLevelSetUpgrade", ItemDefine.MAX_LEVEL);
            material.Set("_isAncient", data.HasFlag(EquipmentChainedFlag.ANCIENT) ? 1 : 0);
            material.Set("_isExcelent", data.HasFlag(EquipmentChainedFlag.EXCELLENT) ? 1 : 0);
        }
        // First what colours all, then single materials, for which black means their own colour.
        foreach (var color in data.ShaderData)
            if (color.MeshIndex == byte.MaxValue)
                for (var i = 0; i < model.MaterialCount; i++) model.MaterialAt(i).Set("_Color", new Color(color.R, color.G, color.B));
        foreach (var color in data.ShaderData)
            if (color.MeshIndex < model.MaterialCount)
                model.MaterialAt(color.MeshIndex).Set("_Color", (color.R, color.G, color.B) == default ? Color.White : new Color(color.R, color.G, color.B));
    }

    void Restore()
    {
        foreach (var model in Node.All<Model>())
            for (var i = 0; i < model.MaterialCount; i++) model.SetMaterial(i, null);
    }

    /// <summary>Wings of killers are red. 255 is nobody's level.</summary>
    public void SetPKColor(byte level) => SetColor(level is >= 5 and < 255 ? new(255, 0, 0) : Color.White);

    public void SetColor(Color color)
    {
        foreach (var model in Node.All<Model>())
            for (var i = 0; i < model.MaterialCount; i++) model.MaterialAt(i).Set("_BaseColor", color);
    }

    // Effects on parts of the model, by the tables of the game

    public void CreateEffects()
    {
        if (!EquipmentManager.IsVisualEffect || _effects.Count > 0 || Data is null || DatabaseManager.GetItemEffect(Id) is not { } effects) return;
        foreach (var effect in effects)
            if ((Node.Name == effect.Id ? Node : Node.Find(effect.Id) ?? Node.Get<Model>()?.Bone(effect.Id)) is { } part) CreateEffect(part, effect.Effect, effect.ToChild == 1);
    }

    void CreateEffect(Node part, string asset, bool below)
    {
        if (below)
            foreach (var child in part.Children.ToArray()) CreateEffect(child, asset, below);
        var effect = new Spawned();
        _effects.Add(effect);
        effect.Want(AssetBundleID.EFFECT_ITEM, asset, new AsyncData { Parent = part });
    }

    public void RemoveEffects()
    {
        foreach (var effect in _effects) effect.Clear();
        _effects.Clear();
    }

    // Movement

    public void PlayAnimation(EquipmentAnimationState state, bool isSafe, float speed)
    {
        if (state == EquipmentAnimationState.Attack && Data?.Kind2 is ItemKind2.CROSSBOW or ItemKind2.BOW) AudioManager.PlayClip(Data.Kind2 == ItemKind2.BOW ? "Bow" : "Crossbow");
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

    Node? _target;
    WorldUnit? _wearer;
    Vector3 _offset;
    float _speed, _distance;
    bool _isHasty;

    /// <summary>Lets it float near a part of its wearer.</summary>
    /// <param name="offset">z says how far it may stay behind.</param>
    /// <param name="isHasty">The farther it is, the faster it follows.</param>
    public void SetFollowTarget(WorldUnit wearer, Node target, Vector3 offset, float speed, bool isHasty, bool instant)
    {
        (_wearer, _target, _speed, _isHasty) = (wearer, target, speed, isHasty);
        (_offset, _distance) = (offset with { Z = 0 }, offset.Z);
        if (instant) Node.Position = target.Position + _offset;
    }

    protected override void OnLateUpdate()
    {
        if (_target.Live() is not { } target || _wearer.Live() is not { } wearer) return;
        Node.Yaw = wearer.Node.Yaw - 180;
        var place = target.Position + _offset;
        var distance = WorldData.Distance2(Node.Position, place);
        if (distance <= _distance) return;
        var step = _speed * (float)Game.Clock.Delta * (_isHasty ? distance : 1);
        var way = place - Node.Position;
        Node.Position = way.Length() <= step ? place : Node.Position + Vector3.Normalize(way) * step;
    }
}
