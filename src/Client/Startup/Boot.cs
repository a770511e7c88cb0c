using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>The one place that knows in which order the managers wake.</summary>
public static class Boot
{
    /// <summary>Runs once the texts and tables are loaded.</summary>
    public static void Init()
    {
        NamePlate.Init();
        WorldManager.Init();
        ViewportManager.Init();
        EquipmentManager.Init();
        UserManager.Init();
        CharacterManager.Init();
    }
}
