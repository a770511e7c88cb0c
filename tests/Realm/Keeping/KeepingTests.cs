/*
 * Checks that a practice realm writes its state to realm.json and gets it back, also when that
 * file is damaged, old, blocked or in use. xUnit makes a new instance for each test, so the
 * constructor first fills a realm and disposes it, which leaves a valid save and a spare file in
 * the test's folder. The tests then change these files, open another realm and look at its data
 * and its warning. A realm must be disposed before a test relies on what it wrote, because closing
 * writes the last changes.
 */
using System.Text.Json.Nodes;
using Talveria.Client.Items;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>Saving, loading, and recovery from damaged files.</summary>
public sealed class KeepingTests : IDisposable
{
    const ushort POTION = 7172;

    readonly TestDisk _disk = new();

    /// <summary>Sample state of a subject: a readonly field, a list with a default entry, and a computed property.</summary>
    sealed class Diary
    {
        public readonly Dictionary<int, string> Days = [];
        /// <summary>
        /// A loader that added to this list instead of replacing its content would return two gifts
        /// after a restart, the default one and the saved one.
        /// </summary>
        public List<Thing> Gifts { get; } = [new(7168)];
        /// <summary>
        /// The default 3 differs from the 0 that the constructor stores, so a zero that was left
        /// out of the save would come back as 3.
        /// </summary>
        public int Streak { get; set; } = 3;
        public Thing First => Gifts[0];
    }

    /// <summary>
    /// Other tests rely on the order here: Corva becomes the first account in the save and Brenna
    /// the second, Everything lies in bag slot 0 and the potions in slot 1. Disposal at the end
    /// writes the save.
    /// </summary>
    public KeepingTests()
    {
        using var realm = Begin();
        foreach (var name in (string[])["Corva", "Brenna"])
        {
            var character = realm.Accounts.AddCharacter(realm.Accounts.Add(name, ""), name, new(0, 0, 0, Version: 1, 0));
            // The coins go to the purse and not to a slot. 5,000,000,000 exceeds 4,294,967,295, so
            // a 32-bit number on the way to the file or back would change it.
            character.Bags.Give(ThingTests.Everything, new(POTION, 61), Thing.Coins(5_000_000_000));
            character.Bags.AddPage(StorageType.Inventory);
            character.Level = 12;
            character.GetSaved<Diary>().Streak = 0;
            character.GetSaved<Diary>().Days[2] = "rain";
        }
        // Character, account and realm each keep a Diary of their own. This list now holds the
        // default gift at index 0 and the added one at index 1.
        realm.Accounts.Find("Corva")!.GetSaved<Diary>().Gifts.Add(ThingTests.Everything);
        realm.GetSaved<Diary>().Streak = 9;
    }

    public void Dispose() => _disk.Dispose();

    string Save => Path.Combine(_disk.Path, "realm.json");

    static PracticeRealm Begin()
    {
        var realm = new PracticeRealm { ErrorSink = static (e, _) => throw e };
        realm.Get<KeepingAnswers>().StartSaving();
        return realm;
    }

    static Character? Find(PracticeRealm realm, string name) => realm.Accounts.Find(name)?.Characters.SingleOrDefault();
    static string? Warning(PracticeRealm realm) => realm.Get<KeepingAnswers>().Warning;

    /// <summary>Replaces the text of the save, and deletes the spare file.</summary>
    void ReplaceSave(string text)
    {
        File.WriteAllText(Save, text);
        File.Delete(Path.Combine(_disk.Path, "realm.spare.json"));
    }

    [Fact]
    public void Everything_is_loaded_again_even_after_a_run_that_did_not_use_it()
    {
        // This run never asks for a Diary, so the realm has to carry the unread state over into
        // the next save.
        Begin().Dispose();
        using var realm = Begin();
        var character = Find(realm, "Corva")!;
        var diary = character.GetSaved<Diary>();
        Assert.Null(Warning(realm));
        Assert.Equal(ThingTests.Hex(ThingTests.Everything), ThingTests.Hex(character.Bags[Spot.InBag(0)]!));
        Assert.Equal(5_000_000_000, character.Purse.Coins);
        Assert.Equal(2, character.Bags.Pages(StorageType.Inventory));
        Assert.Equal(0, diary.Streak);
        Assert.Equal("rain", diary.Days[2]);
        Assert.Single(diary.Gifts);
        Assert.True(realm.Accounts.Find("Corva")!.GetSaved<Diary>().Gifts[1].EqualsExceptCount(ThingTests.Everything));
        Assert.Equal(9, realm.GetSaved<Diary>().Streak);
        // Items can still be added to a saved stack.
        Assert.True(character.Bags.Give(new Thing(POTION)));
        Assert.Equal(62, character.Bags[Spot.InBag(1)]!.Count);
    }

