using Talveria.Client.Commerce;
using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client;

/// <summary>What stands in each scene. It is created in the order in which it is written.</summary>
public static class Scenes
{
    /// <summary>Brings what outlives scenes, and the first scene.</summary>
    public static void Begin(SceneID first = SceneID.Privacy)
    {
        Announcements.Prepare();
        Put(Game.Persistent, new GlobalSettings(), new AudioPlayer(), new StepSounds(), new GameMusic(), new ConnectServerService(),
            new DeepLinks(), new ScreenshotSimple(), new RateAppManager(), new MirelSDK(), new TreloSDKEvents(), new PalluSDKEvents(),
            new Curtain(Create));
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

    static Component[] CharacterScene(SceneID scene, Func<StageFigure, Component> screen)
    {
        var figure = new StageFigure { Arrives = scene == SceneID.CharacterCreate };
        return [new Entry(scene), new Backdrop(SceneLoader.TenantDatabase.CharacterSelectScene) { Figure = figure }, screen(figure)];
    }

    /// <summary>The world's scene. Its windows are not named here but announce themselves: <see cref="StandsAttribute"/>.</summary>
    static Component[] GameplayScene() =>
    [
        // These two load the world, so they must be there to hear that the scene begins.
        new WorldLoader(),
        new WorldLoading(),
        new Entry(SceneID.Gameplay),
        new GameplaySettings(),
        new MoveController(),
        new PostProcessing(),
        new Docks(),
    ];

    /// <summary>Gives each component a node of its own, named after it, so that they are created one after another.</summary>
    static Node Put(Node scene, params ReadOnlySpan<Component> parts)
    {
        foreach (var part in parts)
        {
            if (part is Element) scene.Add(part);
            else scene.Add(new Node(part.GetType().Name, part));
        }
        return scene;
    }

    /// <summary>Makes a scene the current one. What was created before this hears a signal, and what comes later can ask.</summary>
    sealed class Entry(SceneID scene) : Component
    {
        protected override void OnCreate() => SceneLoader.Enter(scene);
    }
}
