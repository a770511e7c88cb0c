namespace Talveria.Client.Startup;

/// <summary>The first scene, which goes straight on. A publisher's program may ask the player for consent meanwhile.</summary>
public sealed class PrivacyScene : Component
{
    protected override void OnCreate()
    {
        Listen(Channels.TreloSDK.Privacy, HandleTreloSDKPrivacy);
        Listen(Channels.PalluSDK.Privacy, HandleTreloSDKPrivacy);
        // Whether the second program is ready matters only at the login.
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
        // The program has failed, and gets another try.
        else ExternalSDKWrapper.Init();
    }
}
