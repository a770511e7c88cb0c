namespace Talveria.Client.Map;

/// <summary>Chooses the music of the screens before the game. In the game the maps choose it; until the first one is there the last piece goes on.</summary>
public sealed class GameMusic : Component
{
    protected override void OnCreate()
    {
        Listen(SceneLoader.OnLoadScene, HandleScene);
        Listen(WorldManager.OnLoadNewMapFinished, _ =>
        {
            if (WorldManager.GetMapSound() is null) AudioManager.PlayMusic("");
        });
    }

    static void HandleScene(SceneID scene)
    {
        if (scene == SceneID.Gameplay) return;
        var edition = SceneLoader.TenantDatabase;
        AudioManager.PlayMusic(scene switch
        {
            SceneID.Login => edition.LoginAudioClip,
            SceneID.CharacterSelect => edition.CharacterSelectAudioClip,
            SceneID.CharacterCreate => edition.CharacterCreateAudioClip,
            _ => "",
        });
    }
}
