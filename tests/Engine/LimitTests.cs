/*
 * Feeds oversized, damaged or self-referencing data to the loaders of images, bundles, downloads,
 * templates, texts and packets, and expects a refusal or a fixed limit. Pack builds a bundle from
 * names and texts in memory, and Make creates a template of it under the root of the game.
 * Downloads take their content from the addresses in the test disk's Web or from a handler of
 * their own. Loading runs in the background, so these tests step the game until the result is
 * there.
 */
using System.Net;
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Data from servers is refused if it is damaged, or would exhaust memory or time.</summary>
public sealed class LimitTests : IDisposable
{
    readonly TestDisk _disk = new();

    /// <summary>
    /// The sink is shared by the whole program, so it is reset after each test in case the test has
    /// set it.
    /// </summary>
    public void Dispose()
    {
        Logger.Sink = null;
        _disk.Dispose();
    }

    static Bundle Pack(params (string, string)[] files) => new("things", InMemoryHttpServer.Zip(files));
    /// <summary>
    /// The asset is a function that creates a new node at each call, so the loading and the
    /// creation can both refuse the data.
    /// </summary>
    static Node Make(Bundle bundle, string name) => Game.Root.Add(Assets.Get<Func<Node>>(bundle, name)!());

    /// <summary>
    /// A plain black image compresses well, so the file stays small however many pixels it
    /// declares.
    /// </summary>
    static byte[] Png(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height, SKColorType.Gray8, SKAlphaType.Opaque);
        bitmap.Erase(SKColors.Black);
        return bitmap.Encode(SKEncodedImageFormat.Png, 0).ToArray();
    }

    [Theory]
    [InlineData(64, 64, true)]
    [InlineData(9000, 2, false)]
    [InlineData(4000, 3000, false)]
    public void An_image_from_the_web_is_decoded_in_the_background_unless_it_is_too_large(int width, int height, bool isShown)
    {
        _disk.Web["http://realm/a.png"] = Png(width, height);
        var arrived = new List<Sprite?>();
        Talveria.Client.Ui.WebPictures.Load("http://realm/a.png", arrived.Add);
        // The callback also comes for a refused image, or this would wait in vain.
        InMemoryHttpServer.StepUntil(() => arrived.Count > 0);
        // An image that is too large arrives as null. A lazy image would be decoded during the frame that first draws it.
        Assert.Equal(isShown ? false : null, arrived[0]?.Image.IsLazyGenerated);
    }

    [Fact]
    public void An_image_in_a_bundle_is_refused_if_it_is_too_large()
    {
        AssetManager.AddAssetBundle("things", new("things", InMemoryHttpServer.Zip(("Wide.png", Png(9000, 2)))));
        Assert.Throws<InvalidDataException>(() => Assets.Get<Sprite>(AssetManager.GetAssetBundle("things")!, "Wide"));
    }

    [Theory]
    [InlineData("A.bytes", 400 << 20)]
    [InlineData("A.txt", 20 << 20)]
    public void A_bundle_with_too_much_content_is_refused(string file, int size)
    {
        // The content is a single letter; the large size is merely declared, so nothing of that
        // size has to be unpacked to detect it.
        var archive = InMemoryHttpServer.Zip((file, "a"));
        // Overwrites the unpacked size in the archive's directory.
        BitConverter.GetBytes(size).CopyTo(archive, archive.AsSpan().IndexOf("PK\x01\x02"u8) + 24);
        Assert.Throws<InvalidDataException>(() => new Bundle("things", archive));
    }

    [Fact]
    public void A_flipped_bit_never_changes_the_content_of_a_bundle()
    {
        var text = string.Join(' ', Enumerable.Range(0, 60));
        var archive = InMemoryHttpServer.Zip(("A.txt", text));
        for (var bit = 0; bit < archive.Length * 8; bit++)
        {
            var damaged = archive.ToArray();
            // The remainder is taken before the shift: bit 13 is in byte 1 and has the mask 1 << 5
            // = 32.
            damaged[bit / 8] ^= (byte)(1 << bit % 8);
            Bundle bundle;
            try { bundle = Bundle.OpenVerified("things", damaged); }
            catch (InvalidDataException) { continue; }
            // A flip may go unnoticed as long as the text is intact, for example if it changes the
            // name alone. If the bundle opens without any files, there is nothing to compare.
            Assert.All(bundle.Files, file => Assert.Equal(text, file.ReadText()));
        }
    }

    [Fact]
    public void A_cached_bundle_with_a_wrong_checksum_is_downloaded_again()
    {
        _disk.Web["http://realm/things"] = InMemoryHttpServer.Zip(("A.txt", "salt"));
        // The first load stores the copy on the disk that is damaged below.
        Load();
        var copy = Assert.Single(Directory.GetFiles(_disk.Path, "*.zip", SearchOption.AllDirectories));
        var archive = File.ReadAllBytes(copy);
        // A byte in the middle of the content, which follows the file's name.
        var content = archive.AsSpan().IndexOf("A.txt"u8) + "A.txt".Length + 2;
        archive[content] ^= 1;
        File.WriteAllBytes(copy, archive);
        // The same address and version would normally be served from the copy. The right text
        // shows that the checksum was compared and the bundle fetched from the web again.
        Assert.Equal("salt", Load().Find("A", AssetKind.Table)!.ReadText());

        static Bundle Load()
        {
            var download = BundleCache.Load("http://realm/things", "things", 1);
            InMemoryHttpServer.StepUntil(() => download.IsDone);
            return download.Bundle!;
        }
    }

    /// <summary>
    /// A declared length can be refused before the content is read, whereas an undeclared one has
    /// to be noticed while the bytes arrive.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_response_that_is_too_long_is_aborted(bool isDeclaredOnly)
    {
        Http.Use(new Flood(isDeclaredOnly));
        var get = Http.Get("http://realm/flood");
        InMemoryHttpServer.StepUntil(() => get.IsDone);
        Assert.Equal("the answer is too long", get.Error);
    }

    /// <summary>Responds with more than the allowed 16 MB, or only declares so much as its Content-Length.</summary>
    sealed class Flood(bool isDeclaredOnly) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            var content = new ByteArrayContent(new byte[isDeclaredOnly ? 1 : 17 << 20]);
            // The declared case claims 1 TB for a single byte. In the other case, null removes the
            // header, so 17 MB arrive without any announcement.
            content.Headers.ContentLength = isDeclaredOnly ? 1L << 40 : null;
            return Task.FromResult(new HttpResponseMessage(HttpStatusCode.OK) { Content = content });
        }
    }

    [Theory]
    [InlineData("Scene", 1)]
    [InlineData("Weather", 2)]
    public void A_map_that_contains_itself_is_not_created_without_end(string template, int maps)
    {
        // Templates name their components by type, so this one must be registered before the
        // bundle is used.
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        var bundle = Pack(
            ("Scene.json", """{ "components": [ { "type": "Props" } ] }"""),
            ("Props.txt", $"1\t{template}\t1\t0\t1"),
            ("Weather.json", """{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ "Scene" ] } ] }"""));
        var map = Make(bundle, "Scene");
        // The weather creates the map once more, but that copy adds no templates.
        Assert.Equal(maps, map.All<Props>().Count);
    }

    [Fact]
    public void A_map_with_too_many_props_is_refused() => Assert.Throws<InvalidDataException>(() =>
        Assets.Get<PropTable>(Pack(("Props.txt", string.Concat(Enumerable.Repeat("3\tpool\t1\t0\t1\n", 200_000)))), "Props"));

    [Fact]
    public void Two_models_cannot_be_the_skeleton_of_each_other()
    {
        var models = Make(Pack(("A.json", """
            { "components": [ { "type": "Model", "skeleton": "" } ],
              "children": [ { "name": "B", "components": [ { "type": "Model", "skeleton": "C" } ] },
                  { "name": "C", "components": [ { "type": "Model", "skeleton": "B" } ] } ] }
            """)), "A").All<Model>();
        // The models come in the order A, B, C. B gets C as its skeleton first; C is then refused
        // B, because that would close the circle. An empty name gives no skeleton.
        Assert.Equal([null, models[2], null], models.Select(model => model.Skeleton));
    }

    /// <summary>Each template contains the next one forty times, which would create over two million nodes.</summary>
    [Fact]
    public void The_nodes_of_nested_templates_count_towards_the_limit()
    {
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        var bundle = Pack(("T0.json", FortyOf("T1")), ("T1.json", FortyOf("T2")), ("T2.json", FortyOf("T3")), ("T3.json", FortyOf("T4")), ("T4.json", "{}"));
        // Two levels of forty make 40 + 1600 nested nodes, which is within the limit.
        Assert.NotNull(Assets.Get<Func<Node>>(bundle, "T2"));
        // Four levels end in 40 * 40 * 40 * 40 = 2,560,000 nodes. The refusal comes while the
        // template is loaded, before anything is created from it.
        Assert.Throws<InvalidDataException>(() => Assets.Get<Func<Node>>(bundle, "T0"));

        static string FortyOf(string other)
        {
            var others = string.Join(',', Enumerable.Repeat($"\"{other}\"", 40));
            return $$"""{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ {{others}} ] } ] }""";
        }
    }

    [Fact]
    public void An_effect_that_spawns_itself_twice_stops_at_a_limit()
    {
        Template.Register<Talveria.Client.Map.WorldParticle>();
        AssetManager.AddAssetBundle(AssetBundleID.WORLD,
            Pack(("A.json", """{ "components": [ { "type": "WorldParticle", "data": [ { "name": "A" }, { "name": "A" } ] } ] }""")));
        var arrived = false;
        // Creates the first instance, from which all others descend.
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.WORLD, "A", arrived: _ => arrived = true);
        InMemoryHttpServer.StepUntil(() => arrived);
        // Their number could double every frame, but the game creates at most 2000 instances of an asset.
        for (var frame = 0; frame < 14; frame++) Game.Step(0.02);
        // Fourteen doublings could give 16,384 instances. The lower bound makes sure that the
        // effect did spawn itself and was stopped by the limit.
        Assert.InRange(Game.Root.All<Talveria.Client.Map.WorldParticle>().Count, 1000, 2000);
    }

    /// <summary>
    /// The first case has few emitters with 500,000 particles in total, the second has many
    /// emitters that don't state a count.
    /// </summary>
    [Theory]
    [InlineData(100, """{ "type": "Emitter", "count": 5000 }""")]
    [InlineData(15_000, """{ "type": "Emitter" }""")]
    public void A_template_with_too_many_particles_is_refused(int count, string emitter)
    {
        var emitters = string.Join(',', Enumerable.Repeat(emitter, count));
        Assert.Throws<InvalidDataException>(() => Make(Pack(("A.json", $$"""{ "components": [ {{emitters}} ] }""")), "A"));
    }

    [Fact]
    public void Texts_with_too_deeply_nested_XML_are_refused()
    {
        var reported = new List<Exception>();
        // The loader reports the error to the log instead of throwing it, so the sink is the place
        // to find it.
        Logger.Sink = (e, _, _) => reported.Add(e);
        var deep = string.Concat(Enumerable.Repeat("<t id='1'>", 500)) + string.Concat(Enumerable.Repeat("</t>", 500));
        AssetManager.AddAssetBundle(AssetBundleID.DB, Pack(("Text.xml", deep)));
        LanguageManager.LoadLanguageFile(LanguageFile.Text, init: true);
        Assert.IsType<InvalidDataException>(Assert.Single(reported));
    }

    /// <summary>
    /// Each line break counts as a letter and starts a line, so the number of lines equals the
    /// limit on letters, not the 200,000 of the text.
    /// </summary>
    [Fact]
    public void The_layout_of_a_very_long_text_stops_at_a_limit() => Assert.Equal(TextBlock.MaxLetters, TextBlock.Of(new string('\n', 200_000), Look.Text).Lines);

    /// <summary>
    /// Four bytes from a server can encode such values, which would spread through every
    /// calculation that uses them.
    /// </summary>
    [Theory]
    [InlineData(float.NaN)]
    [InlineData(float.NegativeInfinity)]
    public void A_float_that_is_not_finite_reads_as_0(float value) => Assert.Equal(0, new InPacket(0, BitConverter.GetBytes(value)).GetFloat());
}
