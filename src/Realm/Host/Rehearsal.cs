using System.Collections.Concurrent;
using SkiaSharp;
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>
/// The game of this process and a realm, joined by memory and stepped by hand, for tests, samples and measurements. What
/// either of them throws or reports is noted as an error.
/// </summary>
public class Rehearsal : Visitor, IDisposable
{
    public const string ACCOUNT = "tester", PASSWORD = "secret", NAME = "Corva";

    /// <summary>Every rehearsal takes place at this time, and its clock goes by its steps.</summary>
    static readonly DateTime s_beginning = new(2026, 12, 23, 12, 0, 0);

    /// <summary>Bundles never change, so they and all that is made of them serve every game of this process.</summary>
    static readonly ConcurrentDictionary<BundleInfo, Bundle> s_bundles = [];

    readonly List<string> _errors = [];
    readonly List<IDisposable> _listening = [];
    readonly string? _artFolder;
    readonly string _language;
    (int Width, int Height) _size = (1920, 1080);
    string? _dataFolder;

    /// <summary>Whether this rehearsal was restarted, and so saves what happens.</summary>
    bool _isKeeping;

    /// <summary>The seconds that its steps have taken so far.</summary>
    double _passed;

    /// <param name="artFolder">Bundles for the realm to hand out, besides those that are put there by hand.</param>
    /// <param name="language">The game's language, whatever this machine speaks.</param>
    public Rehearsal(string? artFolder = null, string language = SystemLanguage.English)
    {
        _artFolder = artFolder;
        _language = language;
        RealTime.Use(() => s_beginning.AddSeconds(_passed));
        _listening.Add(Client.Foundation.PopUp.OnRequest.Listen(PopUps.Add));
        _listening.Add(SceneLoader.OnLoadSceneRequest.Listen(SceneRequests.Add));
        _listening.Add(AssetLoader.OnMiss.Listen(Misses.Add));
        Begin();
    }

    public PracticeRealm Realm { get; private set; } = null!;

    /// <summary>The player who joined last: this game's own, until a test brings another.</summary>
    public Session Player => Realm.Players.Last();

    /// <summary>What the game has sent to the game server.</summary>
    public List<InPacket> Sent { get; } = [];

    /// <summary>What the game has sent to the connect server.</summary>
    public List<InPacket> SentCSS { get; } = [];
    public List<PopUpData> PopUps { get; } = [];
    public List<SceneID> SceneRequests { get; } = [];

    /// <summary>The pages that the game wanted to open in the browser.</summary>
    public List<string> Pages { get; } = [];

    /// <summary>The pictures, models and sounds that the game looked for in vain.</summary>
    public List<string> Misses { get; } = [];

    /// <summary>Set by a test in which the server names texts that don't exist. Otherwise a missing text is an error in town, where all are loaded.</summary>
    public bool MayMissTexts { get; set; }

    /// <summary>Codes that the game servers hear and do not answer.</summary>
    public ISet<ushort> Unanswered => Realm.Unanswered;

