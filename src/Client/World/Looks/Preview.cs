namespace Talveria.Client.World;

/// <summary>Figures outside of the world: on the stage of character selection, or before a camera whose picture a window shows.</summary>
public static class Preview
{
    /// <summary>A dressed figure that stands at a node, in its layer. Destroy its node to take it away.</summary>
    public static WorldPlayer Create(CharacterClassData character, IEnumerable<EquipmentData> equipment, Node place)
    {
        var player = new WorldPlayer { IsPreview = true, IsVisible = true, ClassData = character };
        place.Add(new Node("Preview", player) { Layer = place.Layer });
        foreach (var data in equipment) player.CreateEquipment(data, all: true);
        player.LoadModel();
        player.PlayIdle();
        return player;
    }
}
