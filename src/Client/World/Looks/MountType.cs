namespace Talveria.Client.World;

/// <summary>What carries a unit.</summary>
public enum MountType : sbyte { None = -1, Common, Fenrir, Horse, Guardian, Tovra }
