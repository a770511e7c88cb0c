using System.Collections.Concurrent;
using SkiaSharp;
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>
/// The game and a practice realm, connected in memory and stepped by the caller, for tests, the gallery and benchmarks. Exceptions
/// and error reports of both are collected.
/// </summary>
public class SimulatedGame : GameDriver, IDisposable
{
    public const string ACCOUNT = "tester", PASSWORD = "secret", NAME = "Corva";

    /// <summary>The date and time at which each instance starts. Its clock advances only in steps.</summary>
    static readonly DateTime s_beginning = new(2026, 12, 23, 12, 0, 0);

    /// <summary>Open bundles. All instances in this process share them and their assets, because they never change.</summary>
    static readonly ConcurrentDictionary<BundleInfo, Bundle> s_bundles = [];

    readonly List<string> _errors = [];
    readonly List<IDisposable> _subscriptions = [];
    readonly string? _artFolder;
    readonly string _language;
    (int Width, int Height) _size = (1920, 1080);
    string? _dataFolder;

    /// <summary>Whether the realm saves its state, which begins with the first restart.</summary>
    bool _isSaving;

    /// <summary>The seconds of all steps so far.</summary>
    double _passed;

    /// <param name="artFolder">The folder of the bundles that the realm serves; null for none.</param>
    /// <param name="language">The game's language, regardless of this machine's.</param>
    public SimulatedGame(string? artFolder = null, string language = SystemLanguage.English)
    {
        _artFolder = artFolder;
        _language = language;
        RealTime.ReplaceClock(() => s_beginning.AddSeconds(_passed));
        _subscriptions.Add(Client.Foundation.PopUp.OnRequest.Listen(PopUps.Add));
        _subscriptions.Add(SceneLoader.OnLoadSceneRequest.Listen(SceneRequests.Add));
        _subscriptions.Add(AssetLoader.OnMissing.Listen(MissingAssets.Add));
        Begin();
    }

    public PracticeRealm Realm { get; private set; } = null!;

    /// <summary>The player who joined last: this game's own, unless a test has added others.</summary>
    public Session Player => Realm.Players.Last();

    /// <summary>Packets to the game server.</summary>
    public List<InPacket> Sent { get; } = [];

    /// <summary>Packets to the connect server.</summary>
    public List<InPacket> SentCSS { get; } = [];
    public List<PopUpData> PopUps { get; } = [];
    public List<SceneID> SceneRequests { get; } = [];
    public List<string> OpenedUrls { get; } = [];
    public List<string> MissingAssets { get; } = [];

    /// <summary>Allows the server to use missing texts. Otherwise, each is an error after <see cref="EnterTown"/>, which loads all texts.</summary>
    public bool AllowsMissingTexts { get; set; }

    public ISet<ushort> IgnoredCodes => Realm.IgnoredCodes;

    protected override IEnumerable<string> Errors => _errors;

    void Begin()
    {
        Realm = new(_artFolder);
        Game.Restart();
        DataStorage.Save(DataStorageKey.Language, new LanguageRegistry { Language = _language }, flush: false);
        Screen.Resize(_size.Width, _size.Height);
        Realm.ErrorSink = Game.ErrorSink = (e, where) => _errors.Add($"{where}: {e}");
        Logger.Sink = static (e, data, isReported) => { if (isReported) Game.ErrorSink(e, data); };
        Boot.Init();
        UIManager.Start();
        PacketLink.Dial = Realm.Dial;
        Http.Use(Realm.Web.CreateHandler());
        SceneLoader.TenantDatabase = new() { ConnectServerPort = Realm.ConnectServer.Port };
        AppHelper.Browser = url =>
        {
            OpenedUrls.Add(url);
            return Task.FromResult(true);
        };
        AppHelper.HostsOthers = () => Realm.PlayingCount > 1;
        foreach (var server in Realm.Servers)
            server.OnReceived = (code, body) => (server.IsGame ? Sent : SentCSS).Add(new(code, body));
    }

    protected override void Frame(double seconds)
    {
        _passed += seconds;
        Realm.Step(seconds);
        Game.Step(seconds);
    }

    // Login

