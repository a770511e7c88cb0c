namespace Talveria.Client.Combat;

/// <summary>The character hunts by itself.</summary>
public static partial class AutoAttack
{
    static AutoAttack() => Game.OnRestart(static () => IsAutoAttack = false);

    public static bool IsAutoAttack { get; private set; }

    /// <summary>It may drink the best potions too.</summary>
    public static bool UseEliteHP { get; set; }
    public static bool UseEliteMP { get; set; }
}
