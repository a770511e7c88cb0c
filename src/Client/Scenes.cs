using Talveria.Client.Commerce;
using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client;

/// <summary>The components of each scene, in the order in which they are created.</summary>
public static class Scenes
{
    /// <summary>Creates the components that persist across scenes, then loads the first scene.</summary>
    public static void Begin(SceneID first = SceneID.Privacy)
    {
        RegisteredMethods.Prepare();
        Put(Game.Persistent, new GlobalSettings(), new AudioPlayer(), new StepSounds(), new GameMusic(), new ConnectServerService(),
            new DeepLinks(), new ScreenshotSimple(), new RateAppManager(), new MirelSDK(), new TreloSDKEvents(), new PalluSDKEvents(),
            new SceneTransition(Create));
        SceneLoader.LoadScene(first);
    }

    public static Node Create(SceneID scene)
    {
        var node = Put(new Node($"{scene}"), Parts(scene));
        if (scene == SceneID.Gameplay) node.Add(CameraRig.Create());
        return node;
    }

    static Component[] Parts(SceneID scene) => scene switch
    {
        SceneID.Privacy => [new Entry(scene), new PrivacyScene()],
        SceneID.Update => UpdateScene(),
        SceneID.ServerSelect => ServerScene(),
        SceneID.Login => LoginScene(),
        SceneID.CharacterSelect => CharacterScene(scene, static figure => new Qel_CharacterSelect(figure)),
        SceneID.CharacterCreate => CharacterScene(scene, static figure => new Qel_CharacterCreate(figure)),
        _ => GameplayScene(),
    };

    static Component[] UpdateScene()
    {
        var update = new UICheckUpdate();
        return
        [
            new Entry(SceneID.Update),
            new Backdrop(SceneLoader.TenantDatabase.LoginScene),
            update,
            new GoogleInAppUpdate(),
            new StartFrame(),
            new UpdateScreen(update) { Place = Place.OnScreen(Corner.Left, 150, 432) },
            new InitScene(),
        ];
    }

    static Component[] ServerScene() =>
    [
        new Entry(SceneID.ServerSelect),
        new Backdrop(SceneLoader.TenantDatabase.LoginScene),
        new StartFrame(),
        new ServerSelectScene(),
        new StartCorners(),
    ];

    static Component[] LoginScene()
    {
        var login = new LoginHandler();
        var account = UIAccountMgr.Window();
        var captcha = UICaptcha.Window(isLogin: true);
        var channels = new UIWindow(T("Channels"), static window => new UIChannel(window)) { Name = "UIChannel", Place = Place.OnScreen(Corner.Left, 132, 408) };
        return
        [
            new Entry(SceneID.Login),
            new Backdrop(SceneLoader.TenantDatabase.LoginScene),
            login,
            new StartFrame(),
            new LoginScreen(login, channels, captcha),
            new WaitWindow(),
            new StartCorners(account),
            channels,
            UISubscription.LoginWindow(),
            UISubscriptionSelection.Window(),
            captcha,
            account,
        ];
    }

    static Component[] CharacterScene(SceneID scene, Func<BackdropCharacter, Component> screen)
    {
        var figure = new BackdropCharacter { SlidesIn = scene == SceneID.CharacterCreate };
        return [new Entry(scene), new Backdrop(SceneLoader.TenantDatabase.CharacterSelectScene) { Figure = figure }, screen(figure)];
    }

    /// <summary>The scene of the game world. Its windows are not listed here but registered by <see cref="InGameplaySceneAttribute"/>.</summary>
    static Component[] GameplayScene() =>
    [
        // These two load the world when Entry starts the scene, so they must be created before it.
        new WorldLoader(),
        new WorldLoading(),
        new Entry(SceneID.Gameplay),
        new GameplaySettings(),
        new MoveController(),
        new PostProcessing(),
        new Docks(),
    ];

    /// <summary>Adds each component on a node of its own, named after its type.</summary>
    static Node Put(Node scene, params ReadOnlySpan<Component> parts)
    {
        foreach (var part in parts)
        {
            if (part is Element) scene.Add(part);
            else scene.Add(new Node(part.GetType().Name, part));
        }
        return scene;
    }

    /// <summary>Makes a scene the current one. Components that are created earlier get the signal; later ones can ask <see cref="SceneLoader"/>.</summary>
    sealed class Entry(SceneID scene) : Component
    {
        protected override void OnCreate() => SceneLoader.SetCurrentScene(scene);
    }
}
