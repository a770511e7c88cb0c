namespace Talveria.Client.Startup;

/// <summary>The first scene. A publisher's program may ask the player for consent here; without one it goes straight on.</summary>
public sealed class PrivacyScene : Component
{
    protected override void OnCreate() => SceneLoader.LoadScene(SceneID.Update);
}
