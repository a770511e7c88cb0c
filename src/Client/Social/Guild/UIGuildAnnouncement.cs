/*
 * Shows a guild announcement for as long as the server asks. HandleDisplay fills the banner from a
 * packet and starts HideAfter, which hides it when the time is up. A new announcement replaces the
 * one on show and starts the countdown again.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>A banner at the top of the screen with the guild master's announcement.</summary>
public sealed class UIGuildAnnouncement : Panel
{
    [InGameplayScene(Dock.TopLane, HudOrder.GuildAnnouncement)] static UIGuildAnnouncement Part() => new() { Visible = false };

    Emblem _emblem = null!;
    Label _text = null!;

    protected override Element Layout() => new HudPanel
    {
        Width = 432,
        TakesPointer = false,
        Children = [new Row { Gap = Theme.WideGap, Children = [_emblem = new(), _text = new Label { Look = Look.Value, Lines = 4, IsPlainText = true, Grow = 1 }] }],
    };

    protected override void OnCreate() => On(PacketCode.GUILD_ANNOUNCEMENT_DISPLAY, HandleDisplay);

    void HandleDisplay(InPacket packet)
    {
        var text = packet.GetString();
        var seconds = packet.GetFloat();
        // Ends the countdown of the previous announcement, which would otherwise hide this one too
        // early.
        StopRoutines();
        _text.Text = text;
        _text.Color = DatabaseManager.GetColor(ItemColorType.ANCIENT);
        // An empty text hides a banner that is still on show.
        Visible = text != "";
        // Without guild data the sprite is null, and the text then stands without an emblem.
        _emblem.Sprite = GuildManager.GetGuildInfo()?.EmblemSprite;
        _emblem.Visible = _emblem.Sprite is not null;
        Run(HideAfter(seconds));
    }

    /// <summary>Waits in real time, regardless of the game speed.</summary>
    IEnumerator<Wait> HideAfter(float seconds)
    {
        yield return Wait.RealSeconds(seconds);
        Visible = false;
    }

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.Command("found").Open<UIGuild>().Click("_announcementButton").Driver.Locate<UIGuildAnnouncementEditor>().Click("_confirmButton")
            .Driver.Locate<UIGuildAnnouncement>();
}