    protected override IEnumerable<string> Faults => _errors;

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
        AppHelper.Browser = Pages.Add;
        foreach (var server in Realm.Servers)
            server.OnReceived = (code, body) => (server.IsGame ? Sent : SentCSS).Add(new(code, body));
    }

    protected override void Frame(double seconds)
    {
        _passed += seconds;
        Realm.Step(seconds);
        Game.Step(seconds);
    }

    // The way in

    /// <summary>Logs in on the game server, without any screen.</summary>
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
        Until(() => Realm.Players.Any(static player => player.Account is not null));
        Step();
        // No screen listens for the answer and ends the time limit of the login.
        NetworkManager.AbortAuthThread();
    }

    /// <summary>
    /// Brings a new character into the town, in the real scene with all its texts, tables and windows. From here on the game
    /// goes the same way every time: chance is seeded, and nothing waits for another thread.
    /// </summary>
    /// <param name="isBeginner">With no more than players begin with, instead of a bag full of things to try.</param>
    public void EnterTown(byte characterClass = CharacterClass.DarkWizard, (int Width, int Height)? size = null, bool isBeginner = false)
    {
        const byte GENDER = 0;

        _size = size ?? _size;
        _dataFolder = Directory.CreateTempSubdirectory("talveria-").FullName;
        Wake();
        LogIn();
        // Neither the first steps nor the welcome package are to come in between.
        Player.Account!.IsTaught = true;
        Player.Account.Kept<WelcomeAnswers.Welcome>().IsGiven = true;
        OutPacket.Create(PacketCode.CHARACTER_CREATE).AddUInt8(characterClass).AddUInt8(GENDER).AddString(NAME).Send();
        Step();
        if (!isBeginner) ItemsAnswers.Begin(Player.Account.Characters[0], [.. Treasures(characterClass), .. ItemsAnswers.Provisions, Thing.Coins(5000)]);
        Play();
    }

    /// <summary>What the class wears later on, each piece of it rare in another way.</summary>
    static IEnumerable<Thing> Treasures(byte characterClass)
    {
        // What is rare about a piece; its id is filled in below.
        Thing[] rarities =
            [new(0) { Luck = 1 }, new(0) { Excellent = 0b100000 }, new(0) { Ancient = new(2) }, new(0) { Option = 2 }, new(0) { Sockets = [new()] }];
        return ItemList.Outfit(characterClass, tier: 2).Select((worn, place) =>
        {
            var piece = new Thing(worn.Item);
            if (!Upgrades.IsArms(piece)) return piece;
            return rarities[place % rarities.Length] with { Id = piece.Id, Level = (byte)(place * 2) };
        });
    }

    /// <summary>Ends game and realm, starts both on what they have kept, and plays the character again.</summary>
    public void Restart()
    {
        if (!_isKeeping) Realm.Get<KeepingAnswers>().Begin();
        _isKeeping = true;
        End();
        Begin();
        Wake();
        Realm.Get<KeepingAnswers>().Begin();
        LogIn();
        Play();
    }

    /// <summary>All that the first screens do.</summary>
    void Wake()
    {
        if (Realm.Web.Bundles.Find(AssetBundleID.DB) is null) throw new MissingException("The art is missing; building src/Art makes it.");
        Window.Resize(_size.Width, _size.Height);
        Screen.Resize(_size.Width, _size.Height);
        UseArtAtHand();
        foreach (var bundle in Realm.Web.Bundles.All) AssetBundleManager.AddData(Realm.Web.BundleUrl, new(bundle.Id, bundle.Size, bundle.Version));
        foreach (var bundle in Realm.Web.Bundles.All)
            if (AssetBundleID.KeepInMemory(bundle.Id)) AssetManager.AddAssetBundle(bundle.Id, Open(bundle.Id));
        DataFolder.Open(_dataFolder);
        LanguageManager.AddLanguage(SystemLanguage.English);
        InitScene.SuggestSettings();
        UICheckUpdate.LoadDatabase();
    }

    /// <summary>Seeds chance and takes the bundles that this process has open, so that nothing waits for another thread.</summary>
    public void UseArtAtHand()
    {
        Game.Random = new(1);
        Realm.Random = new(1);
        Background.IsInStep = true;
        BundleCache.FindAtHand = Open;
    }

    Bundle? Open(string id) =>
        Realm.Web.Bundles.Find(id) is { } info ? s_bundles.GetOrAdd(info, _ => new(id, Realm.Web.Bundles.Read(id)!)) : null;

    void Play()
    {
        var character = Player.Account!.Characters[0];
        LoginData.Account = ACCOUNT;
        LoginData.Password = PASSWORD;
        // Without a launcher, the game takes the connect server that Begin has named.
        ConnectServerService.LauncherUrl = "";
        WorldEntry entry = default;
        using (PacketReceiver.Listen(PacketCode.CHARACTER_SELECT, packet => entry = packet.Succeeded() ? WorldEntry.Read(packet) : default))
        {
            OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
            Step();
        }
        UserManager.ID = character.Id;
        UserManager.Name = character.Name;
        CharacterManager.ClassData = character.ClassData;
        GameDefines.NameLenghtMin = StartupAnswers.MIN_NAME;
        GameDefines.NameLenghtMax = StartupAnswers.MAX_NAME;
        UserManager.Enter(entry);
        LiveSettingFlag.SendFlags();
        Scenes.Begin(SceneID.Gameplay);
        // The link to the connect server opens, as it does on the first screen.
        Channels.UpdateInit.Invoke();
        AwaitWorld();
        Sent.Clear();
        SentCSS.Clear();
        SceneRequests.Clear();
    }

    // The other side

    /// <summary>Lets the game server send a packet, and the game take it.</summary>
    public void Receive(ushort code, Action<OutPacket>? body = null)
    {
        Player.Send(code, body);
        Step();
    }

    /// <summary>Lets the connect server send a packet, and the game take it.</summary>
    public void ReceiveCSS(ushort code, Action<OutPacket>? body = null)
    {
        Realm.ConnectServer.Sessions[^1].Send(code, body);
        Step();
    }

    /// <summary>Follows the link on the page that was opened last, as the player would in the browser; false where it has none.</summary>
    public bool CheckOut()
    {
        var page = Realm.Checkout.Visit(new Uri(Pages[^1]).PathAndQuery);
        if (Checkout.LinkOf(page) is not { } link) return false;
        Realm.Checkout.Visit(link);
        Step();
        return true;
    }

    /// <summary>Breaks the link to the game server.</summary>
    public void CutLink()
    {
        Player.Close();
        Step(0.1);
    }

    /// <summary>Waits until the game has found its way back into the world.</summary>
    public void ComeBack()
    {
        Until(() => Realm.Players.Any(static player => player.Character is not null));
        Step();
        AwaitWorld();
    }

    // What a player sees

    /// <summary>Everything flat on the screen as it is now.</summary>
    public SKImage Draw()
    {
        using var device = new BitmapDevice(_size.Width, _size.Height);
        Screen.Device = device;
        try { return device.Take(Theme.Shade); }
        finally { Screen.Device = null; }
    }

    /// <summary>Writes the screen to a PNG file; with the world behind it while a window is open.</summary>
    public void Picture(string path)
    {
        if (Window.IsOpen)
        {
            // The first frames build what comes into view.
            for (var i = 0; i < 2; i++) Window.RunFrame(0.001);
            Window.TakePicture(path);
            // The picture is written at the end of this frame.
            Window.RunFrame(0.001);
            return;
        }
        using var picture = Draw();
        BitmapDevice.Save(picture, path);
    }

    /// <summary>The errors up to now, which are forgotten with that.</summary>
    public List<string> TakeErrors()
    {
        var errors = _errors.ToList();
        _errors.Clear();
        return errors;
    }

    void End()
    {
        if (_dataFolder is not null && !MayMissTexts)
            _errors.AddRange(LanguageManager.Missing.Select(static text => $"There is no text {text.Id} in {text.File}."));
        Game.Restart();
        Realm.Dispose();
        if (_dataFolder is not null) DataFolder.Open(null);
    }

    public virtual void Dispose()
    {
        End();
        foreach (var listening in _listening) listening.Dispose();
        Logger.Sink = null;
        PacketLink.Dial = TcpWire.Connect;
        Http.Use(null);
        RealTime.Use(null);
        if (_dataFolder is not null) Directory.Delete(_dataFolder, recursive: true);
        GC.SuppressFinalize(this);
    }
}
