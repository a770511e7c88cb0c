namespace Talveria.Client.World;

/// <summary>The kinds of mounts.</summary>
public enum MountType : sbyte { None = -1, Common, Fenrir, Horse, Guardian, Tovra }

/// <summary>A mount's animation for its rider's action. Only horses have Stamp and Summon, and only the Fenrir has Plasma.</summary>
public enum MountMove { Stand, Walk, Flinch, Attack, Stamp, Summon, Plasma }
