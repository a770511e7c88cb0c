using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Names the map for a few seconds when the own character comes onto it.</summary>
sealed class MapSign : SceneSign
{
    const double STAYS = 4;

    [Stands(Dock.Headline)] static MapSign Sign() => new();

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(WorldManager.OnMapName, HandleMapName);
        Listen(UserManager.OnChangeMap, _ => Vanish());
        // The sign stands where the answer of an NPC will appear.
        Listen(NpcManager.OnNewTalk, Vanish);
    }

    void HandleMapName(string name) => Appear(name, default, STAYS);

    [Gallery]
    static MapSign Sample()
    {
        var sign = Game.Root.Add(new MapSign { Place = Place.On(Corner.Centre) });
        sign.HandleMapName("Ribwater");
        return sign;
    }
}
