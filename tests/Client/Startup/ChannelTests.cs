using Talveria.Client.Commerce;
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>The way from one channel to another, out of the world.</summary>
public sealed class ChannelTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Sight Open()
    {
        Channels.RequestChannelWindow.Invoke();
        return _game.Look<UIChannel>();
    }

    /// <summary>
    /// Lets the connect server tell of zones with groups, each of two channels with some mirrors. The first channel of group 2 has the
    /// number 21, and the third mirror there the port 203.
    /// </summary>
    void Tell(params (string Zone, (byte Id, string Name, bool ForSubscribers, byte Mirrors)[] Groups)[] zones)
    {
        const byte COMMON = 1;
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
    public void The_character_moves_to_the_other_channel_and_back()
    {
        for (var goal = 1; goal >= 0; goal--)
        {
            var window = Open();
            // The channel on which the character already is cannot be chosen.
            Assert.Equal(goal, window.Shown<UIChannelItem>().FindIndex(static row => row.IsUsable));
            window.Click("_selectButton");
            Assert.Equal($"Do you want to move to {(goal == 1 ? "Flood" : "Ebb")}?", _game.LastBox);
            _game.Accept();
            _game.Step();
            _game.ComeBack();
            Assert.Equal((false, _game.Realm.GameServers[goal]), (window.IsShown, _game.Player.Server));
        }
    }

    [Fact]
    public void A_list_that_does_not_come_is_asked_for_again()
    {
        _game.Realm.ConnectServer.IsSilent = true;
        var window = Open();
        _game.Step(5);
        _game.Realm.ConnectServer.IsSilent = false;
        // After ten silent seconds the game hangs up, and asks anew on the next link.
        _game.Step(12);
        Assert.NotEmpty(window.Shown<UIChannelItem>());
    }

    [Fact]
    public void A_channel_of_several_mirrors_asks_for_one()
    {
        var window = Open();
        Tell(("Talveria", [(2, "Tides", false, 3)]));
        window.Click("_selectButton");
        _game.Click(_game.Look<UIChannel>().Shown<UIChannelMirrorItem>()[2]);
        window.Click("_mirrorSelectButton");
        _game.Accept();
        var packet = _game.LastSent(PacketCode.CHANNEL_SELECT);
        Assert.Equal((21u, 203), (packet.GetUInt32(), packet.GetUInt16()));
    }

    [Fact]
    public void Groups_whose_names_have_no_room_side_by_side_stand_in_a_list()
    {
        var window = Open();
        string[] names = ["Beginners", "Advanced", "Free fight", "Golden", "Castle", "Arena"];
        Tell(("Talveria", [.. names.Select(static (name, place) => ((byte)(place + 1), name, false, (byte)1))]));
        Assert.False(window.Find<Tabs>("_groupTabs").IsOn);
        window.Find<DropDown>("_groupList").Selected = 5;
        window.Click("_selectButton");
        Assert.Equal("Do you want to move to Arena 1?", _game.LastBox);
    }

    [Fact]
    public void A_group_for_subscribers_opens_as_soon_as_the_player_is_one()
    {
        var window = Open();
        Tell(("Talveria", [(2, "Tides", false, 1), (3, "Pearls", true, 1)]));
        window.Tab(1);
        Assert.False(window.Find<Button>("_selectButton").IsOn);
        window.Click("_subscriptionButton").Click("_subscribeButton");
        _game.Look<UISubscription>().Click("0/_buyButton");
        _game.Accept();
        Assert.True(_game.CheckOut());
        _game.Step(3);
        window.Click("_selectButton");
        Assert.Equal("Do you want to move to Pearls 1?", _game.LastBox);
    }
}
