namespace Talveria.Client.World;

/// <summary>What carries a unit.</summary>
public enum MountType : sbyte { None = -1, Common, Fenrir, Horse, Guardian, Tovra }

/// <summary>How a mount takes part in what its rider does. Only horses stamp and summon, and only one kind spits plasma.</summary>
public enum MountMove { Stand, Walk, Flinch, Attack, Stamp, Summon, Plasma }
