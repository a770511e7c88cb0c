/*
 * Turns the result packets of wars, duels and matches into a banner with a picture, a word and
 * sometimes a sound. Each packet handler translates its own result codes into a PvPBanner number.
 * Show sends that number through Channels.PvPWindowDisplay, and HandleDisplay receives it, fills
 * the banner and opens the window. Opening starts the timer that hides it again.
 */
using Talveria.Client.Ui;
using static Talveria.Client.Social.PvPBanner;

namespace Talveria.Client.Social;

/// <summary>The large result banner at the end of a war, a duel or a match.</summary>
public sealed class UIPVPMessage(UIWindow window) : Panel
{
    const double SECONDS = 5;

    [InGameplayScene(Dock.Banner)] static UIWindow Window() => new(static window => new UIPVPMessage(window)) { FocusOnShow = false };

    Picture _image = null!;
    Label _word = null!;

    protected override Element Layout() => new Stack
    {
        Size = (540, 204),
        Children =
        [
            _image = new Picture(),
            _word = new Label { Look = Look.StageName.OnScene, Lines = 1, TextAlign = Align.Centre, Place = Place.Along(Corner.Top, (72, 123, 72, 0)) },
        ],
    };

    protected override void OnCreate()
    {
        Listen(Channels.PvPWindowDisplay, HandleDisplay);
        Listen(window.OnStateChangeEvent, open =>
        {
            // A timer left from an earlier opening could otherwise hide the next banner too soon.
            StopRoutines();
            if (!open) return;
            // Windows block the pointer when they open, but players must be able to click the world under the banner.
            window.BlocksPointer = false;
            Later(SECONDS, window.Hide);
        });
        // A war's result byte is used as the banner number without translation, so the WAR
        // constants have to keep the values 1 to 3.
        On(PacketCode.PVP_FINISH, packet => Show(packet.GetUInt8()));
        On(PacketCode.DUEL_END, HandleDuelEnd);
        On(PacketCode.BATTLE_SOCCER_END, HandleBattleSoccerEnd);
        On(PacketCode.LAST_MAN_STANDING_RESULT, HandleLastManStanding);
    }

    void HandleDuelEnd(InPacket packet)
    {
        const byte WON = 1, LOST = 2, DRAWN = 3;

        // A won duel arrives as 1 and becomes banner 4. An unknown code becomes null, which Show
        // ignores.
        Show(packet.GetUInt8() switch { WON => DUEL_VICTORY, LOST => DUEL_DEFEAT, DRAWN => DUEL_DRAW, _ => null });
    }

    void HandleBattleSoccerEnd(InPacket packet)
    {
        // These codes differ from those of a duel: a victory is 0, and 2 has no case here, so it
        // shows no banner.
        const byte WON = 0, LOST = 1, DRAWN = 3, CALLED_OFF = 4;

        Show(packet.GetUInt8() switch
        {
            WON => MATCH_VICTORY,
            LOST => MATCH_DEFEAT,
            DRAWN => MATCH_DRAW,
            CALLED_OFF => MATCH_CALLED_OFF,
            _ => null,
        });
    }

    void HandleLastManStanding(InPacket packet)
    {
        const byte WON = 0, LOST = 1, PLACED = 3;

        var result = packet.GetUInt8();
        // Only PLACED is followed by an int, the player's place, so it is read in this branch
        // alone. It opens a message box instead of a banner.
        if (result == PLACED) PopUp.Show(T(2396, "Last one standing"), T(2415, "Your place: {0}", packet.GetInt32()));
        else Show(result switch { WON => MATCH_VICTORY, LOST => MATCH_DEFEAT, _ => null });
    }

    void Show(int? banner)
    {
        if (banner is { } number) Channels.PvPWindowDisplay.Invoke(number);
    }

    void HandleDisplay(int banner)
    {
        // Number 5, for example, loads the picture "5", shows the word "Defeat" and plays
        // DuelDefeat.
        _image.LoadSpritePvP($"{banner}");
        _word.Caption = banner switch
        {
            WAR_VICTORY or DUEL_VICTORY or MATCH_VICTORY => T("Victory"),
            WAR_DEFEAT or DUEL_DEFEAT or MATCH_DEFEAT => T("Defeat"),
            WAR_DRAW or DUEL_DRAW or MATCH_DRAW => T("Draw"),
            MATCH_CALLED_OFF => T("Called off"),
            _ => "",
        };
        window.Show();
        // By design, the banners of a match have no sound.
        var sound = banner switch
        {
            WAR_VICTORY => UIClip.BattleVictory,
            WAR_DEFEAT => UIClip.WarDefeat,
            WAR_DRAW or DUEL_DRAW => UIClip.WarHorn,
            DUEL_VICTORY => UIClip.DuelVictory,
            DUEL_DEFEAT => UIClip.DuelDefeat,
            _ => UIClip.None,
        };
        // The clip is found by the name of the enum member, so renaming a member of UIClip changes
        // which clip is requested.
        if (sound != UIClip.None) AudioManager.PlayClip(sound.ToString());
    }

    [Gallery] static Locator Victory(GameDriver driver) => driver.Command("banner 1").Locate<UIPVPMessage>();
    [Gallery] static Locator Defeat(GameDriver driver) => driver.Command("banner 5").Locate<UIPVPMessage>();
}
