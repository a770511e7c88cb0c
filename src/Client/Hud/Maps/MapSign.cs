using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Shows the map's name for a few seconds when the server sends it.</summary>
sealed class MapSign : SceneMessage
{
    const double SECONDS = 4;

    [InGameplayScene(Dock.Headline)] static MapSign Sign() => new();

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(WorldManager.OnMapName, HandleMapName);
        Listen(UserManager.OnChangeMap, _ => Vanish());
        // The NPC's answer would overlap the sign.
        Listen(NpcManager.OnNewTalk, Vanish);
    }

    void HandleMapName(string name) => Appear(name, default, SECONDS);

    [Gallery]
    static MapSign Sample()
    {
        var sign = Game.Root.Add(new MapSign { Place = Place.On(Corner.Centre) });
        sign.HandleMapName("Ribwater");
        return sign;
    }
}
