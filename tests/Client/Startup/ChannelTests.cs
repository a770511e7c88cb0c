/*
 * Opens the channel window of a running game in town and checks what selecting a channel leads to.
 * Open raises the request for the window, which the realm's connect server can answer with its own
 * list. SendChannels then replaces that list where a test needs certain groups, mirrors or
 * subscriber channels. The tests end at the confirmation message, the sent packet or the
 * reconnection to the other game server. The test framework creates the class anew for each test,
 * so no game state passes between tests through the field.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>Changes the channel from within the world.</summary>
public sealed class ChannelTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Open()
    {
        Channels.RequestChannelWindow.Invoke();
        return _game.Locate<UIChannel>();
    }

    /// <summary>
    /// Sends a channel list from the connect server. Each group has two channels, with the given number of mirrors. The first channel of
    /// group 2 has id 21, and its third mirror has port 203.
    /// </summary>
    void SendChannels(params (string Zone, (byte Id, string Name, bool ForSubscribers, byte Mirrors)[] Groups)[] zones)
    {
        const byte COMMON = 1;
        // The packet is nested: each count is written just before its entries, so a count that
        // differs from its loop would shift everything read after it.
        _game.ReceiveCSS(PacketCodeCSS.CHANNEL_LIST, packet =>
        {
            packet.AddUInt8((byte)zones.Length);
            for (var zone = 0; zone < zones.Length; zone++)
            {
                packet.AddInt32(zone + 1).AddString(zones[zone].Zone).AddUInt8((byte)zones[zone].Groups.Length);
                foreach (var (id, name, forSubscribers, mirrors) in zones[zone].Groups)
                {
                    packet.AddUInt32(id).AddString(name).AddBool(forSubscribers).AddUInt8(2);
                    for (var channel = 1; channel <= 2; channel++)
                    {
                        // The second channel of group 2 gets id 2 * 10 + 2 = 22.
                        packet.AddInt32(id * 10 + channel).AddString($"{name} {channel}").AddFloat(0.5f).AddString("#00ff00").AddBool(false).AddUInt8(COMMON);
                        packet.AddUInt8(mirrors);
                        for (var mirror = 1; mirror <= mirrors; mirror++)
                            packet.AddInt32(mirror).AddString($"Mirror {mirror}").AddString("nowhere").AddUInt16((ushort)(id * 100 + mirror)).AddBool(false);
                    }
                }
            }
        });
        _game.Step(0.3);
    }

    [Fact]
    public void The_player_can_change_to_another_channel_and_back()
    {
        // The player starts on server 0, so the first round moves to server 1 and the second
        // returns. FindIndex gives the first usable row: 1 while row 0 is the current channel,
        // then 0.
        for (var target = 1; target >= 0; target--)
        {
            var window = Open();
            // The current channel cannot be selected.
            Assert.Equal(target, window.Shown<UIChannelItem>().FindIndex(static row => row.IsUsable));
            window.Click("_selectButton");
            Assert.Equal($"Do you want to move to {(target == 1 ? "Flood" : "Ebb")}?", _game.LastPopUpText);
            _game.Accept();
            _game.Step();
            _game.AwaitReconnect();
            Assert.Equal((false, _game.Realm.GameServers[target]), (window.IsShown, _game.Player.Server));
        }
    }

    [Fact]
    public void The_channel_list_is_requested_again_if_no_answer_comes()
    {
        // The silence must begin before the window opens, or its first request would be answered.
        _game.Realm.ConnectServer.IsSilent = true;
        var window = Open();
        _game.Step(5);
        // The realm answers again after 5 seconds, and the next 12 reach second 17, so the repeat
        // at 15 seconds finds a server that replies.
        _game.Realm.ConnectServer.IsSilent = false;
        // The window repeats its request after 15 seconds.
        _game.Step(12);
        Assert.NotEmpty(window.Shown<UIChannelItem>());
    }

    [Fact]
    public void The_player_selects_one_of_several_mirrors()
    {
        var window = Open();
        SendChannels(("Talveria", [(2, "Tides", false, 3)]));
        window.Click("_selectButton");
        _game.Click(_game.Locate<UIChannel>().Shown<UIChannelMirrorItem>()[2]);
        window.Click("_mirrorSelectButton");
        _game.Accept();
        var packet = _game.LastSent(PacketCode.CHANNEL_SELECT);
        // Index 2 is the third mirror, so the packet must name channel 21 and then port 2 * 100 +
        // 3 = 203.
        Assert.Equal((21u, 203), (packet.GetUInt32(), packet.GetUInt16()));
    }

    [Fact]
    public void Groups_appear_in_a_drop_down_list_if_their_tabs_do_not_fit()
    {
        var window = Open();
        string[] names = ["Beginners", "Advanced", "Free fight", "Golden", "Castle", "Arena"];
        SendChannels(("Talveria", [.. names.Select(static (name, index) => ((byte)(index + 1), name, false, (byte)1))]));
        Assert.False(window.Find<Tabs>("_groupTabs").IsOn);
        // The index starts at 0, so 5 picks the sixth group, Arena, whose first channel is the one
        // offered.
        window.Find<DropDown>("_groupList").Selected = 5;
        window.Click("_selectButton");
        Assert.Equal("Do you want to move to Arena 1?", _game.LastPopUpText);
    }

    [Fact]
    public void A_group_for_subscribers_can_be_selected_after_subscribing()
    {
        var window = Open();
        SendChannels(("Talveria", [(2, "Tides", false, 1), (3, "Pearls", true, 1)]));
        // Tab 1 is the second group, Pearls, which is for subscribers.
        window.Tab(1);
        Assert.False(window.Find<Button>("_selectButton").IsOn);
        window.Click("_subscriptionButton").Click("_subscribeButton");
        _game.Locate<UISubscription>().Click("0/_buyButton");
        _game.Accept();
        Assert.True(_game.CheckOut());
        _game.Step(3);
        // The same window is used without reopening it, so it must notice the purchase by itself.
        window.Click("_selectButton");
        Assert.Equal("Do you want to move to Pearls 1?", _game.LastPopUpText);
    }
}
