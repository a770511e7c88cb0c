using System.Text.Json.Nodes;
using Talveria.Client.Items;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>What outlives a run, and what a damaged file costs.</summary>
public sealed class KeepingTests : IDisposable
{
    const ushort POTION = 7172;

    readonly TestDisk _disk = new();

    /// <summary>Stands for whatever a subject keeps: a readonly field, a list that is not empty at first, and what follows from it.</summary>
    sealed class Diary
    {
        public readonly Dictionary<int, string> Days = [];
        public List<Thing> Gifts { get; } = [new(7168)];
        public int Streak { get; set; } = 3;
        public Thing First => Gifts[0];
    }

    public KeepingTests()
    {
        using var realm = Begin();
        foreach (var name in (string[])["Corva", "Brenna"])
        {
            var character = realm.Accounts.AddCharacter(realm.Accounts.Add(name, ""), name, new(0, 0, 0, Version: 1, 0));
            character.Bags.Give(ThingTests.Everything, new(POTION, 61), Thing.Coins(5_000_000_000));
            character.Bags.AddPage(StorageType.Inventory);
            character.Level = 12;
            character.Kept<Diary>().Streak = 0;
            character.Kept<Diary>().Days[2] = "rain";
        }
        realm.Accounts.Find("Corva")!.Kept<Diary>().Gifts.Add(ThingTests.Everything);
        realm.Kept<Diary>().Streak = 9;
    }

    public void Dispose() => _disk.Dispose();

    string Save => Path.Combine(_disk.Path, "realm.json");

    static PracticeRealm Begin()
    {
        var realm = new PracticeRealm { ErrorSink = static (e, _) => throw e };
        realm.Get<KeepingAnswers>().Begin();
        return realm;
    }

    static Character? Find(PracticeRealm realm, string name) => realm.Accounts.Find(name)?.Characters.SingleOrDefault();
    static string? Warning(PracticeRealm realm) => realm.Get<KeepingAnswers>().Warning;

    /// <summary>Writes something else in place of the save, and leaves no spare one.</summary>
    void Damage(string text)
    {
        File.WriteAllText(Save, text);
        File.Delete(Path.Combine(_disk.Path, "realm.spare.json"));
    }

    [Fact]
    public void All_is_there_again_even_after_a_run_that_never_asked_for_it()
    {
        Begin().Dispose();
        using var realm = Begin();
        var character = Find(realm, "Corva")!;
        var diary = character.Kept<Diary>();
        Assert.Null(Warning(realm));
        Assert.Equal(ThingTests.Hex(ThingTests.Everything), ThingTests.Hex(character.Bags[Spot.InBag(0)]!));
        Assert.Equal(5_000_000_000, character.Purse.Coins);
        Assert.Equal(2, character.Bags.Pages(StorageType.Inventory));
        Assert.Equal(0, diary.Streak);
        Assert.Equal("rain", diary.Days[2]);
        Assert.Single(diary.Gifts);
        Assert.True(realm.Accounts.Find("Corva")!.Kept<Diary>().Gifts[1].IsLike(ThingTests.Everything));
        Assert.Equal(9, realm.Kept<Diary>().Streak);
        // A stack that was saved still takes in more of its kind.
        Assert.True(character.Bags.Give(new Thing(POTION)));
        Assert.Equal(62, character.Bags[Spot.InBag(1)]!.Count);
    }

    [Theory, InlineData(""), InlineData("{"), InlineData("null"), InlineData("[]"), InlineData("""{"Accounts":[null]}"""), InlineData("""{"Accounts":7}""")]
    public void A_damaged_file_gives_way_to_the_last_good_one_and_is_put_aside(string text)
    {
        File.WriteAllText(Save, text);
        using (var realm = Begin())
        {
            Assert.Equal(12, Find(realm, "Brenna")!.Level);
            Assert.Contains("last good save", Warning(realm));
            Assert.Equal(text, File.ReadAllText(Assert.Single(Directory.GetFiles(_disk.Path, "realm.damaged*"))));
        }
        Damage(text);
        using var bare = Begin();
        Assert.Empty(bare.Accounts.All);
        Assert.Contains("damaged", Warning(bare));
    }

    [Fact]
    public void A_value_that_cannot_be_read_costs_nothing_else()
    {
        var save = JsonNode.Parse(File.ReadAllText(Save))!;
        var corva = save["Accounts"]![0]!["Characters"]![0]!;
        var brenna = save["Accounts"]![1]!["Characters"]![0]!;
        corva["Belongings"]![0]!["Thing"] = 5;
        corva["Subjects"]!["KeepingTests.Diary"]!["Streak"] = "many";
        brenna["Level"] = "high";
        save["Accounts"]!.AsArray().Insert(0, null);
        Damage(save.ToJsonString());

        using var realm = Begin();
        Assert.Contains("may be missing", Warning(realm));
        var first = Find(realm, "Corva")!;
        Assert.Equal(0, first.Bags.Count(ThingTests.Everything.Id));
        Assert.Equal(12, first.Level);
        Assert.Equal(61, first.Bags.Count(POTION));
        Assert.Equal("rain", first.Kept<Diary>().Days[2]);
        // A level that can't be read is the first again.
        var second = Find(realm, "Brenna")!;
        Assert.Equal(1, second.Level);
        Assert.Equal(7, second.Bags.Count(ThingTests.Everything.Id));
    }

