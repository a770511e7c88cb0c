namespace Talveria.Client.World;

/// <summary>What carries a unit.</summary>
public enum MountType : byte { None, Fenrir, Horse, Guardian, Tovra }
