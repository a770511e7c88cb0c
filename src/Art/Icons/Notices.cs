/*
 * Registers one PNG for each announcement and each row of Banners.txt. Both kinds take their item
 * sprite from Placards and are put together by Posters.Png. They differ in who writes the words:
 * Notice draws title and text into the picture, while Banner leaves them out.
 */
using Talveria.Engine;

namespace Talveria.Art.Icons;

/// <summary>The realm's announcements, which the game downloads, and the event window's banners from Banners.txt.</summary>
public static class Notices
{
    /// <summary>
    /// ItemSize serves notices and banners alike, although a banner is only 306 pixels high.
    /// </summary>
    const int Width = 1440, Height = 810, ItemSize = 540;
    const int BannerWidth = 900, BannerHeight = 306;

    /// <summary>
    /// The scenery's name is also the file name, so each language needs a name of its own, such as
    /// NoticeTide and NoticeTide_pt.
    /// </summary>
    static readonly (Scenery Scenery, string Item, string Title, string Text)[] s_all =
    [
        (new("NoticeTide", Mood.Tide, Skyline.Ribs), "lantern", "The Ghost Tide", "Light the road lamps before it rises."),
        (new("NoticeGames", Mood.Noon, Skyline.Masts), "trophy", "Harbour Games", "Meet in the old dry dock, every evening."),
        (new("NoticeTide_pt", Mood.Tide, Skyline.Ribs), "lantern", "A Maré Fantasma", "Acenda os lampiões da estrada antes que ela suba."),
        (new("NoticeGames_pt", Mood.Noon, Skyline.Masts), "trophy", "Jogos do Porto", "Encontro no velho dique seco, toda noite."),
    ];

    public static void AddTo(ArtBook book)
    {
        // Columns 0 and 1 form the file name and must be unique together; then come mood, skyline
        // and item. The item also serves as the scenery's name.
        foreach (var row in Source.Rows("Icons/Banners.txt"))
            book.Add("event_banner", bundle => bundle.Add($"Banner_{row[0]}_{row[1]}.png", Banner(row[2], row[3], row[4])));
        foreach (var (scenery, item, title, text) in s_all)
            book.Add("pictures", bundle => bundle.Add($"{scenery.Name}.png", Notice(scenery, item, title, text)));
    }

    /// <summary>
    /// The look holds a drawing and no tint, so the item appears in its own colours. The numbers
    /// 170 and 230 are the baselines of the two lines.
    /// </summary>
    static byte[] Notice(Scenery scenery, string item, string title, string text) =>
        Posters.Png(Width, Height, scenery, [Placards.Item([item], ItemSize)], canvas =>
        {
            Placards.DrawTitle(canvas, title, 170);
            Placards.DrawText(canvas, text, 230);
        });

    // The game writes the text. Passing an empty callback darkens the side behind it.
    static byte[] Banner(string mood, string skyline, string item) => Posters.Png(BannerWidth, BannerHeight,
        Placards.SceneryOf(item, mood, skyline), [Placards.Item([item], ItemSize)], static _ => { });
}
