namespace Talveria.Client.Startup;

/// <summary>The first scene. It loads the next one at once, and handles the consent that a publisher's SDK may ask for.</summary>
public sealed class PrivacyScene : Component
{
    protected override void OnCreate()
    {
        Listen(Channels.TreloSDK.Privacy, HandleTreloSDKPrivacy);
        Listen(Channels.PalluSDK.Privacy, HandleTreloSDKPrivacy);
        // PalluSDK.Init matters only at the login.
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
        // The SDK has failed to start, so it is started again.
        else ExternalSDKWrapper.Init();
    }
}
