/*
 * Checks the list of notifications and the announcements with their downloaded pictures, each test
 * in a fresh game that Dispose ends. Notifications come from the realm by the notify command or
 * from packets that the test builds itself, and the tests compare the rows on screen with the
 * packets sent. The announcement test uses the web server of the realm, which can refuse requests
 * and counts them.
 */
using SkiaSharp;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class NotificationTests : IDisposable
{
    readonly TestGame _game = TestGame.InWorld();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The rows are looked up at each use, so the window with the list must exist by then.
    /// </summary>
    Rows<NotificationData> List => Game.Persistent.GetBelow<Rows<NotificationData>>()!;

    [Fact]
    public void Notifications_arrive_are_reported_as_read_once_and_can_be_removed()
    {
        var mails = new List<uint>();
        Channels.OpenMail.AddListener(mails.Add);
        // A new account has five notifications.
        _game.Command("notify Harbour, A ship came in");
        Game.Root.Add(new Docks(ScenePart.All.Where(static one => one.Dock == Dock.Signs)));
        _game.Step();
        _game.Click("SignsDock/Notifications");
        _game.Step(0.3);
        Assert.Equal(6, List.Count);
        // Five notifications of the new account and the one from the command are each reported as
        // read.
        Assert.Equal(6, _game.CountSent(PacketCode.NOTIFICATION_VIEW));

        // From here on, the removal has to be the single packet sent. The notification below
        // arrives as already read, so it must not cause another report.
        _game.Sent.Clear();
        const int NO_TEXT = 0;
        const uint ID = 99, AGE = 59, MAIL = 7;
        const bool IS_READ = true;
        _game.Receive(PacketCode.NOTIFICATION_ADD, static packet => packet
            .AddUInt32(ID).AddString("Title").AddInt32(NO_TEXT).AddString("Text").AddInt32(NO_TEXT)
            .AddUInt32(AGE).AddBool(IS_READ).AddUInt32(MAIL).AddString("#ff0000"));
        _game.Locate(List.RowAt(0)).Click("Label");
        Assert.Equal([MAIL], mails);
        _game.Locate(List.RowAt(0)).Click("Button");
        // Seven rows minus the removed one leave six.
        Assert.Equal(6, List.Count);
        Assert.Equal(PacketCode.NOTIFICATION_REMOVE, Assert.Single(_game.Sent).Code);
        // Delegates made from the same method of the same object are equal, so this names the
        // listener added above.
        Channels.OpenMail.RemoveListener(mails.Add);
    }

    [Fact]
    public void Notifications_are_cleared_for_the_next_account()
    {
        const int UNREAD = 2;

        _game.Command("notify Harbour, A ship came in");
        _game.Open<UINotification>();
        _game.Receive(PacketCode.NOTIFICATION_BUTTON, static packet => packet.AddInt32(UNREAD));
        Assert.NotEqual(0, List.Count);

        // Going through the login scene and back stands for a change of account.
        SceneLoader.SetCurrentScene(SceneID.Login);
        SceneLoader.SetCurrentScene(SceneID.Gameplay);
        _game.Step(0.3);
        // With the list packet ignored, a row in the reopened window could only be left from the
        // previous account.
        _game.IgnoredCodes.Add(PacketCode.NOTIFICATION_LIST);
        Assert.Equal(0, UIWindow.Find<UINotification>()!.Unread);
        _game.Open<UINotification>();
        Assert.Equal(0, List.Count);
    }

    [Fact]
    public void Announcements_open_automatically_and_a_missing_image_is_requested_again()
    {
        NetworkManagerCSS.IsReadyForConnection = true;
        // The first download fails, which leaves the picture on but not loaded.
        _game.Realm.Web.RequestsToFail = 1;
        SceneLoader.SetCurrentScene(SceneID.Gameplay);
        _game.WaitUntil(() => _game.SentCSS.Any(static packet => packet.Code == PacketCodeCSS.ANNOUNCEMENT_REQUEST));
        _game.Command("news");
        var picture = Game.Persistent.GetBelow<WebPicture>()!;
        _game.WaitUntil(() => picture.IsOn && _game.Realm.Web.Requests.Any(static path => path.Contains("Tide")));
        _game.Step(0.3);
        Assert.False(picture.IsLoaded);

        using var blank = new SKBitmap(8, 8);
        var file = blank.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        // The pictures exist on the server from here on, so the repeated request can succeed.
        _game.Realm.Web.Bundles.Put("pictures", InMemoryHttpServer.Zip(("NoticeTide.png", file), ("NoticeGames.png", file)));
        var pager = Game.Persistent.GetBelow<UINotice>()!.Node.GetBelow<Pager>()!;
        pager.Page = 2;
        _game.WaitUntil(() => picture.IsLoaded);
        pager.Page = 1;
        _game.WaitUntil(() => picture.IsLoaded);
        pager.Page = 2;
        // There is no wait after the page change, so the picture must already be there when its
        // page returns.
        Assert.True(picture.IsLoaded);
        // The first image was missing once and needed two requests, the other needed one.
        Assert.Equal(3, _game.Realm.Web.Requests.Count(static path => path.Contains("/pictures/")));
    }
}
