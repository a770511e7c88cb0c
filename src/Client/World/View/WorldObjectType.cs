namespace Talveria.Client.World;

/// <summary>The kinds of objects in the world.</summary>
public enum WorldObjectType : byte
{
    None,
    Player,
    Creature,
    NPC,
    Item,

    /// <summary>Has no name and takes no click.</summary>
    Object,

    /// <summary>Has no name, takes no click and casts no shadow.</summary>
    Misc,
}

/// <summary>The marks that lie on the ground below a unit; each is the name of its template.</summary>
public enum EntityProjectorId { Shadow, Target, PvP }
