using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The help window, with several pages per topic. The help buttons of other windows open it at the page about them.</summary>
/// <param name="load">Loads the pages when the window first opens.</param>
public sealed partial class UIWindowHelp(UIWindow window, Func<List<TutorialPage>> load) : Panel
{
    List<TutorialPage> _tutorialPages = [];
    string _urlLink = "";

    List<TutorialPage> PagesOfTopic => _tutorialPages.FindAll(page => page.Topic == _topics.Selected?.Id);

    protected override void OnCreate()
    {
        WhenOpened(window, Fill);
        Listen(Channels.OpenHelp, Open);
    }

    void Fill()
    {
        if (_tutorialPages.Count == 0) _tutorialPages = load();
        ShowError(false);
        _topics.Fill(s_topics.Where(topic => topic.Id == HelpTopic.KEYS || _tutorialPages.Exists(page => page.Topic == topic.Id)));
        _topics.SelectCurrentOrFirst();
    }

    /// <param name="part">The page within the topic, from 1. An invalid page opens the nearest one, and an unknown topic the first.</param>
    void Open(int topic, int part)
    {
        window.Show();
        _topics.Select(topic);
        if (_topics.HasSelected) _page.Page = part;
        else _topics.SelectCurrentOrFirst();
    }

    void ShowTopic(Topic topic)
    {
        var isKeys = topic.Id == HelpTopic.KEYS;
        _keys.Visible = isKeys;
        _sheet.Visible = !isKeys;
        _page.SetPages(1, PagesOfTopic.Count);
        HandlePageChanged(1);
    }

    void HandlePageChanged(int number)
    {
        if (PagesOfTopic.ElementAtOrDefault(number - 1) is not { } page) return;
        var isFromWeb = Http.IsWebAddress(page.ImageFile);
        var drawings = isFromWeb ? [] : page.ImageFile.Split(',');
        _image.Url = isFromWeb ? page.ImageFile : "";
        _image.Visible = isFromWeb;
        // The name seeds the generated landscape, so that it differs between pages.
        _poster.Scenery = new(Name: page.ImageFile, _topics.Selected!.Mood);
        _poster.Title = page.Title;
        for (var i = 0; i < DRAWINGS; i++)
            _poster.Icons[i].Sprite = Enum.TryParse<ItemArt>(drawings.ElementAtOrDefault(i), out var art) ? art.Sprite : null;
        _description.Fill(page.Paragraphs);
        _urlLink = page.Link;
        _externalLinkButton.Visible = page.Link != "";
    }

    void HandleClick() => AppHelper.OpenURL(_urlLink);

    /// <summary>Handles a server's answer that it has no help. The only field is unused. Nothing calls this yet.</summary>
    public void HandleData(InPacket packet)
    {
        packet.GetBool();
        window.Show();
        ShowError(true);
    }

    void ShowError(bool isError)
    {
        _errorPanel.Visible = isError;
        _content.Visible = !isError;
    }
}
