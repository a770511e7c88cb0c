namespace Talveria.Client.World;

/// <summary>The kinds of objects in the world.</summary>
public enum WorldObjectType : byte
{
    None,
    Player,
    Creature,
    NPC,
    Item,

    /// <summary>Has no name and cannot be clicked.</summary>
    Object,

    /// <summary>Has no name, cannot be clicked and casts no shadow.</summary>
    Misc,
}

/// <summary>The ground marks of a unit. Each name is also the name of a template.</summary>
public enum EntityProjectorId { Shadow, Target, PvP }
