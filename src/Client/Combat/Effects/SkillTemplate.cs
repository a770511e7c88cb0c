using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillEffects;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>What the effect of a skill hangs on; the first three stay where they began.</summary>
public enum SKType { Projectile, Area, Target, Source, SourceRoot, RightHand, LeftHand }

/// <summary>Shows one use of a skill: it turns to its aim, sounds, brings its effects and ends. Skills that need more add to <see cref="Init"/>.</summary>
public class SkillTemplate : Component
{
    /// <summary>Levels of a summoner's book above which some skills show more.</summary>
    protected const int GOOD_BOOK = 6, BEST_BOOK = 10;

    /// <summary>A fan begins at its edge and stops a step short of the other; this brings it back to the middle.</summary>
    const float FAN_TURN = 8;

    LaunchSkillData _launch;
    double _end;

    public SKType Place { get; set; }

    /// <summary>Set for skills that the own character launches twice, as a guess and by the server: only the guess shows and sounds.</summary>
    public bool CheckInitial { get; set; }

    /// <summary>The effect looks at its aim.</summary>
    public bool FixDirection { get; set; } = true;

    /// <summary>The effect is turned by its caster's heading.</summary>
    public bool FixRotation { get; set; }

    /// <summary>The effect looks towards its aim, but stays level.</summary>
    public bool LookAtTarget { get; set; }

    /// <summary>Real seconds until the effect goes back to its pool; 0 leaves that to others.</summary>
    public float Duration { get; set; } = 1;

    /// <summary>Seconds before its effects show.</summary>
    public float SpawnTime { get; set; }
    public string[] EffectAssets { get; set; } = [];

    /// <summary>Only one of the sounds below is heard, chosen by chance.</summary>
    public bool RandomStartClip { get; set; } = true;
    public string[] StartAudioClipAssets { get; set; } = [];

    // Caster and target may be gone at any time.
    public WorldUnit? Source => _launch.SourceUnit.Live();
    public WorldUnit? Target => _launch.TargetUnit.Live();
    public Vector3 TargetLocation => _launch.TargetLocation;
    public bool Initial => _launch.Initial;
    protected int Data => _launch.Data;

    bool Reparented => Place is SKType.RightHand or SKType.LeftHand;

    /// <summary>What happens at the caster shows once, and for the own character without waiting.</summary>
    protected bool ShowsCaster => Source is { } source && (Initial || !source.IsMe);

    /// <summary>What happens to others waits for the server.</summary>
    protected bool ShowsImpact => !Initial;

    protected Node? RightHand => Source?.GetBone(EquipmentType.WEAPON_01);
    protected Node? LeftHand => Source?.GetBone(EquipmentType.WEAPON_02);
    protected int BookLevel => Source?.GetBookLevel() ?? 0;

    /// <summary>Whether this launch shows and sounds. With <see cref="CheckInitial"/>, one of the two launches does not.</summary>
    public bool IsInitialCheck() => !CheckInitial || Source is { } source && source.IsMe == Initial;

    internal void Run(LaunchSkillData launch)
    {
        _launch = launch;
        _end = Game.Clock.RealNow + Duration;
        if (Source is { } source) TakePlace(source);
        PlayStartClip();
        // The skill's own steps choose for themselves what each launch shows.
        if (!IsInitialCheck()) Init();
        else if (SpawnTime > 0) Later(SpawnTime, Begin);
        else Begin();
    }

    void TakePlace(WorldUnit source)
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
        if (FixRotation) Node.Rotation *= Heading(source.Direction);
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

        // A part that arrives after the end would come back with the next use.
        void DropIfLate(Node effect)
        {
            if (!IsOn) PoolManager.Despawn(effect);
        }
    }

    /// <summary>The skill's own steps, after the effects that every template can name.</summary>
    protected virtual void Init() { }

    protected sealed override void OnUpdate()
    {
        if (Duration <= 0 || Game.Clock.RealNow < _end) return;
        // Effects that still hang below would come back with the next use.
        for (var i = Node.Children.Count - 1; i >= 0; i--)
            if (Node.Children[i].Get<PoolReference>() is not null) PoolManager.Despawn(Node.Children[i]);
        PoolManager.Despawn(Node);
    }

    protected sealed override void OnDisable() => _launch = default;

    // Moves

    protected void ShowHere(string asset, Action<Node>? arrived = null) => ShowAt(asset, Node.Position, Node.Rotation, arrived);

    /// <summary>Shows a burst on the victim, once the server has reported the hit. A caster who has gone meanwhile hits nobody.</summary>
    protected void ShowHit(string asset)
    {
        if (ShowsImpact && Source is not null) ShowOn(asset, Target?.Node);
    }

    /// <summary>One of several headings that fan out over so many degrees around the effect's own.</summary>
    protected Quaternion Fan(int number, int count, float width) => Heading(FAN_TURN - width / 2 + width * number / count) * Node.Rotation;

    protected void ShootFan(ushort skill, int count, float width, float longestDelay = 0)
    {
        if (Source is not { } source) return;
        for (var i = 0; i < count; i++)
            SkillProcessor.LaunchArrow(source, Target, source.Position, Fan(i, count, width), skill, longestDelay * Game.Random.NextSingle(), null);
    }

    /// <summary>Brings a copy of the caster's weapon for some seconds, offset from this effect.</summary>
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
