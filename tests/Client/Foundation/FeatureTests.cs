/*
 * Runs the client in a simulated online game and checks how packets and client state meet.
 * Received feature packets decide which nodes are destroyed, both those already in the scene and
 * those added later. Changed chat flags go the other way, into the preferences and out in a
 * packet.
 */
using Talveria.Client.Social;

namespace Talveria.Tests.Client;

public class FeatureTests
{
    [Fact]
    public void Elements_of_disabled_features_are_destroyed_now_and_when_created_later()
    {
        using var game = TestGame.Online();
        static Node Add(FeatureId feature) => Game.Root.Add(new Node(feature.ToString(), new FeatureElement(feature)));
        var trade = Add(FeatureId.Trade);
        var pandora = Add(FeatureId.Pandora);
        var tournament = Add(FeatureId.Tournament);
        Assert.False(FeatureManager.IsFeatureDisabled(FeatureId.Trade));

        // The two extra bytes at the end must not be read as feature 0.
        game.Receive(PacketCode.FEATURE_MANAGER, packet => packet
            .AddInt32((int)FeatureId.Trade).AddInt32((int)FeatureId.Pandora).AddUInt16(0));
        Assert.True(trade.IsDestroyed);
        Assert.True(pandora.IsDestroyed);
        Assert.False(tournament.IsDestroyed);
        Assert.True(Add(FeatureId.Trade).IsDestroyed);

        var part = Game.Root.Add(new Node("part"));
        // With IsSelfDestroy off, the element destroys the nodes in Objects and leaves its own
        // node standing.
        var kept = Game.Root.Add(new Node("kept", new FeatureElement(FeatureId.Pandora) { IsSelfDestroy = false, Objects = [part] }));
        Assert.Equal((true, false), (part.IsDestroyed, kept.IsDestroyed));

        // A packet without ids replaces the earlier list, so Trade counts as enabled again.
        game.Receive(PacketCode.FEATURE_MANAGER);
        Assert.False(Add(FeatureId.Trade).IsDestroyed);
    }

    [Fact]
    public void Chat_flags_are_saved_and_sent()
    {
        using var game = TestGame.Online();
        LiveSettingFlag.UpdateFlag(LiveSettingFlag.CHAT_NORMAL_FLAG, true);
        LiveSettingFlag.UpdateFlag(LiveSettingFlag.CHAT_WHISPER_FLAG, true);
        Assert.Equal(LiveSettingFlag.CHAT_NORMAL_FLAG | LiveSettingFlag.CHAT_WHISPER_FLAG, game.LastSent(PacketCode.LIVE_GAME_SETTINGS).GetUInt32());
        // The combined flags are stored as one decimal number in text form.
        Assert.Equal("5", Prefs.GetText("LiveSetting"));
        Assert.True(LiveSettingFlag.IsChatFlag((byte)ChatType.Whisper));
        Assert.False(LiveSettingFlag.IsChatFlag((byte)ChatType.Party));
        Assert.False(LiveSettingFlag.IsChatFlag((byte)ChatType.SystemSimple));
        // Text that is not a number reads as no flags instead of throwing.
        Prefs.Set("LiveSetting", "many");
        Assert.Equal(0u, LiveSettingFlag.Flag);
    }
}
