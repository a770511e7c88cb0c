/*
 * Ties the companion's component to its player and equipment data, which are both null until
 * SetPlayer assigns them together.
 */
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Client.Items;

/// <summary>The small companion of a player.</summary>
public sealed partial class TovraItem : Component
{
    public WorldPlayer? Player { get; private set; }
    public EquipmentData? Equipment { get; private set; }

    public void SetPlayer(WorldPlayer player, EquipmentData equipment) => (Player, Equipment) = (player, equipment);
}
