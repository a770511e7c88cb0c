/*
 * Checks the base services of the client: manager singletons, settings and saved records, the
 * settings file, node pools and language texts. The tests call these static services directly and
 * often restart the game in between, which shows what is kept in storage and what lives only in
 * memory. A fresh TestDisk stands behind each test, and the settings file is read from and written
 * to its folder. Time passes only where a test calls Game.Step, so delays can be checked to the
 * second.
 */
using System.Numerics;

namespace Talveria.Tests.Client;

public sealed class FoundationTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so no test sees the storage
    /// of another.
    /// </summary>
    readonly TestDisk _disk = new();

    public void Dispose() => _disk.Dispose();

    // Managers

    sealed class Weather : SingletonScriptable<Weather>
    {
        /// <summary>
        /// Being static, the signal outlives the manager that listens to it, so a restart has to
        /// remove the listener.
        /// </summary>
        public static Signal<int> Rain { get; } = new();
        public int Drops { get; private set; }
        public Weather() => Listen(Rain, drops => Drops += drops);
    }

    sealed class Clerk : Singleton<Clerk>
    {
        public int Starts { get; private set; }
        /// <summary>
        /// Counts the calls, which shows both when initialisation runs and that a scene change does
        /// not repeat it.
        /// </summary>
        protected override void InitInstance() => Starts++;
    }

    sealed class Lamp : SingletonSimple<Lamp>;

    [Fact]
    public void A_manager_has_one_instance_until_the_game_restarts()
    {
        var weather = Weather.Instance;
        Weather.Rain.Invoke(2);
        Assert.Same(weather, Weather.Instance);
        // InitInstance has not run yet when Instance returns: Starts is 0 here and 1 after a step
        // and a scene change.
        Assert.Equal((2, 0), (weather.Drops, Clerk.Instance.Starts));
        Game.Step(0.1);
        Game.ChangeScene(() => new Node("next"));
        Assert.Equal(1, Clerk.Instance.Starts);

        Game.Restart();
        Assert.Equal(0, Weather.Rain.Count);
        Assert.NotSame(weather, Weather.Instance);
        Assert.Equal(0, Clerk.Instance.Starts);
    }

    [Fact]
    public void A_second_instance_in_a_scene_is_destroyed()
    {
        var first = Game.Root.Add(new Node("first", new Lamp()));
        var second = Game.Root.Add(new Node("second", new Lamp()));
        Assert.True(second.IsDestroyed);
        Assert.Same(first.Get<Lamp>(), Lamp.Instance);
        // A SingletonSimple is not created on demand, so destroying the registered node leaves
        // Instance null.
        first.Destroy();
        Assert.Null(Lamp.Instance);
    }

    // Settings

    [Fact]
    public void Settings_survive_a_restart_and_reach_their_listeners()
    {
        // Nothing is saved yet, so both reads return the default passed in.
        Assert.True(SettingsManager.GetBool(SettingId.DialogDisplay, true));
        Assert.Equal(-1, SettingsManager.GetInt(SettingId.FPS, -1));
        SettingsManager.Change(SettingId.DialogDisplay, false);
        SettingsManager.Change(SettingId.GammaValue, 70);
        SettingsManager.UpdateSetting(SettingId.NameDisplayNew, "abc", save: true);
        Game.Restart();
        // Values are kept as text whatever their type, in the order in which they were first
        // changed.
        Assert.Equal("""{"data":[{"key":"DialogDisplay","value":"False"},{"key":"GammaValue","value":"70"},{"key":"NameDisplayNew","value":"abc"}]}""",
            Prefs.GetText("Settings"));

        var heard = new List<string>();
        using var dialogs = GameplaySettings.OnDialogState.Listen(value => heard.Add($"dialogs {value}"));
        using var names = GameplaySettings.OnNameDisplay.Listen(value => heard.Add($"names {value}"));
        var applier = Game.Root.Add(new Node("settings", new GameplaySettings()));
        SettingsManager.Change(SettingId.DialogDisplay, true);
        // Without the applier nothing passes changes on, so the last change adds no entry to the
        // list.
        applier.Destroy();
        SettingsManager.Change(SettingId.DialogDisplay, false);
        // Listeners get the saved value at once. "abc" is not a number, so names use the default.
        Assert.Equal(["dialogs False", "names 3", "dialogs True"], heard);
    }

    [Fact]
    public void A_damaged_setting_does_not_affect_others()
    {
        // The entries before FPS are, in order, null, without a usable key, without a value and
        // without any key. DPI therefore falls back to 3, while FPS behind them still reads 4.
        Prefs.Set("Settings", """{"data":[null,{"key":null,"value":"1"},{"key":"DPI","value":null},{"value":"2"},{"key":"FPS","value":"4"}]}""");
        Assert.Equal((3, 4), (SettingsManager.GetInt(SettingId.DPI, 3), SettingsManager.GetInt(SettingId.FPS, 1)));
    }

    [Fact]
    public void A_saved_record_survives_a_restart_unless_it_is_deleted_or_damaged()
    {
        DataStorage.Save("Note", new LanguageRegistry { Language = "x" }, flush: true);
        Game.Restart();
        Assert.Equal("x", DataStorage.Read<LanguageRegistry>("Note")?.Language);

        // Saving null deletes the record, so after the restart even its key is gone.
        DataStorage.Save("Note", null, flush: true);
        Game.Restart();
        Assert.Null(DataStorage.Read<LanguageRegistry>("Note"));
        Assert.False(Prefs.Has("Note"));

        // Unreadable JSON gives null, the same result as a record that does not exist.
        Prefs.Set("Broken", "{");
        Assert.Null(DataStorage.Read<LanguageRegistry>("Broken"));
    }

    [Fact]
    public void Writing_a_value_preserves_other_entries_of_the_settings_file()
    {
        // Blank lines and "nonsense", which has no equals sign, are dropped on writing and
        // "[Mine]" loses its indentation. "Path = a = b" keeps its second equals sign as part of
        // the value.
        File.WriteAllText(Path.Combine(_disk.Path, "Settings.ini"), "Fps = 1\n\n  [Mine]\nnonsense\nPath = a = b\n[Game]\nFps = 75\n");
        // Outside a section, "Fps = 1" is invalid, so it is not kept.
        IniWorker.Init();
        Assert.Equal("60", IniWorker.IniReadValue(IniWorker.Sections.Game, IniWorker.Keys.ResolutionWidth, "60"));
        // The line break inside the value becomes a space. Written as it is, "2" would stand on a
        // line of its own and be lost at the next reading.
        IniWorker.IniWriteValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, "1\n2");
        Assert.Equal(["[Mine]", "Path = a = b", "[Game]", "Fps = 75", "WindowMode = 1 2"], File.ReadAllLines(Path.Combine(_disk.Path, "Settings.ini")));
    }

    [Fact]
    public void The_frame_rate_in_the_settings_file_applies_until_the_player_chooses_one()
    {
        Assert.Equal(60, Start());
        File.WriteAllText(Path.Combine(_disk.Path, "Settings.ini"), "[Game]\nFps = 144\n");
        Assert.Equal(144, Start());
        // The setting holds a converted value, not the rate itself, so it is converted here and
        // back in Start. Once it is saved, the 144 in the file no longer counts.
        SettingsManager.Change(SettingId.FPS, AppHelper.ConvertFromFPS(30));
        Assert.Equal(30, Start());

        // Repeats the steps of a start: the file has to be read before SuggestFrameRate can use
        // its rate. The -1 stands for a setting that was never saved.
        static int Start()
        {
            Game.Restart();
            IniWorker.Init();
            GlobalSettings.SuggestFrameRate();
            return AppHelper.ConvertToFPS(SettingsManager.GetInt(SettingId.FPS, -1));
        }
    }

    // Pools

    [Fact]
    public void A_pool_reuses_idle_instances()
    {
        static Node Template() => new("Arrow") { LocalScale = new Vector3(2) };
        PoolManager.CreatePool("effects", "arrow", Template);
        // A pool created without an amount starts empty, and Spawn does not fill it. Create makes
        // the first instance from the template.
        Assert.Null(PoolManager.Spawn("arrow"));
        var arrow = PoolManager.Create("arrow", Template);
        var place = Game.Root.Add(new Node("place"));
        arrow.SetParent(place);
        arrow.LocalScale = new Vector3(5);

        // During the delay the instance stays active and cannot be spawned again. At 2.1 seconds
        // it is idle.
        PoolManager.Despawn(arrow, 2);
        Assert.True(arrow.Active);
        Assert.Null(PoolManager.Spawn("arrow"));
        Game.Step(2.1);
        Assert.False(arrow.Active);
        Assert.Same(arrow, PoolManager.Spawn("arrow"));
        // Spawning restores the scale of the template, 2, although the last user had set it to 5.
        Assert.Equal((new Vector3(2), true), (arrow.LocalScale, arrow.Active));

        // Clearing spares an instance in use. It is destroyed by the first check after a minute of being idle.
        PoolManager.ClearPool("effects");
        Assert.False(arrow.IsDestroyed);
        PoolManager.Despawn(arrow);
        // After 59 seconds the minute is not over. Another 31 make 90, enough for the next check
        // to have run, and the emptied pool disappears with its last instance.
        Game.Step(59);
        Assert.False(arrow.IsDestroyed);
        Game.Step(31);
        Assert.True(arrow.IsDestroyed);
        Assert.Null(PoolManager.Exist("arrow"));

        // A node that came from no pool has nowhere to return to, so Despawn destroys it.
        var loose = Game.Root.Add(new Node("loose"));
        PoolManager.Despawn(loose);
        Assert.True(loose.IsDestroyed);
    }

    [Fact]
    public void A_full_pool_reuses_its_oldest_instance()
    {
        // The maximum of two also limits the initial instances.
        PoolManager.CreatePool("n", "n", static () => new Node("number"), amount: 5, maxCount: 2);
        var first = PoolManager.Spawn("n")!;
        Game.Step(1);
        var second = PoolManager.Spawn("n")!;
        Assert.NotSame(first, second);
        PoolManager.Despawn(first, 3);
        Game.Step(1);
        PoolManager.Despawn(second, 3);
        // Both are still active, so the one returned first is reused, and its delayed deactivation is cancelled.
        Assert.Same(first, PoolManager.Spawn("n"));
        // The clock now shows 4.5 seconds. The first instance was due at 1 + 3 = 4 and is still
        // active, which proves the cancellation. The second is due at 2 + 3 = 5, so it goes idle
        // only in the next step, at 5.5.
        Game.Step(2.5);
        Assert.Equal((true, true), (first.Active, second.Active));
        Game.Step(1);
        Assert.Equal((true, false), (first.Active, second.Active));
        Assert.Same(second, PoolManager.Spawn("n"));

        PoolManager.Despawn(second);
        // Changing the maximum destroys the idle instance. Afterwards three spawns in a row give
        // three different nodes, where the old limit of two allowed only two.
        PoolManager.Exist("n")!.MaxCount = 3;
        Assert.True(second.IsDestroyed);
        Assert.Equal(3, Enumerable.Range(0, 3).Select(_ => PoolManager.Spawn("n")).Distinct().Count());
    }

    // Texts

    static void LoadTexts()
    {
        // Text 7 stands in both the general file and that of the Isles edition, to show which one
        // wins. The id "x" is not a number, so its tip is skipped. The \' in text 2 is read as a
        // plain apostrophe.
        TestBundle.Add("database",
            ("Database/Text.xml", """<texts><t id="1">Yes</t><t id="2">It\'s {0}</t><t id="7">Seven</t></texts>"""),
            ("Database/Text_Isles.xml", """<texts><t id="7">Seven isles</t></texts>"""),
            ("Database/Tips.xml", """<texts><t id="1">Rest.</t><t id="x">Never read.</t></texts>"""),
            ("Database/Languages.txt", "Portuguese\tPortuguês\nGerman\tDeutsch"));
        // Lacks texts 2 and 7 to force a fallback, and has a text 9 that English does not know.
        TestBundle.Add("database_portuguese", ("Database_Portuguese/Text.xml", """<texts><t id="1">Sim</t><t id="9">Nove</t></texts>"""));
        LanguageManager.AddLanguage("English");
        foreach (var bundle in new[] { "database", "database_portuguese" }) LanguageManager.AddLanguageFromBundle(bundle);
        LanguageManager.LoadDatabase(init: true);
        LanguageManager.LoadLanguageName();
        LanguageManager.FinishLoading();
    }

    [Fact]
    public void The_language_can_be_changed_and_changed_back()
    {
        Edition.Name = "Isles";
        // German is saved and named in Languages.txt, but no bundle supplies it, so English is
        // used and German is not offered.
        DataStorage.Save(DataStorageKey.Language, new LanguageRegistry { Language = "German" }, flush: true);
        LoadTexts();
        Assert.Equal("English", LanguageManager.CurrentSystemLanguage);
        Assert.Equal(["English", "Português"], LanguageManager.Languages.Select(one => one.Value));
        string Texts() => string.Join(", ", TextManager.GetText(1), TextManager.GetText(2), TextManager.GetText(7), TextManager.GetText(9));
        Assert.Equal("Yes, It's {0}, Seven isles, Error Text: 9", Texts());

        var switches = 0;
        using var listening = LanguageManager.OnChangeLanguage.Listen(() => switches++);
        // Text 7 falls back to the first one loaded, not to the edition's. Text 9 does not exist in English, so it is ignored.
        LanguageManager.ChangeLanguage("Português", setting: true);
        // The id 1 is the place of Português in the list of languages checked above.
        Assert.Equal(("Sim, It's {0}, Seven, Error Text: 9", 1), (Texts(), LanguageManager.CurrentLanguageID));
        LanguageManager.ChangeLanguage("English", setting: false);
        Assert.Equal(("Yes, It's {0}, Seven isles, Error Text: 9", 2), (Texts(), switches));

        Assert.Equal("Rest.", LanguageManager.GetRandomText(LanguageFile.Tips));
        // A missing text is empty in this file, unlike in the main text file, where the error text
        // with the id appears. A default given by the caller takes precedence over both.
        Assert.Equal("", LanguageManager.GetText(LanguageFile.Monster, 3));
        Assert.Equal("?", LanguageManager.GetText(LanguageFile.Text, 9, "?"));
    }

    /// <summary>
    /// An expected null stands for the language of the device. Names are compared with regard to
    /// case, so "portuguese" is unknown, while "ChineseTraditional" is accepted and read as
    /// "Chinese".
    /// </summary>
    [Theory]
    [InlineData("ChineseTraditional", "Chinese")]
    [InlineData("Portuguese", "Portuguese")]
    [InlineData("portuguese", null)]
    [InlineData("", null)]
    public void The_saved_language_is_used_or_else_that_of_the_device(string stored, string? expected)
    {
        DataStorage.Save(DataStorageKey.Language, new LanguageRegistry { Language = stored }, flush: true);
        Assert.Equal(expected ?? SystemLanguage.Device, LanguageManager.CurrentSystemLanguage);
    }

    /// <summary>
    /// The region does not matter for Brazil, and Bokmål (nb) counts simply as Norwegian.
    /// </summary>
    [Theory]
    [InlineData("nb-NO", "Norwegian")]
    [InlineData("pt-BR", "Portuguese")]
    public void The_language_of_the_device_follows_from_its_culture(string culture, string language) => Assert.Equal(language, SystemLanguage.Of(new(culture)));
}
