namespace Talveria.Client.World;

/// <summary>Models of items that nobody wears, such as the copy of a weapon that a skill throws.</summary>
public static class ItemManager
{
    /// <summary>Brings the model, or null if there is none. The caller builds it and hands it back to its pool. Without a record nothing happens.</summary>
    public static void BuildItem(EquipmentData? data, Action<Node?> arrived)
    {
        if (data is not null) RCManagerAsync.LoadSceneObjectAsset(data.Bundle, data.ModelName, arrived: arrived);
    }
}
