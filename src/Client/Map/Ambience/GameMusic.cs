namespace Talveria.Client.Map;

/// <summary>Plays the music of the login and character screens. The last track continues until the first map starts its own.</summary>
public sealed class GameMusic : Component
{
    protected override void OnCreate()
    {
        Listen(SceneLoader.OnLoadScene, HandleScene);
        Listen(WorldManager.OnLoadNewMapFinished, _ =>
        {
            // A map without a MapSoundManager starts no music, which would leave the last track playing.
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
