namespace Talveria.Client.World;

/// <summary>A player, a monster or an NPC.</summary>
public abstract partial class WorldUnit : ObjectBase
{
    public WorldPlayer? ToPlayer => this as WorldPlayer;
    public WorldCreature? ToCreature => this as WorldCreature;

    public int Level { get; internal set; }

    /// <summary>The index of the unit that this one attacked last.</summary>
    public uint LastTarget { get; internal set; } = uint.MaxValue;

    /// <summary>Creates the nodes for the body, the light that replaces it, and the collider.</summary>
    protected override void OnBuild()
    {
        BodyContainer = Node.Add(new Node("Body"));
        InitialSoul = Node.Add(new Node("Soul", CreateWisp()));
        Collider = Node.Add(new WorldObjectCollider(this));
    }

    /// <summary>A pale light about as tall as a person.</summary>
    static Emitter CreateWisp() => new()
    {
        Count = 12,
        Birth = 1.6f,
        Loop = true,
        Life = new(1.4f, 1.8f),
        Size = new(0.9f, 0.3f),
        Start = new(0.1f, 0.15f),
        Speed = new(0, 0.7f),
        Colors = [new(0xea, 0xd9, 0xb2), new(0xe6, 0xf2, 0xf0), new(0x8f, 0xc0, 0xd8)],
        Alphas = [0, 0.5f, 0],
        Blend = Blend.Add,
        Glow = 0.9f,
        Follow = true,
    };

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (!IsLive) return;
        UpdateAnimationState();
        if (IsMove) UpdateMovement();
    }

    protected override void FillNamePlate(Name3D plate)
    {
        plate.SetHP(HP);
        UpdateDisplayHP();
        plate.SetElementalAttribute(ElementalAttribute);
        plate.SetGuild(null, "");
    }

    public override float GetNameHeight() => GetHeight() + (IsUsingWing() ? 0.4f : 0);

    /// <summary>Whether the unit is an object, such as a ball, that can be attacked but shows no health.</summary>
    public bool IsInanimate { get; private set; }

    /// <summary>Shows the health of monsters and party members only.</summary>
    public void UpdateDisplayHP() => SetDisplayHP(Type == WorldObjectType.Creature && !IsInanimate || WorldCallbacks.IsPartyMember(ID));
}
