/*
 * Tests the films that the server starts, their subtitles and the decoder behind them. A film
 * begins through a talk, a command or a packet, and the tests then advance the game's clock and
 * watch the UICinematicManager. Reports counts two packets to the server, one when a film is
 * received and one when it is over, and each film must add exactly one of both.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class CinematicTests
{
    const ushort FISHER = 312;

    /// <summary>How many films the client has reported as received, and how many as over.</summary>
    static (int Received, int Over) Reports(TestGame game) =>
        (game.CountSent(PacketCode.CINEMATIC_RECEIVED), game.CountSent(PacketCode.CINEMATIC_SKIP));

    [Fact]
    public void The_fishers_film_plays_once_with_subtitles()
    {
        using var game = TestGame.InTown();
        game.TalkTo(FISHER);
        game.Step(1);
        var cinema = game.Locate<UICinematicManager>();
        // A request for the film that is playing does not restart it.
        game.Command("film");
        Assert.Equal("Long ago, the sea lay here.", cinema.Text("_subtitlesText"));
        // One second in, the button is still hidden. The test that skips a film waits 2.5 seconds
        // before it clicks.
        Assert.False(cinema.Find<Button>("_skipButton").Visible);
        game.WaitUntil(() => cinema.Text("_subtitlesText").StartsWith("But not"), 15);
        game.WaitUntil(() => !cinema.IsShown, 6);
        // Only the first talk starts the film.
        game.Player.Report(Talveria.Realm.Deed.TALK, FISHER);
        game.Step(1);
        // Neither the second request nor the repeated talk may add to the counts.
        Assert.Equal((1, 1), Reports(game));
        // The end of the film also releases the bundle it came from.
        Assert.Null(AssetManager.GetAssetBundle("cinematic_ebb"));
    }

    [Fact]
    public void The_end_of_a_film_is_reported_once_even_if_it_was_skipped_or_missing()
    {
        using var game = TestGame.InTown();
        game.Command("film").Step(2.5);
        var cinema = game.Locate<UICinematicManager>().Click("_muteButton").Click("_skipButton");
        game.Command("film").Step(0.5);
        // The mute chosen during the first film still applies to the second.
        Assert.True(cinema.Find<VideoPlayer>("_videoPlayer") is { IsPlaying: true, Mute: true });
        game.PressKey(Key.Escape);
        // Long enough for the skipped film to have reached its natural end, which must not be
        // reported again.
        game.Step(20);
        Assert.Equal((2, 2), Reports(game));
        Assert.Null(UIWindow.EscapeWindow);

        // No film has this name, yet it is reported as received and over like any other.
        game.Receive(PacketCode.CINEMATIC_PLAY, packet => packet.AddString("../Ebb"));
        game.Step(1);
        Assert.Equal((3, 3), Reports(game));
        Assert.False(cinema.IsShown);
        // The connect server is not asked for the missing film, because it may be offline.
        Assert.DoesNotContain(game.SentCSS, static packet => packet.Code == PacketCodeCSS.BUNDLE_DATA);
    }

    [Fact]
    public void The_character_does_not_move_during_a_film()
    {
        using var game = TestGame.InTown();
        SettingsManager.Change(SettingId.MovementTypeNew, Movement.STICK);
        game.Command("film").Step(1);
        // Taken once the film runs, so that earlier movement does not count.
        var place = ViewportManager.Me!.Position;
        Game.Input.Set(Key.W, true);
        game.Step(1);
        Assert.Equal(place, ViewportManager.Me.Position);
        // W is still held down, so the character starts to walk as soon as the film ends. This
        // proves that the film blocked the movement and not the settings.
        game.PressKey(Key.Escape);
        game.WaitUntil(() => ViewportManager.Me.Position != place, 2);
    }

    /// <summary>
    /// A valid line has a start, an end and the number of a text, separated by tabs. The remark,
    /// the line without times and the one with too few columns are dropped, and reading goes on
    /// after them.
    /// </summary>
    [Fact]
    public void Malformed_subtitles_are_skipped() =>
        Assert.Equal([new(1.5, 3, 700)], SubtitleData.Read("// remark\nsoon\tlater\t1\n00:00:01.5\t00:00:03\t700\n00:01\n"));

    [Fact]
    public void Invalid_and_overlong_films_are_refused()
    {
        var file = Talveria.Engine.Assets.BuiltIn!.Find("LogoFilm", AssetKind.Film)!.Read();
        Assert.InRange(new VideoClip(file).Length, 0.9, 1);
        // The duration is a 24-bit number of milliseconds. With 0xFF in its highest byte, one
        // frame lasts at least 16,711,680 ms, more than four and a half hours.
        byte[] endless = [.. file];
        // The highest byte of the first frame's duration.
        endless[file.AsSpan().IndexOf("ANMF"u8) + 22] = 0xFF;
        foreach (var bad in new[] { [], file[..40], endless }) Assert.Throws<InvalidDataException>(() => new VideoClip(bad));
    }
}
