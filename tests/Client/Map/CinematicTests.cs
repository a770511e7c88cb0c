using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class CinematicTests
{
    const ushort FISHER = 312;

    /// <summary>How often the server has heard that a film was received, and that one is over.</summary>
    static (int Received, int Over) Told(TestGame game) =>
        (game.CountSent(PacketCode.CINEMATIC_RECEIVED), game.CountSent(PacketCode.CINEMATIC_SKIP));

    [Fact]
    public void The_old_fisher_tells_his_tale_once_with_subtitles()
    {
        using var game = TestGame.InTown();
        game.TalkTo(FISHER);
        game.Step(1);
        var cinema = game.Look<UICinematicManager>();
        // The film that is shown does not begin again.
        game.Command("film");
        Assert.Equal("Long ago, the sea lay here.", cinema.Text("_subtitlesText"));
        Assert.False(cinema.Find<Button>("_skipButton").Visible);
        game.Until(() => cinema.Text("_subtitlesText").StartsWith("But not"), 15);
        game.Until(() => !cinema.IsShown, 6);
        // The fisher tells it only at the first talk.
        game.Player.Did(Talveria.Realm.Deed.TALK, FISHER);
        game.Step(1);
        Assert.Equal((1, 1), Told(game));
        Assert.Null(AssetManager.GetAssetBundle("cinematic_ebb"));
    }

    [Fact]
    public void The_server_hears_once_that_a_film_is_over_though_it_was_skipped_left_or_missing()
    {
        using var game = TestGame.InTown();
        game.Command("film").Step(2.5);
        var cinema = game.Look<UICinematicManager>().Click("_muteButton").Click("_skipButton");
        game.Command("film").Step(0.5);
        Assert.True(cinema.Find<VideoPlayer>("_videoPlayer") is { IsPlaying: true, Mute: true });
        game.Strike(Key.Escape);
        game.Step(20);
        Assert.Equal((2, 2), Told(game));
        Assert.Null(UIWindow.EscapeWindow);

        game.Receive(PacketCode.CINEMATIC_PLAY, packet => packet.AddString("../Ebb"));
        game.Step(1);
        Assert.Equal((3, 3), Told(game));
        Assert.False(cinema.IsShown);
        // The connect server, which might know of further films, is not asked, for it may be away.
        Assert.DoesNotContain(game.SentCSS, static packet => packet.Code == PacketCodeCSS.BUNDLE_DATA);
    }

    [Fact]
    public void Nobody_walks_off_behind_a_film()
    {
        using var game = TestGame.InTown();
        SettingsManager.Change(SettingId.MovementTypeNew, Movement.STICK);
        game.Command("film").Step(1);
        var place = ViewportManager.Me!.Position;
        Game.Input.Set(Key.W, true);
        game.Step(1);
        Assert.Equal(place, ViewportManager.Me.Position);
        game.Strike(Key.Escape);
        game.Until(() => ViewportManager.Me.Position != place, 2);
    }

    [Fact]
    public void A_bad_subtitle_costs_no_other() =>
        Assert.Equal([new(1.5, 3, 700)], SubtitleData.Read("// remark\nsoon\tlater\t1\n00:00:01.5\t00:00:03\t700\n00:01\n"));

    [Fact]
    public void A_film_that_is_no_film_or_too_long_is_refused()
    {
        var file = Talveria.Engine.Assets.BuiltIn!.Find("LogoFilm", AssetKind.Film)!.Read();
        Assert.InRange(new VideoClip(file).Length, 0.9, 1);
        byte[] endless = [.. file];
        // The highest byte of the time for which the first picture shows.
        endless[file.AsSpan().IndexOf("ANMF"u8) + 22] = 0xFF;
        foreach (var bad in new[] { [], file[..40], endless }) Assert.Throws<InvalidDataException>(() => new VideoClip(bad));
    }
}
