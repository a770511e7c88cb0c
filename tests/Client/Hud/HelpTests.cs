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
    public void The_button_of_a_window_leads_to_the_page_of_its_tab(Key key, string title)
    {
        _game.Strike(key);
        _game.Click(UIWindow.FocusedWindow!.Help!);
        Assert.Equal(title, _game.Look<UIWindowHelp>().Text("_poster"));
    }

    [Fact]
    public void Every_topic_has_pages_with_drawings_and_a_button_that_shows()
    {
        var pages = TutorialPage.Load();
        Assert.All(pages.SelectMany(static page => page.ImageFile.Split(',')), static name => Assert.NotNull(Enum.Parse<ItemArt>(name).Sprite));
        Assert.All(Game.Root.All<UIHelp>(),
            button => Assert.Contains(pages, page => page.Topic == button.Topic && DatabaseManager.GetTutorialState(page.Topic)));
    }

    [Fact]
    public void The_keys_are_those_of_the_menu()
    {
        _game.Strike(Key.F1);
        var texts = string.Join('|', _game.Look<UIWindowHelp>().Click($"{HelpTopic.KEYS}").Texts);
        Assert.Contains("|V|Stats|", texts);
        Assert.Contains("|F1|Help", texts);
    }

    [Fact]
    public void A_picture_from_the_web_is_tried_again_until_it_is_there_and_only_web_links_open()
    {
        var pages = TutorialPage.Parse($"1\tOne\t{_game.Realm.Web.PictureUrl("NoticeTide")}\thttps://example.org/more\n1\tTwo\tMap\tfile:///bin/sh");
        var window = Game.Scene!.Add(new UIWindow("Help", window => new UIWindowHelp(window, () => pages)) { Size = WindowSize.Wide });
        _game.Realm.Web.Failures = 1;
        window.Show();
        _game.Step(0.5);
        var help = _game.Look(window);
        Assert.False(help.Find<WebPicture>("_image").IsLoaded);

        for (var visit = 0; visit < 2; visit++)
        {
            // The link of the second page leads to a file, and must not open.
            help.Click("_next").Click("_externalLinkButton").Click("_previous");
            _game.Until(() => help.Find<WebPicture>("_image").IsLoaded);
        }
        help.Click("_externalLinkButton");
        Assert.Equal(["https://example.org/more"], _game.Pages);
        // The first request failed. The second brought the picture, and the last visit needed no other.
        Assert.Equal(2, _game.Realm.Web.Requests.Count(static path => path.EndsWith("/NoticeTide", StringComparison.Ordinal)));
    }
}