    /// <summary>Logs in on the game server, without the login screen.</summary>
    public void LogIn()
    {
        var account = Realm.Accounts.Find(ACCOUNT) ?? Realm.Accounts.Add(ACCOUNT, PASSWORD);
        account.Data = "ticket";
        account.Token = "token";
        account.Language = _language;
        LoginData.AccountID = account.Id;
        LoginData.AccountData = account.Data;
        LoginData.JWT = account.Token;
        LoginData.ChannelId = 1;
        NetworkManager.Connect(Server.HOST, Realm.GameServers[0].Port);
        WaitUntil(() => Realm.Players.Any(static player => player.Account is not null));
        Step();
        // The login screen would do this when the answer arrives.
        NetworkManager.AbortAuthThread();
    }

    /// <summary>
    /// Enters the town with a new character, in the complete game scene. From then on, every run is the same: random numbers are
    /// seeded, and no other thread is involved.
    /// </summary>
    /// <param name="isBeginner">Gives the character only what players start with, instead of an inventory full of items to test.</param>
    public void EnterTown(byte characterClass = CharacterClass.DarkWizard, (int Width, int Height)? size = null, bool isBeginner = false)
    {
        const byte GENDER = 0;

        _size = size ?? _size;
        _dataFolder = Directory.CreateTempSubdirectory("talveria-").FullName;
        LoadGameData();
        LogIn();
        // Prevents the tutorial and the welcome package from opening.
        Player.Account!.IsTaught = true;
        Player.Account.GetSaved<WelcomeAnswers.Welcome>().IsGiven = true;
        OutPacket.Create(PacketCode.CHARACTER_CREATE).AddUInt8(characterClass).AddUInt8(GENDER).AddString(NAME).Send();
        Step();
        if (!isBeginner) ItemsAnswers.GiveStartingItems(Player.Account.Characters[0], [.. RareGear(characterClass), .. ItemsAnswers.Provisions, Thing.Coins(5000)]);
        Play();
    }

    /// <summary>Tier 2 equipment of a class, with all kinds of bonuses.</summary>
    static IEnumerable<Thing> RareGear(byte characterClass)
    {
        // The ids are set below.
        Thing[] bonuses =
            [new(0) { Luck = 1 }, new(0) { Excellent = 0b100000 }, new(0) { Ancient = new(2) }, new(0) { Option = 2 }, new(0) { Sockets = [new()] }];
        return ItemList.Outfit(characterClass, tier: 2).Select((worn, place) =>
        {
            var piece = new Thing(worn.Item);
            if (!Upgrades.IsWeaponOrArmour(piece)) return piece;
            return bonuses[place % bonuses.Length] with { Id = piece.Id, Level = (byte)(place * 2) };
        });
    }

    /// <summary>Restarts the game and the realm with their saved data, and enters the world again.</summary>
    public void Restart()
    {
        if (!_isSaving) Realm.Get<KeepingAnswers>().StartSaving();
        _isSaving = true;
        End();
        Begin();
        LoadGameData();
        Realm.Get<KeepingAnswers>().StartSaving();
        LogIn();
        Play();
    }

    /// <summary>Loads the bundles, settings and texts, like the start screens.</summary>
    void LoadGameData()
    {
        if (Realm.Web.Bundles.Find(AssetBundleID.DB) is null) throw new MissingException("The art is missing. Build src/Art to generate it.");
        Window.Resize(_size.Width, _size.Height);
        Screen.Resize(_size.Width, _size.Height);
        MakeDeterministic();
        foreach (var bundle in Realm.Web.Bundles.All) AssetBundleManager.AddData(Realm.Web.BundleUrl, new(bundle.Id, bundle.Size, bundle.Version));
        foreach (var bundle in Realm.Web.Bundles.All)
            if (AssetBundleID.KeepInMemory(bundle.Id)) AssetManager.AddAssetBundle(bundle.Id, Open(bundle.Id));
        DataFolder.Open(_dataFolder);
        LanguageManager.AddLanguage(SystemLanguage.English);
        InitScene.SuggestMovementType();
        UICheckUpdate.LoadDatabase();
    }

    /// <summary>Makes every run the same: seeds the random numbers, and loads assets on this thread, from bundles that are already open.</summary>
    public void MakeDeterministic()
    {
        Game.Random = new(1);
        Realm.Random = new(1);
        Background.RunsOnMainThread = true;
        BundleCache.FindOpenBundle = Open;
    }

