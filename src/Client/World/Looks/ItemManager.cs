namespace Talveria.Client.World;

/// <summary>Loads item models that belong to no unit, such as the copy of a weapon that a skill throws.</summary>
public static class ItemManager
{
    /// <summary>Loads a model and passes it on, or null if there is none. The caller builds it and returns it to its pool.</summary>
    public static void BuildItem(EquipmentData? data, Action<Node?> arrived)
    {
        if (data is not null) RCManagerAsync.LoadSceneObjectAsset(data.Bundle, data.ModelName, arrived: arrived);
    }
}
