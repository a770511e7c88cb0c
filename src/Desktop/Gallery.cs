using SkiaSharp;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Writes a picture of every sample of the interface, without a window. Each is shown in a game of its own.</summary>
static class Gallery
{
    const int WIDTH = 1920, HEIGHT = 1080, MARGIN = 48;

    public static bool Write(string folder)
    {
        Directory.CreateDirectory(folder);
        var errors = 0;
        foreach (var sample in Sample.All())
        {
            using var realm = new PracticeRealm(ArtFolder.Path);
            Game.Restart();
            Game.ErrorSink = (e, where) =>
            {
                errors++;
                Log.Error(e, $"{sample.Name}: {where}");
            };
            using var device = new BitmapDevice(WIDTH, HEIGHT);
            Screen.Resize(WIDTH, HEIGHT);
            Screen.Device = device;
            EnterWorld(realm);
            try { Show(sample, realm, device, Path.Combine(folder, sample.Name + ".png")); }
            catch (Exception e) { Game.ErrorSink(e, "sample"); }
            Screen.Device = null;
        }
        Game.Restart();
        return errors == 0;
    }

    static void EnterWorld(PracticeRealm realm)
    {
        UIManager.Start();
        Rehearsal.Join(realm);
        if (realm.Web.Bundles.Read(AssetBundleID.DB) is { } texts) AssetManager.AddAssetBundle(AssetBundleID.DB, new(AssetBundleID.DB, texts));
        // Samples are looked at long before icons and maps could be fetched.
        foreach (var file in (string[])[.. Directory.GetFiles(ArtFolder.Path ?? ".", "icon_*.zip"), .. Directory.GetFiles(ArtFolder.Path ?? ".", "world.zip")])
        {
            var name = Path.GetFileNameWithoutExtension(file);
            AssetManager.AddAssetBundle(name, new(name, File.ReadAllBytes(file)));
        }
        LanguageManager.LoadDatabase(init: true);
        DatabaseManager.Load(static table => AssetManager.LoadText(AssetBundleID.DB, table), static (e, table) => Game.ErrorSink(e, table));
        Boot.Init();
        var account = Rehearsal.LogIn(realm);
        Step(realm, 0.5);
        NetworkManager.AbortAuthThread();
        Rehearsal.ChooseCharacter(realm, account);
        Step(realm, 0.1);
        SceneLoader.Enter(SceneID.Gameplay);
        OutPacket.SendSimple(PacketCode.LOADED_WORLD_SCENE);
        Step(realm, 0.2);
    }

    static void Show(Sample sample, PracticeRealm realm, BitmapDevice device, string path)
    {
        var element = sample.Make();
        if (element is { Parent: null }) Game.Root.Add(element);
        if (element is UIWindow window) window.Show();
        Step(realm, 1);
        // Pictures and sounds are made in the background, in time of their own.
        Thread.Sleep(100);
        Step(realm, 0.2);
        using var picture = device.Take(Theme.Shade);
        var area = element is null ? SKRectI.Create(WIDTH, HEIGHT) : SKRectI.Ceiling(SKRect.Inflate(element.ScreenBox, MARGIN, MARGIN));
        area.Intersect(SKRectI.Create(WIDTH, HEIGHT));
        using var part = picture.Subset(area);
        using var data = part.Encode(SKEncodedImageFormat.Png, 100);
        using var file = File.Create(path);
        data.SaveTo(file);
    }

    static void Step(PracticeRealm realm, double seconds)
    {
        for (; seconds > 0; seconds -= 0.05)
        {
            realm.Step(0.05);
            Game.Step(0.05);
        }
    }
}
