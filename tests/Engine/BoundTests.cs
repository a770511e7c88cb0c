/*
 * Feeds the engine pictures, archives, web answers, templates, texts and numbers that are
 * oversized, damaged, nested too deep or referring to themselves, and checks that each is refused,
 * cut short or replaced by a harmless value. Content is usually built in memory: Pack zips named
 * files into a bundle, and Make runs the factory of one of its templates and hangs the node under
 * the root of the game. Work that goes on in the background is awaited with MemoryWeb.StepUntil
 * before anything is asserted. The logger's sink is static, so Dispose has to clear it for the
 * tests that follow.
 */
using System.Net;
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Files and answers from outside may claim to be anything, so each of them has a bound.</summary>
public sealed class BoundTests : IDisposable
{
    readonly TestDisk _disk = new();

    public void Dispose()
    {
        Logger.Sink = null;
        _disk.Dispose();
    }

    static Bundle Pack(params (string, string)[] files) => new("things", MemoryWeb.Zip(files));
    static Node Make(Bundle bundle, string name) => Game.Root.Add(Assets.Get<Func<Node>>(bundle, name)!());

    /// <summary>
    /// A single colour compresses to very little, so it is the unpacked size of these pictures that
    /// goes beyond a bound, not the length of the file.
    /// </summary>
    static byte[] Png(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height, SKColorType.Gray8, SKAlphaType.Opaque);
        bitmap.Erase(SKColors.Black);
        return bitmap.Encode(SKEncodedImageFormat.Png, 0).ToArray();
    }

    /// <summary>
    /// The two refused sizes differ in kind: 9000 x 2 has one very long side but only 18,000
    /// pixels, while 4000 x 3000 has shorter sides and 12 million pixels.
    /// </summary>
    [Theory]
    [InlineData(64, 64, true)]
    [InlineData(9000, 2, false)]
    [InlineData(4000, 3000, false)]
    public void A_picture_from_the_web_is_unpacked_beside_the_game_unless_it_is_too_large(int width, int height, bool isShown)
    {
        _disk.Web["http://realm/a.png"] = Png(width, height);
        // A refused picture arrives as null, so the length of the list, not its content, tells
        // that the callback has run.
        var arrived = new List<Sprite?>();
        Talveria.Client.Ui.WebPictures.Load("http://realm/a.png", arrived.Add);
        MemoryWeb.StepUntil(() => arrived.Count > 0);
        // A picture that is too large arrives as nothing. A lazy image would be unpacked within the frame that first draws it.
        Assert.Equal(isShown ? false : null, arrived[0]?.Image.IsLazyGenerated);
    }

    [Fact]
    public void A_picture_of_a_bundle_has_a_bound_too()
    {
        // Adding the bundle succeeds, since the archive itself is small. The exception is expected
        // when the picture is asked for.
        AssetManager.AddAssetBundle("things", new("things", MemoryWeb.Zip(("Wide.png", Png(9000, 2)))));
        Assert.Throws<InvalidDataException>(() => Assets.Get<Sprite>(AssetManager.GetAssetBundle("things")!, "Wide"));
    }

    [Theory]
    [InlineData("A.bytes", 400 << 20)]
    [InlineData("A.txt", 20 << 20)]
    public void A_bundle_that_unpacks_to_too_much_is_refused(string file, int size)
    {
        // The file really holds one letter. Only its claim is changed: PK 01 02 starts an entry of
        // the zip's central directory, and the four bytes at offset 24 of it are the unpacked
        // size. The constructor must refuse the claim, 400 MB for the one file and 20 MB for the
        // text.
        var archive = MemoryWeb.Zip((file, "a"));
        // The unpacked size, as the archive's index gives it.
        BitConverter.GetBytes(size).CopyTo(archive, archive.AsSpan().IndexOf("PK\x01\x02"u8) + 24);
        Assert.Throws<InvalidDataException>(() => new Bundle("things", archive));
    }

    [Fact]
    public void No_flipped_bit_changes_what_a_bundle_holds()
    {
        var text = string.Join(' ', Enumerable.Range(0, 60));
        var archive = MemoryWeb.Zip(("A.txt", text));
        // Goes through all bits of the archive: bit 13, for example, is in byte 13 / 8 = 1 with
        // the mask 1 << 5 = 32.
        for (var bit = 0; bit < archive.Length * 8; bit++)
        {
            // A fresh copy each time, so that exactly one bit is wrong.
            var damaged = archive.ToArray();
            damaged[bit / 8] ^= (byte)(1 << bit % 8);
            Bundle bundle;
            // Refusal is one of two good outcomes, the other being unchanged text. Any other kind
            // of exception is not caught and fails the test.
            try { bundle = Bundle.Checked("things", damaged); }
            catch (InvalidDataException) { continue; }
            Assert.All(bundle.Files, file => Assert.Equal(text, file.ReadText()));
        }
    }

    [Fact]
    public void A_copy_with_a_wrong_checksum_is_fetched_again()
    {
        _disk.Web["http://realm/things"] = MemoryWeb.Zip(("A.txt", "salt"));
        // This first load leaves the copy on the disk that is damaged below.
        Load();
        // Bundles that an earlier test has asked for may still arrive in the folder.
        var copy = Assert.Single(Directory.GetFiles(_disk.Path, "*.zip", SearchOption.AllDirectories),
            static file => File.ReadAllBytes(file).AsSpan().IndexOf("A.txt"u8) >= 0);
        var archive = File.ReadAllBytes(copy);
        // A letter of the content, which follows the file's name.
        var letter = archive.AsSpan().IndexOf("A.txt"u8) + "A.txt".Length + 2;
        // Flipping one bit keeps the length of the file and the layout of the archive, so the
        // damage shows only in the content and its checksum.
        archive[letter] ^= 1;
        File.WriteAllBytes(copy, archive);
        // The web still has the intact archive, so "salt" can only come back if the damaged copy
        // was rejected and the download repeated.
        Assert.Equal("salt", Load().Find("A", AssetKind.Table)!.ReadText());

        // Uses the same address, name and number for both calls, which makes the second one a
        // candidate for the stored copy.
        static Bundle Load()
        {
            var download = BundleCache.Load("http://realm/things", "things", 1);
            MemoryWeb.StepUntil(() => download.IsDone);
            return download.Bundle!;
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_answer_that_is_too_long_is_broken_off(bool saysSo)
    {
        Http.Use(new Flood(saysSo));
        var get = Http.Get("http://realm/flood");
        // Both cases must end in the same error, whether the length is announced or only found out
        // while reading.
        MemoryWeb.StepUntil(() => get.IsDone);
        Assert.Equal("the answer is too long", get.Error);
    }

    /// <summary>Answers with more than the 16 MB that a page may have, or only says that so much will come.</summary>
    sealed class Flood(bool saysSo) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            // With saysSo, a single byte comes with a claim of 1 << 40 bytes, so the header alone
            // must be enough. Otherwise 17 << 20 = 17,825,792 bytes really come.
            var content = new ByteArrayContent(new byte[saysSo ? 1 : 17 << 20]);
            // The null matters: left unset, the property would report the length of the array, and
            // the client would be warned in advance.
            content.Headers.ContentLength = saysSo ? 1L << 40 : null;
            return Task.FromResult(new HttpResponseMessage(HttpStatusCode.OK) { Content = content });
        }
    }

    /// <summary>
    /// The table puts a thing on the scene. If that is the scene itself, it is left out and one
    /// Props remains. If it is the weather, whose prefab is the scene, a second Props comes in, and
    /// there the circle must stop.
    /// </summary>
    [Theory]
    [InlineData("Scene", 1)]
    [InlineData("Weather", 2)]
    public void A_map_does_not_stand_on_itself(string thing, int maps)
    {
        // Templates name their components by type, so this one has to be registered before the
        // bundle is read.
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        var bundle = Pack(
            ("Scene.json", """{ "components": [ { "type": "Props" } ] }"""),
            ("Props.txt", $"1\t{thing}\t1\t0\t1"),
            ("Weather.json", """{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ "Scene" ] } ] }"""));
        var map = Make(bundle, "Scene");
        // The weather brings the map once more, but nothing that stands on it.
        Assert.Equal(maps, map.All<Props>().Count);
    }

    /// <summary>
    /// Only the table is asked for, so the 200,000 rows must be refused while reading, before a
    /// node is made from them.
    /// </summary>
    [Fact]
    public void A_map_of_too_many_things_is_refused() => Assert.Throws<InvalidDataException>(() =>
        Assets.Get<PropTable>(Pack(("Props.txt", string.Concat(Enumerable.Repeat("3\tpool\t1\t0\t1\n", 200_000)))), "Props"));

    [Fact]
    public void Models_do_not_carry_each_other_in_a_circle()
    {
        var models = Make(Pack(("A.json", """
            { "components": [ { "type": "Model", "skeleton": "" } ],
              "children": [ { "name": "B", "components": [ { "type": "Model", "skeleton": "C" } ] },
                  { "name": "C", "components": [ { "type": "Model", "skeleton": "B" } ] } ] }
            """)), "A").All<Model>();
        // The models come in the order A, B, C. B may stand on the skeleton of C, but C asking for
        // B would close the circle and gets null.
        Assert.Equal([null, models[2], null], models.Select(model => model.Skeleton));
    }

    /// <summary>Each template holds the next one forty times, which would make two million nodes.</summary>
    [Fact]
    public void Templates_that_hold_each_other_count_together()
    {
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        var bundle = Pack(("T0.json", Holding("T1")), ("T1.json", Holding("T2")), ("T2.json", Holding("T3")), ("T3.json", Holding("T4")), ("T4.json", "{}"));
        // T2 leads to 40 x 40 = 1600 nodes of the lowest kind and is accepted. T0 leads to 40 to
        // the power of 4, or 2,560,000, although no file lists more than 40. The refusal must come
        // from Get, before the factory is run.
        Assert.NotNull(Assets.Get<Func<Node>>(bundle, "T2"));
        Assert.Throws<InvalidDataException>(() => Assets.Get<Func<Node>>(bundle, "T0"));

        static string Holding(string other)
        {
            var others = string.Join(',', Enumerable.Repeat($"\"{other}\"", 40));
            // With two dollar signs only doubled braces insert a value, so the single ones stay
            // part of the JSON.
            return $$"""{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ {{others}} ] } ] }""";
        }
    }

    [Fact]
    public void An_effect_that_brings_two_of_its_kind_comes_to_an_end()
    {
        Template.Register<Talveria.Client.Map.WorldParticle>();
        AssetManager.AddAssetBundle(AssetBundleID.WORLD,
            Pack(("A.json", """{ "components": [ { "type": "WorldParticle", "data": [ { "name": "A" }, { "name": "A" } ] } ] }""")));
        // The template is loaded asynchronously, and the frames below must not be counted before
        // the effect is there.
        var arrived = false;
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.WORLD, "A", arrived: _ => arrived = true);
        MemoryWeb.StepUntil(() => arrived);
        // Each frame could double their number, but the game makes no more than 2000 of one kind.
        for (var frame = 0; frame < 14; frame++) Game.Step(0.02);
        // Doubling for 14 frames would give 16,384. The lower bound shows that the effect did
        // multiply, so the upper one has really been put to the test.
        Assert.InRange(Game.Root.All<Talveria.Client.Map.WorldParticle>().Count, 1000, 2000);
    }

    /// <summary>
    /// Too much in two ways: 100 emitters of 5000 particles make 500,000 in sum, and 15,000
    /// emitters without a count are too many together.
    /// </summary>
    [Theory]
    [InlineData(100, """{ "type": "Emitter", "count": 5000 }""")]
    [InlineData(15_000, """{ "type": "Emitter" }""")]
    public void A_template_of_too_many_particles_is_refused(int count, string emitter)
    {
        var emitters = string.Join(',', Enumerable.Repeat(emitter, count));
        Assert.Throws<InvalidDataException>(() => Make(Pack(("A.json", $$"""{ "components": [ {{emitters}} ] }""")), "A"));
    }

    [Fact]
    public void Texts_that_lie_too_deep_are_refused()
    {
        // LoadLanguageFile reports a broken file to the logger instead of throwing, so the sink is
        // where the exception has to be caught.
        var reported = new List<Exception>();
        Logger.Sink = (e, _, _) => reported.Add(e);
        var deep = string.Concat(Enumerable.Repeat("<t id='1'>", 500)) + string.Concat(Enumerable.Repeat("</t>", 500));
        AssetManager.AddAssetBundle(AssetBundleID.DB, Pack(("Text.xml", deep)));
        LanguageManager.LoadLanguageFile(LanguageFile.Text, init: true);
        Assert.IsType<InvalidDataException>(Assert.Single(reported));
    }

    /// <summary>
    /// Every letter is a line break, so the number of lines tells how many letters were shaped
    /// before the limit stopped it.
    /// </summary>
    [Fact]
    public void An_endless_text_is_shaped_only_so_far() => Assert.Equal(TextBlock.MostLetters, TextBlock.Of(new string('\n', 200_000), Look.Text).Lines);

    /// <summary>
    /// NaN has to be caught on reading because every &lt; or &gt; comparison with it is false, so
    /// that later range checks could let it through.
    /// </summary>
    [Theory]
    [InlineData(float.NaN)]
    [InlineData(float.NegativeInfinity)]
    public void A_float_that_is_no_number_reads_as_0(float value) => Assert.Equal(0, new InPacket(0, BitConverter.GetBytes(value)).GetFloat());
}
