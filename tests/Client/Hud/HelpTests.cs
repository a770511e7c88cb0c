/*
 * Checks the help window: its pages, the buttons that lead to them and the links and images on
 * them. Most tests use the real pages and compare them with the rest of the client, so a new help
 * button or image name without its counterpart fails here. The last test builds a window from its
 * own pages, to control downloads and links.
 */
using Talveria.Client.Hud;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class HelpTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(Key.C, "Equipment")]
    [InlineData(Key.V, "Stats and titles")]
    [InlineData(Key.K, "Learning and raising skills")]
    [InlineData(Key.L, "The master tree")]
    [InlineData(Key.M, "Maps and warps")]
    [InlineData(Key.O, "Battles")]
    public void The_help_button_of_a_window_opens_the_page_of_its_tab(Key key, string title)
    {
        _game.PressKey(key);
        _game.Click(UIWindow.FocusedWindow!.Help!);
        Assert.Equal(title, _game.Locate<UIWindowHelp>().Text("_poster"));
    }

    [Fact]
    public void Every_help_page_has_images_and_every_help_button_has_a_page()
    {
        var pages = TutorialPage.Load();
        // A page may name several images, separated by commas. Enum.Parse throws on an unknown
        // name, so a typing error fails the test too.
        Assert.All(pages.SelectMany(static page => page.ImageFile.Split(',')), static name => Assert.NotNull(Enum.Parse<ItemArt>(name).Sprite));
        // A page must exist for the topic and also be enabled in the database.
        Assert.All(Game.Root.All<UIHelp>(),
            button => Assert.Contains(pages, page => page.Topic == button.Topic && DatabaseManager.GetTutorialState(page.Topic)));
    }

    [Fact]
    public void The_table_of_keys_matches_the_menu()
    {
        _game.PressKey(Key.F1);
        // Joining with a bar makes neighbouring cells searchable, so that a key is matched
        // together with its own action.
        var texts = string.Join('|', _game.Locate<UIWindowHelp>().Click($"{HelpTopic.KEYS}").Texts);
        Assert.Contains("|V|Stats|", texts);
        Assert.Contains("|F1|Help", texts);
    }

    [Fact]
    public void A_failed_download_of_an_image_is_retried_and_only_web_links_open()
    {
        // The columns are topic, title, image and link. Both lines have topic 1 and so become two
        // pages to turn between.
        var pages = TutorialPage.Parse($"1\tOne\t{_game.Realm.Web.PictureUrl("NoticeTide")}\thttps://example.org/more\n1\tTwo\tMap\tfile:///bin/sh");
        var window = Game.Scene!.Add(new UIWindow("Help", window => new UIWindowHelp(window, () => pages)) { Size = WindowSize.Wide });
        // Must be set before the window opens, because showing the first page starts the download.
        _game.Realm.Web.RequestsToFail = 1;
        window.Show();
        _game.Step(0.5);
        var help = _game.Locate(window);
        Assert.False(help.Find<WebPicture>("_image").IsLoaded);

        // Coming back to the page is what retries the failed image. The second round shows that a
        // loaded one is not requested again.
        for (var visit = 0; visit < 2; visit++)
        {
            // The second page links to a local file, which must not open.
            help.Click("_next").Click("_externalLinkButton").Click("_previous");
            _game.WaitUntil(() => help.Find<WebPicture>("_image").IsLoaded);
        }
        help.Click("_externalLinkButton");
        Assert.Equal(["https://example.org/more"], _game.OpenedUrls);
        // The first request failed. The second loaded the image, and the last visit needed no other.
        Assert.Equal(2, _game.Realm.Web.Requests.Count(static path => path.EndsWith("/NoticeTide", StringComparison.Ordinal)));
    }
}
