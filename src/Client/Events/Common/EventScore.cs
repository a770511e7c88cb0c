/*
 * Provides the window, layout and packet subscription that event result windows share. A derived
 * class passes its packet code and prize picture to the constructor, reads the packet in
 * HandleScore, and calls Show. Show sets the pictures, verdict and gains, then opens the window.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The base of the windows that show an event's result: the verdict and the player's gains.</summary>
public abstract class EventScore(UIWindow window, ushort code, ItemArt prize) : Panel
{
    Showpiece _showpiece = null!;
    Label _titleText = null!;
    /// <summary>
    /// RowOf splits each text at the first ": ". A translation without that separator appears whole
    /// as the name, with an empty value.
    /// </summary>
    Rows<(Icon Icon, Caption Text)> _gains = null!;

    protected static UIWindow Window(Caption title, Func<UIWindow, EventScore> content) =>
        new(title, content) { Kind = WindowKind.Dialog, IsResult = true, DisconnectEvent = NetworkManager.OnDisconnect };

    protected abstract void HandleScore(InPacket packet);

    protected override void OnCreate() => On(code, HandleScore);

    protected void Show(bool isSuccess, Caption verdict, Caption experience, Caption coins, Caption points)
    {
        // Sprites 1 and 2 are drawn behind sprite 0.
        _showpiece.Icons[0].Sprite = (isSuccess ? ItemArt.Trophy : ItemArt.Skull).Sprite;
        // After a defeat these two sprites are set to null, so that the coins and prize of an
        // earlier win do not stay behind the skull.
        _showpiece.Icons[1].Sprite = isSuccess ? ItemArt.Coins.Sprite : null;
        _showpiece.Icons[2].Sprite = isSuccess ? prize.Sprite : null;
        _showpiece.Color = isSuccess ? Theme.Amber : default;
        _titleText.Caption = verdict;
        _titleText.Color = ItemColorType.GetColor(isSuccess ? ItemColorType.EXCELLENT : ItemColorType.LOW_LEVEL);
        _gains.Fill([(Icon.Sparkles, experience), (Icon.Coins, coins), (Icon.Medal, points)]);
        window.Show();
    }

    /// <summary>Splits a text such as "Coins: 50" into a name and a right-aligned value.</summary>
    static StatRow RowOf(Icon icon, string line) =>
        line.Split(": ", 2) is [var name, var amount] ? new(name, amount) { Icon = icon } : new(line, "") { Icon = icon };

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_showpiece = new Showpiece(), _titleText = new Label { Look = Look.BossName }) { Height = 162 },
            _gains = new(static gain => RowOf(gain.Icon, gain.Text)) { IsStriped = true },
            Footer.WithCloseButton(window),
        ],
    };
}
