namespace Talveria.Client.World;

/// <summary>Creates player figures outside the world, for character selection and for windows that show a character.</summary>
public static class Preview
{
    /// <summary>Adds a figure with equipment below a node, in the same layer. Destroy its node to remove it.</summary>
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