    /// <summary>With the same id, it would inherit the deleted character's guild.</summary>
    [Fact]
    public void A_new_character_never_gets_the_id_of_a_deleted_one()
    {
        uint deletedId;
        using (var realm = Begin())
        {
            deletedId = Find(realm, "Brenna")!.Id;
            realm.Accounts.Remove(realm.Accounts.Find("Brenna")!);
        }
        // Brenna was added last, so a counter derived only from the characters still in the save
        // could hand out her id again.
        using var next = Begin();
        Assert.NotEqual(deletedId, next.Accounts.AddCharacter(next.Accounts.Find("Corva")!, "Pell", new(0, 0, 0, Version: 1, 0)).Id);
    }

    [Theory, InlineData(""), InlineData("{"), InlineData("null"), InlineData("[]"), InlineData("""{"Accounts":[null]}"""), InlineData("""{"Accounts":7}""")]
    public void A_damaged_save_is_copied_and_replaced_by_the_spare_file(string text)
    {
        File.WriteAllText(Save, text);
        using (var realm = Begin())
        {
            Assert.Equal(12, Find(realm, "Brenna")!.Level);
            Assert.Contains("last good save", Warning(realm));
            Assert.Equal(text, File.ReadAllText(Assert.Single(Directory.GetFiles(_disk.Path, "realm.damaged*"))));
        }
        // Without a spare file there is nothing to fall back on, so the realm must begin empty and
        // say so.
        ReplaceSave(text);
        using var bare = Begin();
        Assert.Empty(bare.Accounts.All);
        Assert.Contains("damaged", Warning(bare));
    }

    [Fact]
    public void An_invalid_value_does_not_affect_other_values()
    {
        var save = JsonNode.Parse(File.ReadAllText(Save))!;
        var corva = save["Accounts"]![0]!["Characters"]![0]!;
        var brenna = save["Accounts"]![1]!["Characters"]![0]!;
        corva["Belongings"]![0]!["Thing"] = 5;
        corva["Subjects"]!["KeepingTests.Diary"]!["Streak"] = "many";
        brenna["Level"] = "high";
        // Inserted after the other edits, because it moves Corva to index 1 and Brenna to index 2.
        save["Accounts"]!.AsArray().Insert(0, null);
        ReplaceSave(save.ToJsonString());

        using var realm = Begin();
        Assert.Contains("may be missing", Warning(realm));
        var first = Find(realm, "Corva")!;
        Assert.Equal(0, first.Bags.Count(ThingTests.Everything.Id));
        Assert.Equal(12, first.Level);
        Assert.Equal(61, first.Bags.Count(POTION));
        // The streak in the same Diary was invalid, yet the days beside it survive.
        Assert.Equal("rain", first.GetSaved<Diary>().Days[2]);
        // An invalid level becomes 1.
        var second = Find(realm, "Brenna")!;
        Assert.Equal(1, second.Level);
        Assert.Equal(7, second.Bags.Count(ThingTests.Everything.Id));
    }

    [Fact]
    public void The_realm_starts_with_any_damaged_byte_in_the_save()
    {
        var whole = File.ReadAllBytes(Save);
        // The fixed seed makes a failure repeatable.
        var random = new Random(1);
        for (var i = 0; i < 60; i++)
        {
            byte[] bytes = [.. whole];
            // Flips one bit of one byte: with a shift of 5 the mask is 32, which turns A (65) into
            // a (97). Each round starts from a fresh copy, so the damage doesn't add up.
            bytes[random.Next(bytes.Length)] ^= (byte)(1 << random.Next(8));
            File.WriteAllBytes(Save, bytes);
            using var realm = Begin();
            // Nothing is asserted, since an exception here or in Begin already fails the test.
            // Asking for the Diary also covers damage within that state.
            foreach (var character in realm.Accounts.All.SelectMany(static account => account.Characters)) character.GetSaved<Diary>();
        }
    }

