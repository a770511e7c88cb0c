namespace Talveria.Client.Map;

/// <summary>Chooses the music of the screens before the game. The last track goes on until the first map brings its own.</summary>
public sealed class GameMusic : Component
{
    protected override void OnCreate()
    {
        Listen(SceneLoader.OnLoadScene, HandleScene);
        Listen(WorldManager.OnLoadNewMapFinished, _ =>
        {
            // A map without sounds of its own would leave the last music playing.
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
