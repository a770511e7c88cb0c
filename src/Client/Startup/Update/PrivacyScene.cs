namespace Talveria.Client.Startup;

/// <summary>The first scene. A publisher's program may ask the player for consent here; without one it goes straight on.</summary>
public sealed class PrivacyScene : Component
{
    protected override void OnCreate()
    {
        Listen(Channels.TreloSDK.Privacy, HandleTreloSDKPrivacy);
        Listen(Channels.PalluSDK.Privacy, HandleTreloSDKPrivacy);
        Listen(Channels.TreloSDK.Init, HandleTreloSDKInit);
        Init();
    }

    static void Init() => SceneLoader.LoadScene(SceneID.Update);

    static void HandleTreloSDKPrivacy(bool value)
    {
        if (!value)
        {
            AppHelper.Quit();
            return;
        }
        Log.Write($"Handle Privacy {value}");
        SettingsManager.Change(SettingId.Privacy, true);
        Init();
    }

    static void HandleTreloSDKInit(bool value)
    {
        if (value) Init();
        else ExternalSDKWrapper.Init();
    }
}