    [Fact]
    public void A_save_of_the_first_version_still_loads()
    {
        ReplaceSave("""
            {"Now":42.5,"Accounts":[{"Id":1,"Name":"old","Proof":"","Email":"","DeviceId":"d","IsTaught":true,"Characters":[{"Id":3,"Name":"Pell",
            "ClassData":{"Id":1,"ChangeUp":0,"Gender":0,"Version":1,"ModelChangeUp":0},"Level":7,"Stats":[28,20,25,10,0],"Points":5,"Experience":9,
            "Equipment":[{"Slot":0,"Item":0,"Level":2}],"Mount":null,"Buffs":[],"PKLevel":3,"GoneAt":0,"World":0,"MapName":"Saltgate","X":1,"Y":2,"Direction":0,
            "Belongings":[{"Storage":1,"Slot":3,"Item":7172,"Level":0,"Count":61,"Rarity":null},
            {"Storage":0,"Slot":0,"Item":0,"Level":2,"Count":1,"Rarity":{"R":1,"G":2,"B":3,"A":255,"RgbHex":"010203","RgbaHex":"010203FF"}}]}]}]}
            """);
        // The second run reads the save of the first, in the current format.
        for (var run = 0; run < 2; run++)
        {
            using var realm = Begin();
            var character = Find(realm, "old")!;
            Assert.Null(Warning(realm));
            Assert.Equal(42.5, realm.Now);
            Assert.Equal(7, character.Level);
            Assert.True(character.HasBegun);
            Assert.Equal(new Thing(POTION, 61), character.Bags[Spot.InBag(3)]);
            // The single Rarity color of the old text becomes both the name color and the frame
            // color.
            Assert.Equal(new Thing(0) { Level = 2, NameColor = new(1, 2, 3), FrameColor = new(1, 2, 3) }, character.Bags[new(StorageType.Wardrobe, 0)]);
        }
    }

    [Fact]
    public void Players_are_warned_while_nothing_can_be_saved()
    {
        using var game = TestGame.InTown();
        // A test game saves nothing before its first restart.
        game.Restart();
        var save = Path.Combine(DataFolder.Path!, "realm.json");
        File.Delete(save);
        // A folder with the same name blocks the file.
        Directory.CreateDirectory(save);
        // Every save fails now, but the player is warned only once.
        game.Step(3);
        Assert.StartsWith("Your characters can't be saved", Assert.Single(TestGame.OpenPopUps).Text);

        // The warning is repeated after a reconnect.
        game.Accept();
        game.CutConnection();
        game.AwaitReconnect();
        Assert.Single(TestGame.OpenPopUps);

        // The game is not restarted after this, so the new file shows that saving is tried again
        // by itself.
        Directory.Delete(save);
        game.Step(2);
        Assert.True(File.Exists(save));
    }

    [Fact]
    public void The_realm_starts_without_access_to_its_files()
    {
        var lockFile = Path.Combine(_disk.Path, "realm.json.lock");
        var before = File.ReadAllText(Save);
        File.Delete(lockFile);
        // Even an administrator cannot open a folder as a file.
        Directory.CreateDirectory(lockFile);
        using (var realm = Begin()) Assert.Contains(lockFile, Warning(realm));
        Assert.Equal(before, File.ReadAllText(Save));
    }

    [Fact]
    public void A_second_game_with_the_same_folder_warns_that_it_does_not_save()
    {
        using var first = Begin();
        var before = File.ReadAllText(Save);
        using (var second = Begin())
        {
            Assert.Contains("another window", Warning(second));
            // This change would reach the file when the second realm closes, if that realm were
            // allowed to write.
            Find(second, "Corva")!.Level = 99;
        }
        Assert.Equal((null, before), (Warning(first), File.ReadAllText(Save)));
    }

    [Fact]
    public void Changes_while_the_game_closes_are_saved_too()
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
            // Makes sure that the action is already running when disposal begins. It sleeps for
            // 1.5 seconds, so the level changes while the realm is closing and must still get into
            // the save.
            isBusy.Wait();
        }
        using var next = Begin();
        Assert.Equal(13, Find(next, "Corva")!.Level);
    }

    /// <summary>State that can fail to be saved.</summary>
    sealed class Unreliable
    {
        public bool Fails;
        public int Value { get => Fails ? throw new InvalidOperationException("Cannot be saved.") : 0; set { } }
    }

    [Fact]
    public void Nothing_is_written_if_any_part_cannot_be_saved()
    {
        var before = File.ReadAllText(Save);
        var errors = 0;
        using (var realm = Begin())
        {
            // Replaces the sink from Begin, which would throw the expected error, with one that
            // counts.
            realm.ErrorSink = (_, _) => errors++;
            realm.GetSaved<Unreliable>().Fails = true;
            // This valid change must be lost as well, since a save is written whole or not at all.
            Find(realm, "Corva")!.Level = 13;
        }
        Assert.Equal((true, before), (errors > 0, File.ReadAllText(Save)));
    }
}
