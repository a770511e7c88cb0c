/*
 * Works out flying, swimming and the movement sound from the zone, wings, mount and position on
 * every read, so no result is stored that could go stale.
 */
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Whether a unit flies or swims, and the sound of its movement.</summary>
partial class WorldUnit
{
    public bool IsFlying => WorldData.IsFlyZone() || IsUsingWing();
    public bool IsSwiming => WorldData.IsSwimZone() && !IsFlying && !IsMount() && !WorldManager.IsSafeZone(Position.X, Position.Z);

    public MovementSound GetMovementSound()
    {
        if (IsSwiming) return MovementSound.pSwim;
        // Flying is tested before the mount, so a horse in a fly zone makes no sound.
        if (IsFlying) return MovementSound.None;
        var mount = GetMountType();
        if (mount == MountType.Horse) return MovementSound.pHorseStep1;
        if (mount is not (MountType.None or MountType.Common)) return MovementSound.pWRun01;
        if (!WorldManager.IsGrassFloor(Position.X, Position.Z)) return MovementSound.pWalkSoil;
        return WorldData.IsSnowFloor() ? MovementSound.pWalkSnow : MovementSound.pWalkGrass;
    }
}
