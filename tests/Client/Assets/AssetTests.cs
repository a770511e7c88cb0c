/*
 * Tests the way from an asset name to an object or picture in the scene, through bundle names,
 * downloads, the cache, templates and pools. A test puts zipped bundles on the web of its TestDisk
 * and registers their versions with AssetBundleManager. Loads finish later, so the tests call
 * InMemoryHttpServer.StepUntil until the expected results are there. Load collects its results in
 * _arrived, where null stands for an asset that could not be loaded.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class AssetTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no test sees the disk or the
    /// arrivals of another.
    /// </summary>
    readonly TestDisk _disk = new();
    readonly List<Node?> _arrived = [];

    public AssetTests()
    {
        Announce("effect", "1", ("Fire.json", Template("fire")), ("Ice.json", Template("ice")), ("Snow.json", Template("snow")));
    }

    public void Dispose() => _disk.Dispose();

    /// <summary>
    /// The two dollar signs keep single braces as JSON and fill in only the name in double braces.
    /// The scale of 3 is what the scale checks below build on.
    /// </summary>
    static string Template(string name) => $$"""{ "name": "{{name}}", "scale": [3, 3, 3] }""";

    /// <summary>
    /// Puts the files on the web before registering the version. Announcing a bundle again replaces
    /// its whole content, so files left out are gone from the web.
    /// </summary>
    void Announce(string bundle, string version, params (string, string)[] files)
    {
        _disk.Web[$"http://realm/{bundle}"] = InMemoryHttpServer.Zip(files);
        AssetBundleManager.AddData("http://realm/", new BundleData(bundle, 1, version));
    }

    void Load(string asset, AsyncData? place = null) => RCManagerAsync.LoadSceneObjectAsset("effect", asset, place, _arrived.Add);

    /// <summary>
    /// Each row has the expected name first. Numbers lose their last digit: 57 gives 5 and 215
    /// gives 21. Item bundles also contain the first three letters in lower case and the length of
    /// the name, so Sword05 gives swo, 0 and 7. The eleven-digit number, too large for an int, gets
    /// no part of its own.
    /// </summary>
    [Fact]
    public void Bundle_names_follow_from_asset_names() => Assert.All(new (string Bundle, string Name)[]
    {
        ("m_2_5", AssetBundleID.GetMonsterBundle(57, 2)),
        ("i_1_swo_0_7", AssetBundleID.GetItemModelBundle(1, "Sword05")),
        ("i_3_ax_2", AssetBundleID.GetItemModelBundle(3, "Ax")),
        ("i_1_abc_14", AssetBundleID.GetItemModelBundle(1, "abc99999999999")),
        ("skill_effect_21", AssetBundleID.GetSkillEffectBundle("SkillEffect_215_Hand")),
        ("skill_effect", AssetBundleID.GetSkillEffectBundle("ChainEffect_x")),
        ("skill_effect", AssetBundleID.GetSkillEffectBundle("Fireball_12")),
        ("sound_at", AssetBundleID.GetSoundBundle("Attack01")),
        ("", AssetBundleID.GetUISoundBundle("")),
        ("ingameshop_section_hot deals", AssetBundleID.GetInGameShopSection("Hot Deals")),
    }, static row => Assert.Equal(row.Bundle, row.Name));

    [Fact]
    public void Several_loads_at_once_download_a_bundle_once()
    {
        // ScaleMultiply combines this scale with the template's: 2 * 3 = 6.
        Load("Fire", new AsyncData { Position = Vector3.One, Scale = new Vector3(2), ScaleMultiply = true });
        Load("Ice", new AsyncData { Scale = new Vector3(1, 0, 1) });
        Load("Fire");
        Load("Smoke");
        Load("");
        // Only the empty name is answered at once. The other four loads wait for the download, and
        // Smoke, which the bundle lacks, then gives the second null.
        Assert.Equal([null], _arrived);
        InMemoryHttpServer.StepUntil(() => _arrived.Count == 5);

        Assert.Equal(["fire", "fire", "ice"], _arrived.Select(node => node?.Name).OfType<string>().Order());
        Assert.Single(_disk.Web.Requests);
        var fire = _arrived.Find(node => node?.Position == Vector3.One)!;
        Assert.Equal(new Vector3(6), fire.LocalScale);
        // A scale with a 0 in it is ignored, so the template's scale stays.
        Assert.Equal(new Vector3(3), _arrived.Find(node => node?.Name == "ice")!.LocalScale);

        // The despawned object goes back to its pool, and the next load returns the same instance
        // at once, without a step.
        PoolManager.Despawn(fire);
        Load("Fire");
        Assert.Same(fire, _arrived[^1]);
    }

    [Fact]
    public void A_failed_download_gives_null_and_the_next_load_tries_again()
    {
        // The web fails only the first request, so the second load can succeed only by sending a
        // new one.
        _disk.Web.RequestsToFail = 1;
        Load("Fire");
        InMemoryHttpServer.StepUntil(() => _arrived.Count == 1);
        Assert.Null(_arrived[0]);
        Load("Fire");
        InMemoryHttpServer.StepUntil(() => _arrived.Count == 2);
        Assert.Equal("fire", _arrived[1]?.Name);
    }

    [Fact]
    public void A_picture_shows_only_the_last_requested_image()
    {
        // Two icons of 32 by 32 lie side by side in this image: 7 at the left edge and 9 at 32.
        // The tests tell pictures apart by position and size, not by their pixels.
        using var bitmap = new SKBitmap(64, 32);
        var png = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        _disk.Web["http://realm/icon_skill"] =
            InMemoryHttpServer.Zip(("SkillsAtlas.png", png), ("SkillsAtlas.atlas.tsv", "7\t0\t0\t32\t32\n9\t32\t0\t32\t32"u8.ToArray()));
        AssetBundleManager.AddData("http://realm/", new BundleData("icon_skill", 1, "1"));
        _disk.Web["http://realm/world"] = InMemoryHttpServer.Zip(("MiniMap_3.png", png));
        AssetBundleManager.AddData("http://realm/", new BundleData("world", 1, "1"));
        var icon = new Picture();
        var map = new Picture();
        var unknown = new Picture();
        foreach (var picture in new[] { icon, map, unknown }) Game.Root.Add(picture.Node);

        // Three requests overlap on one picture. Whatever order they arrive in, icon 9 must win,
        // which shows as a left edge of 32.
        icon.SetSkillIcon(7);
        icon.LoadSpriteMiniMap(3);
        icon.SetSkillIcon(9);
        unknown.SetSkillIcon(8);
        // Starts as null to tell that no answer has come yet. The bundle has only the ordinary
        // map, so the request for the classic one must end with false.
        bool? isClassic = null;
        map.LoadSpriteMiniMap(3, isClassic: true, arrived: value => isClassic = value);
        Assert.Equal(0, icon.Alpha);
        InMemoryHttpServer.StepUntil(() => icon.Alpha == 1 && isClassic is not null && unknown.Alpha == 1);
        Assert.Equal(32, icon.Sprite!.Part.Left);
        Assert.Equal(32, icon.Sprite.Width);
        Assert.Equal(64, map.Sprite!.Width);
        Assert.Same(SpriteAtlas.Missing, unknown.Sprite);
        Assert.False(isClassic);

        // Icons of a loaded atlas show at once.
        icon.SetSkillIcon(7);
        Assert.Equal((0, 1), (icon.Sprite.Part.Left, icon.Alpha));
        icon.SetItemIcon(null);
        Assert.Equal(0, icon.Alpha);
    }

    [Fact]
    public void Templates_can_use_assets_of_other_bundles()
    {
        // The table path names the bundle and then the asset. Nothing here loads the effect bundle
        // directly, so it can only get loaded because the template needs it.
        Announce("town", "1", ("Bell.json", """{ "components": [ { "type": "Props", "table": "effect/Stones" } ] }"""));
        Announce("effect", "2", ("Stones.txt", "0\tStone\t1\t2\t3"));
        Node? bell = null;
        RCManagerAsync.LoadSceneObjectAsset("town", "Bell", arrived: node => bell = node);
        InMemoryHttpServer.StepUntil(() => bell is not null);
        Assert.NotNull(bell!.Get<Props>()!.Table);
        Assert.NotNull(AssetManager.GetAssetBundle("effect"));
    }

    [Fact]
    public void An_unused_object_returns_to_its_pool()
    {
        var hand = new Probe();
        Game.Root.Add(new Node("hand", hand));
        // The holder belongs to the component and keeps one object at a time. A later load
        // replaces an earlier one, so three loads give a single arrival.
        var held = hand.Own(new SpawnedObject());
        var place = new AsyncData { Parent = hand.Node };
        held.Load("effect", "Fire", place, _arrived.Add);
        held.Load("effect", "Ice", place, _arrived.Add);
        held.Load("effect", "Ice", place, _arrived.Add);
        // HasPooled takes the object out of the pool when it finds one, so it must be the last
        // condition. Otherwise a step could use up Fire before Ice has arrived.
        InMemoryHttpServer.StepUntil(() => held.Node is not null && HasPooled("Fire"));
        Assert.Equal(["ice"], _arrived.Select(node => node?.Name));

        // The owner is destroyed while it holds one object and loads another.
        var ice = held.Node!;
        // This load is still running when its owner is destroyed. Its object must end up in the
        // pool, which the last wait checks, and the callback must not run.
        hand.Spawn("effect", "Snow", arrived: _ => Assert.Fail("A destroyed owner must not get the object."));
        hand.Node.Destroy();
        // Ice was a child of the destroyed node, but must outlive it as an inactive object that
        // the next load can reuse.
        Assert.False(ice.IsDestroyed);
        Assert.False(ice.Active);
        Load("Ice");
        Assert.Same(ice, _arrived[^1]);
        InMemoryHttpServer.StepUntil(() => HasPooled("Snow"));

        // Spawn returns only objects that are back in their pool.
        static bool HasPooled(string asset) => PoolManager.Spawn($"effect/{asset}") is not null;
    }

    sealed class Probe : Component;

    [Fact]
    public void An_object_that_follows_a_target_returns_to_its_pool_with_it()
    {
        var target = Game.Root.Add(new Node("target"));
        Load("Fire", new AsyncData { Parent = target, Follow = true });
        InMemoryHttpServer.StepUntil(() => _arrived.Count == 1);
        target.Position = new Vector3(4);
        Game.Step(0.1);
        Assert.Equal(new Vector3(4), _arrived[0]!.Position);

        target.Active = false;
        Game.Step(0.1);
        Assert.False(_arrived[0]!.Active);

        // The old target is still inactive. An object that kept following it after its return to
        // the pool would be switched off again in this step.
        Load("Fire");
        Game.Step(0.1);
        Assert.True(_arrived[1]!.Active);
    }

    [Fact]
    public void A_new_version_is_downloaded_and_a_damaged_bundle_replaced_after_a_restart()
    {
        // The download routine repeats failed requests by itself: three failures and one success
        // make four requests.
        _disk.Web.RequestsToFail = 3;
        var first = Download("effect");
        Assert.NotNull(first);
        Assert.Equal(4, _disk.Web.Requests.Count);

        // New content under the same version is ignored while the bundle is loaded. Only a new
        // version drops the loaded one.
        Announce("effect", "1", ("Fire.json", "fire"));
        Assert.Same(first, AssetManager.GetAssetBundle("effect"));
        Announce("effect", "2", ("Fire.json", "blue fire"));
        Assert.False(AssetManager.HasAssetBundle("effect"));
        Assert.Equal("blue fire", Download("effect")!.Find("Fire", AssetKind.Template)!.ReadText());

        // Marks the stored data as unusable, but the loaded bundle stays in use until the restart.
        AssetBundleManager.CorruptedFile(new FormatException(), "Fire", "effect");
        Assert.False(AssetBundleManager.IsData("effect"));
        Assert.NotNull(AssetManager.GetAssetBundle("effect"));

        Game.Restart();
        // The version is the same as before the restart, so getting the green content proves that
        // the damaged copy was not reused.
        Announce("effect", "2", ("Fire.json", "green fire"));
        Assert.Equal("green fire", Download("effect")!.Find("Fire", AssetKind.Template)!.ReadText());
    }

    [Fact]
    public void A_map_other_than_the_current_one_is_downloaded_but_not_loaded()
    {
        Announce("world7", "1", ("Scene.json", "{}"));
        // Null means that no bundle was loaded. The version in the cache shows that the download
        // itself took place.
        Assert.Null(Download("world7"));
        Assert.Single(BundleCache.Versions("world7"));
    }

    [Fact]
    public void A_bundle_that_stays_damaged_counts_as_loaded_without_content()
    {
        // A single letter is not a zip file, so each download of this bundle is damaged.
        // HasAssetBundle then still answers true, although GetAssetBundle has nothing to give.
        _disk.Web["http://realm/broken"] = "x"u8.ToArray();
        AssetBundleManager.AddData("http://realm/", new BundleData("broken", 1, ""));
        Assert.Null(Download("broken"));
        Assert.True(AssetManager.HasAssetBundle("broken"));
    }

    /// <summary>Downloads a bundle with the routine that scenes use.</summary>
    static Bundle? Download(string bundle)
    {
        // The routine needs a component to run on, so each call adds a node for it. The result is
        // null if the routine ends without a loaded bundle.
        var routine = Game.Root.Add(new Node("loader", new Probe())).Get<Probe>()!.Run(AssetBundleDownloader.LoadAssetBundle(bundle));
        InMemoryHttpServer.StepUntil(() => !routine.IsRunning, seconds: 0.5);
        return AssetManager.GetAssetBundle(bundle);
    }
}
