using Talveria.Client.Foundation;
using Talveria.Client.Network;
using Talveria.Client.Social;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>What stands in each scene. It is created in the order in which it is written.</summary>
public static class Scenes
{
    /// <summary>Brings what outlives scenes, and the first of them.</summary>
    public static void Begin()
    {
        Put(Game.Persistent, new GlobalSettings(), new ConnectServerService(), new Curtain());
        SceneLoader.LoadScene(SceneID.Privacy);
    }

    public static Node Create(SceneID scene) => Put(new Node($"{scene}"), scene switch
    {
        SceneID.Privacy => [new Entry(scene), new PrivacyScene()],
        SceneID.Update => UpdateScene(),
        SceneID.Login => LoginScene(),
        SceneID.Gameplay => [new Entry(scene), new ChatLine()],
        _ => [new Entry(scene)],
    });

    static Component[] UpdateScene()
    {
        var update = new UICheckUpdate();
        return
        [
            new Entry(SceneID.Update),
            new Backdrop(SceneLoader.TenantDatabase.LoginScene),
            update,
            new StartFrame(),
            new UpdateScreen(update) { Place = Place.OnScreen(Corner.Left, 150, 432) },
            new InitScene(),
        ];
    }

    static Component[] LoginScene()
    {
        var login = new LoginHandler();
        return
        [
            new Entry(SceneID.Login),
            new Backdrop(SceneLoader.TenantDatabase.LoginScene),
            login,
            new StartFrame(),
            new LoginScreen(login),
            new WaitWindow(),
            new StartCorners(),
        ];
    }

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

    /// <summary>Makes a scene the current one; what was created before it hears of that, what comes later finds it so.</summary>
    sealed class Entry(SceneID scene) : Component
    {
        protected override void OnCreate() => SceneLoader.Enter(scene);
    }
}