    Bundle? Open(string id) =>
        Realm.Web.Bundles.Find(id) is { } info ? s_bundles.GetOrAdd(info, _ => new(id, Realm.Web.Bundles.Read(id)!)) : null;

    void Play()
    {
        var character = Player.Account!.Characters[0];
        LoginData.Account = ACCOUNT;
        LoginData.Password = PASSWORD;
        // Without a launcher, the game uses the connect server's port from Begin.
        ConnectServerService.LauncherUrl = "";
        WorldEntry entry = default;
        using (PacketReceiver.Listen(PacketCode.CHARACTER_SELECT, packet => entry = packet.GetSuccess() ? WorldEntry.Read(packet) : default))
        {
            OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
            Step();
        }
        UserManager.ID = character.Id;
        UserManager.Name = character.Name;
        CharacterManager.ClassData = character.ClassData;
        GameDefines.NameLenghtMin = StartupAnswers.MIN_NAME;
        GameDefines.NameLenghtMax = StartupAnswers.MAX_NAME;
        UserManager.EnterWorld(entry);
        LiveSettingFlag.SendFlags();
        Scenes.Begin(SceneID.Gameplay);
        // Connects to the connect server, like the start screen.
        Channels.UpdateInit.Invoke();
        AwaitWorld();
        Sent.Clear();
        SentCSS.Clear();
        SceneRequests.Clear();
    }

    // Server

    /// <summary>Sends a packet from the game server to the game.</summary>
    public void Receive(ushort code, Action<OutPacket>? body = null)
    {
        Player.Send(code, body);
        Step();
    }

    /// <summary>Sends a packet from the connect server to the game.</summary>
    public void ReceiveCSS(ushort code, Action<OutPacket>? body = null)
    {
        Realm.ConnectServer.Sessions[^1].Send(code, body);
        Step();
    }

    /// <summary>Opens the last URL and clicks the link on its page, like a player in the browser. False if the page has no link.</summary>
    public bool CheckOut()
    {
        var page = Realm.Checkout.Visit(new Uri(OpenedUrls[^1]).PathAndQuery);
        if (Checkout.LinkOf(page) is not { } link) return false;
        Realm.Checkout.Visit(link);
        Step();
        return true;
    }

    public void CutConnection()
    {
        Player.Close();
        Step(0.1);
    }

    /// <summary>Waits until the game has reconnected and entered the world.</summary>
    public void AwaitReconnect()
    {
        WaitUntil(() => Realm.Players.Any(static player => player.Character is not null));
        Step();
        AwaitWorld();
    }

    // Screen

    /// <summary>The user interface, without the 3D world.</summary>
    public SKImage Draw()
    {
        using var device = new BitmapDevice(_size.Width, _size.Height);
        Screen.Device = device;
        try { return device.Take(Theme.Shade); }
        finally { Screen.Device = null; }
    }

    /// <summary>Saves the screen as a PNG file. It contains the 3D world only with a native window.</summary>
    public void SaveScreenshot(string path)
    {
        if (Window.IsOpen)
        {
            // The first frames prepare what comes into view.
            for (var i = 0; i < 2; i++) Window.RunFrame(0.001);
            Window.TakePicture(path);
            // The file is written at the end of this frame.
            Window.RunFrame(0.001);
            return;
        }
        using var picture = Draw();
        BitmapDevice.Save(picture, path);
    }

    /// <summary>Returns the errors so far, and clears them.</summary>
    public List<string> TakeErrors()
    {
        var errors = _errors.ToList();
        _errors.Clear();
        return errors;
    }

    void End()
    {
        if (_dataFolder is not null && !AllowsMissingTexts)
            _errors.AddRange(LanguageManager.Missing.Select(static text => $"There is no text {text.Id} in {text.File}."));
        Game.Restart();
        Realm.Dispose();
        if (_dataFolder is not null) DataFolder.Open(null);
    }

    public virtual void Dispose()
    {
        End();
        foreach (var subscription in _subscriptions) subscription.Dispose();
        Logger.Sink = null;
        PacketLink.Dial = TcpWire.Connect;
        Http.Use(null);
        RealTime.ReplaceClock(null);
        if (_dataFolder is not null) Directory.Delete(_dataFolder, recursive: true);
        GC.SuppressFinalize(this);
    }
}