    [Fact]
    public void No_damaged_byte_keeps_the_realm_from_starting()
    {
        var whole = File.ReadAllBytes(Save);
        var random = new Random(1);
        for (var i = 0; i < 60; i++)
        {
            byte[] bytes = [.. whole];
            bytes[random.Next(bytes.Length)] ^= (byte)(1 << random.Next(8));
            File.WriteAllBytes(Save, bytes);
            using var realm = Begin();
            foreach (var character in realm.Accounts.All.SelectMany(static account => account.Characters)) character.Kept<Diary>();
        }
    }

    [Fact]
    public void A_save_of_the_first_version_still_loads()
    {
        Damage("""
            {"Now":42.5,"Accounts":[{"Id":1,"Name":"old","Proof":"","Email":"","DeviceId":"d","IsTaught":true,"Characters":[{"Id":3,"Name":"Pell",
            "ClassData":{"Id":1,"ChangeUp":0,"Gender":0,"Version":1,"ModelChangeUp":0},"Level":7,"Stats":[28,20,25,10,0],"Points":5,"Experience":9,
            "Equipment":[{"Slot":0,"Item":0,"Level":2}],"Mount":null,"Buffs":[],"PKLevel":3,"GoneAt":0,"World":0,"MapName":"Saltgate","X":1,"Y":2,"Direction":0,
            "Belongings":[{"Storage":1,"Slot":3,"Item":7172,"Level":0,"Count":61,"Rarity":null},
            {"Storage":0,"Slot":0,"Item":0,"Level":2,"Count":1,"Rarity":{"R":1,"G":2,"B":3,"A":255,"RgbHex":"010203","RgbaHex":"010203FF"}}]}]}]}
            """);
        // The second run reads what the first has written in today's way.
        for (var run = 0; run < 2; run++)
        {
            using var realm = Begin();
            var character = Find(realm, "old")!;
            Assert.Null(Warning(realm));
            Assert.Equal(42.5, realm.Now);
            Assert.Equal(7, character.Level);
            Assert.True(character.HasBegun);
            Assert.Equal(new Thing(POTION, 61), character.Bags[Spot.InBag(3)]);
            Assert.Equal(new Thing(0) { Level = 2, NameColor = new(1, 2, 3), FrameColor = new(1, 2, 3) }, character.Bags[new(StorageType.Wardrobe, 0)]);
        }
    }

    [Fact]
    public void Players_who_are_there_or_come_are_told_that_nothing_can_be_saved_until_it_can()
    {
        using var game = TestGame.InTown();
        // A test game saves nothing before its first restart.
        game.Restart();
        var save = Path.Combine(DataFolder.Path!, "realm.json");
        File.Delete(save);
        // No file can be written where a folder has the same name.
        Directory.CreateDirectory(save);
        // Within these seconds the realm tries to save, and fails.
        game.Step(25);
        Assert.StartsWith("Your characters can't be saved", Assert.Single(TestGame.Boxes).Text);

        // Whoever comes back hears it once more.
        game.Accept();
        game.CutLink();
        game.ComeBack();
        Assert.Single(TestGame.Boxes);

        Directory.Delete(save);
        game.Step(11);
        Assert.True(File.Exists(save));
    }

    [Fact]
    public void Files_that_are_closed_to_the_player_keep_nobody_from_playing()
    {
        var claim = Path.Combine(_disk.Path, "realm.json.lock");
        var before = File.ReadAllText(Save);
        File.Delete(claim);
        // Not even an administrator can open a folder as a file.
        Directory.CreateDirectory(claim);
        using (var realm = Begin()) Assert.Contains(claim, Warning(realm));
        Assert.Equal(before, File.ReadAllText(Save));
    }

    [Fact]
    public void A_second_game_on_the_folder_says_that_it_keeps_nothing()
    {
        using var first = Begin();
        var before = File.ReadAllText(Save);
        using (var second = Begin())
        {
            Assert.Contains("another window", Warning(second));
            Find(second, "Corva")!.Level = 99;
        }
        Assert.Equal((null, before), (Warning(first), File.ReadAllText(Save)));
    }

    [Fact]
    public void What_the_realm_does_while_the_game_closes_is_kept_too()
    {
        using (var realm = Begin())
        {
            realm.Start();
            using var isBusy = new ManualResetEventSlim();
            realm.Post(() =>
            {
                isBusy.Set();
                Thread.Sleep(1500);
                Find(realm, "Corva")!.Level = 13;
            });
            isBusy.Wait();
        }
        using var next = Begin();
        Assert.Equal(13, Find(next, "Corva")!.Level);
    }

    /// <summary>Something that cannot be saved while it is open.</summary>
    sealed class Riddle
    {
        public bool IsOpen;
        public int Answer { get => IsOpen ? throw new InvalidOperationException("Nobody knows.") : 0; set { } }
    }

    [Fact]
    public void A_save_holds_one_moment_or_is_not_written()
    {
        var before = File.ReadAllText(Save);
        var faults = 0;
        using (var realm = Begin())
        {
            realm.ErrorSink = (_, _) => faults++;
            realm.Kept<Riddle>().IsOpen = true;
            Find(realm, "Corva")!.Level = 13;
        }
        Assert.Equal((true, before), (faults > 0, File.ReadAllText(Save)));
    }
}
