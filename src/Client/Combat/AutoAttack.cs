/*
 * Holds whether the hunt is on; only this class sets it, and a restart clears it.
 */
using Talveria.Engine;

namespace Talveria.Client.Combat;

/// <summary>The character hunts by itself.</summary>
public static partial class AutoAttack
{
    static AutoAttack() => Game.OnRestart(static () => IsAutoAttack = false);

    public static bool IsAutoAttack { get; private set; }
}
