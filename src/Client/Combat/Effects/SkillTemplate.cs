using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>What the effect of a skill is attached to. The first three stay where they start.</summary>
public enum SKType { Projectile, Area, Target, Source, SourceRoot, RightHand, LeftHand }

/// <summary>Shows one use of a skill: spawns its effects, plays its sounds and despawns. Skills that need more override <see cref="Init"/>.</summary>
public class SkillTemplate : Component
{
    /// <summary>Above these levels of a summoner's book, some skills show more effects.</summary>
    protected const int GOOD_BOOK = 6, BEST_BOOK = 10;

    /// <summary>Degrees that roughly centre a fan, whose last shot is one step short of the edge.</summary>
    const float FAN_TURN = 8;

    LaunchSkillData _launch;
    double _end;

    public SKType Place { get; set; }

    /// <summary>Set for skills that the player's character launches twice, before and after the server's report. Only the first is shown.</summary>
    public bool CheckInitial { get; set; }

    /// <summary>The effect faces the target position.</summary>
    public bool FixDirection { get; set; } = true;

    /// <summary>The effect is rotated by its caster's direction.</summary>
    public bool FixRotation { get; set; }

    /// <summary>The effect faces the target position, but stays horizontal.</summary>
    public bool LookAtTarget { get; set; }

    /// <summary>Seconds of real time until the effect despawns; 0 means never by itself.</summary>
    public float Duration { get; set; } = 1;

    /// <summary>Seconds before <see cref="EffectAssets"/> are shown.</summary>
    public float SpawnTime { get; set; }
    public string[] EffectAssets { get; set; } = [];

    /// <summary>Plays a random one of the sounds below instead of all.</summary>
    public bool RandomStartClip { get; set; } = true;
    public string[] StartAudioClipAssets { get; set; } = [];

    // Null once the unit is gone.
    public WorldUnit? Source => _launch.SourceUnit.NullIfDestroyed();
    public WorldUnit? Target => _launch.TargetUnit.NullIfDestroyed();
    public Vector3 TargetLocation => _launch.TargetLocation;
    public bool Initial => _launch.Initial;
    protected ushort SkillId => _launch.SkillId;
    protected int Data => _launch.Data;

    bool Reparented => Place is SKType.RightHand or SKType.LeftHand;

    /// <summary>Whether to show effects at the caster. For the player's character, only the launch before the server's report does.</summary>
    protected bool ShowsCasterEffects => Source is { } source && (Initial || !source.IsMe);

    /// <summary>Whether to show effects on targets, which need the server's report.</summary>
    protected bool ShowsImpact => !Initial;

    protected Node? RightHand => Source?.GetBone(EquipmentType.WEAPON_01);
    protected Node? LeftHand => Source?.GetBone(EquipmentType.WEAPON_02);
    protected int BookLevel => Source?.GetBookLevel() ?? 0;

    /// <summary>False for the launch that <see cref="CheckInitial"/> hides.</summary>
    public bool IsInitialCheck() => !CheckInitial || Source is { } source && source.IsMe == Initial;

    internal void Run(LaunchSkillData launch)
    {
        _launch = launch;
        _end = Game.Clock.RealNow + Duration;
        if (Source is { } source) AttachAndTurn(source);
        PlayStartClip();
        // Init runs for every launch, and decides itself what to show.
        if (!IsInitialCheck()) Init();
        else if (SpawnTime > 0) Later(SpawnTime, Begin);
        else Begin();
    }

    void AttachAndTurn(WorldUnit source)
    {
        var parent = Place switch
        {
            SKType.Source => source.Node,
            SKType.SourceRoot => source.RootBone,
            SKType.RightHand => RightHand ?? source.RootBone,
            SKType.LeftHand => LeftHand ?? source.RootBone,
            _ => null,
        };
        if (parent is not null) Attach(Node, parent, Vector3.Zero, Vector3.Zero);
        if (FixDirection) Node.LookAt(TargetLocation);
        if (FixRotation) Node.Rotation *= YawRotation(source.Direction);
        if (LookAtTarget) Node.LookAt(TargetLocation with { Y = Node.Position.Y });
    }

    void PlayStartClip()
    {
        if (Source is null || StartAudioClipAssets is [] || !IsInitialCheck()) return;
        if (RandomStartClip) AudioManager.PlayClip(StartAudioClipAssets[Game.Random.Next(StartAudioClipAssets.Length)]);
        else
            foreach (var clip in StartAudioClipAssets) AudioManager.PlayClip(clip);
    }

    void Begin()
    {
        foreach (var asset in EffectAssets)
        {
            if (Reparented) Show(asset, new AsyncData { Parent = Node }, DropIfLate);
            else ShowHere(asset);
        }
        Init();

        // An effect that loads after the end would reappear when this node is reused.
        void DropIfLate(Node effect)
        {
            if (!IsOn) PoolManager.Despawn(effect);
        }
    }

    /// <summary>Shows what is special to the skill, after <see cref="EffectAssets"/>.</summary>
    protected virtual void Init() { }

    protected sealed override void OnUpdate()
    {
        if (Duration <= 0 || Game.Clock.RealNow < _end) return;
        // Child effects would reappear when this node is reused.
        for (var i = Node.Children.Count - 1; i >= 0; i--)
            if (Node.Children[i].Get<PoolReference>() is not null) PoolManager.Despawn(Node.Children[i]);
        PoolManager.Despawn(Node);
    }

    protected sealed override void OnDisable() => _launch = default;

    // Helpers for subclasses

    protected void ShowHere(string asset, Action<Node>? arrived = null) => ShowAt(asset, Node.Position, Node.Rotation, arrived);

    /// <summary>Shows an effect on the target when the server has reported the hit, unless the caster is gone.</summary>
    protected void ShowHit(string asset)
    {
        if (ShowsImpact && Source is not null) ShowOn(asset, Target?.Node);
    }

    /// <summary>The rotation of one shot in a fan of <paramref name="width"/> degrees around the effect's direction.</summary>
    protected Quaternion FanRotation(int number, int count, float width) => YawRotation(FAN_TURN - width / 2 + width * number / count) * Node.Rotation;

    protected void ShootFan(ushort skill, int count, float width, float longestDelay = 0)
    {
        if (Source is not { } source) return;
        for (var i = 0; i < count; i++)
            SkillProcessor.LaunchArrow(source, Target, source.Position, FanRotation(i, count, width), skill, longestDelay * Game.Random.NextSingle(), null);
    }

    /// <summary>Spawns a copy of the caster's weapon for some seconds, offset from this effect.</summary>
    protected void CopyWeapon(Vector3 offset, float seconds, Action<Node> arrived)
    {
        if (Source?.GetEquipmentData(EquipmentType.WEAPON_01) is not { } data) return;
        var position = Vector3.Transform(offset, Node.World);
        var rotation = Node.Rotation;
        ItemManager.BuildItem(data, copy =>
        {
            if (!IsOn || copy?.Get<Equipment>() is not { } weapon)
            {
                PoolManager.Despawn(copy);
                return;
            }
            weapon.Build(data, createEffects: false);
            weapon.SetRestoreOnEnable(false);
            copy.Position = position;
            copy.Rotation = rotation;
            arrived(copy);
            PoolManager.Despawn(copy, seconds);
        });
    }
}
