using Talveria.Engine;

namespace Talveria.Client.World;

/// <summary>A living thing: a player, a monster, someone who stands in town.</summary>
public abstract partial class WorldUnit : ObjectBase
{
    public WorldPlayer? ToPlayer => this as WorldPlayer;
    public WorldCreature? ToCreature => this as WorldCreature;

    public int Level { get; internal set; }

    /// <summary>The unit that it attacked last.</summary>
    public uint LastTarget { get; internal set; } = uint.MaxValue;

    /// <summary>The nodes of a unit: its body, and what stands in for it while the model is not shown.</summary>
    protected override void OnBuild()
    {
        BodyContainer = Node.Add(new Node("Body"));
        InitialSoul = Node.Add(new Node("Soul"));
        Collider = Node.Add(new WorldObjectCollider(this));
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (!IsLive) return;
        UpdateAnimationState();
        if (IsMove) UpdateMovement();
    }

    protected override void FillPlate(Name3D plate)
    {
        plate.SetHP(HP);
        UpdateDisplayHP();
        plate.SetElementalAttribute(ElementalAttribute);
        plate.SetGuild(null, "");
    }

    /// <summary>One sees the health of monsters, and of those in one's own party.</summary>
    public void UpdateDisplayHP() => SetDisplayHP(Type == WorldObjectType.Creature || WorldQuestions.IsPartyMember(ID));
}
