using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>How a unit gets about, by the map and by what carries it.</summary>
partial class WorldUnit
{
    public bool IsFlying => WorldData.IsFlyZone() || IsUsingWing();
    public bool IsSwiming => WorldData.IsSwimZone() && !IsFlying && !IsMount() && !WorldManager.IsSafeZone(Position.X, Position.Z);

    public MovementSound GetMovementSound() => this switch
    {
        { IsSwiming: true } => MovementSound.pSwim,
        { IsFlying: true } => MovementSound.None,
        _ when GetMountType() is var mount and not (MountType.None or MountType.Common) =>
            mount == MountType.Horse ? MovementSound.pHorseStep1 : MovementSound.pWRun01,
        _ when !WorldManager.IsGrassFloor(Position.X, Position.Z) => MovementSound.pWalkSoil,
        _ => WorldData.IsSnowFloor() ? MovementSound.pWalkSnow : MovementSound.pWalkGrass,
    };
}
