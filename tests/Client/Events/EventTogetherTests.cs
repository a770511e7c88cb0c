using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class EventTogetherTests : TwoPlayers
{
    [Fact]
    public void An_event_has_all_its_people_though_half_the_town_is_out_hunting()
    {
        var parties = Town.Realm.Get<PartyAnswers>();
        foreach (var player in (Session[])[Own, Other.Session])
            foreach (var friend in parties.Free(player).Take(4)) parties.Take(player, friend);
        Town.Realm.World.Warp(Other.Session, World.HUNTING_GROUND);
        Other.Send(PacketCode.WORLD_LOADED);
        Town.Warp(2, 68, 130);
        Town.Command("event hold").Until(() => Own.Person?.Map.Number == Grounds.CHAOS_HOLD);
        Town.Step(1);
        Assert.Equal(10, Town.Realm.World.On(Own.Person!.Map).OfType<Person>().Count());
    }

    [Fact]
    public void Who_looks_at_the_lists_of_a_war_sees_what_another_of_the_guild_adds()
    {
        const ushort CLERK = 52;

        var (realm, guilds) = (Town.Realm, Town.Realm.Get<Guilds>());
        Town.Command("beacons signed");
        guilds.Join(guilds.Of(Own)!, Other.Session.Person!);
        var keeper = Town.Step(1).Look<UIArkaWarNPC>().Click("_tabs5");
        Town.Step(0.5);
        Assert.DoesNotContain(Other.Session.Character.Name, keeper.Texts);
        StandBeside();
        Other.Send(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER);
        Town.Step(0.5);
        Assert.Contains(Other.Session.Character.Name, keeper.Texts);

        Town.TalkTo(CLERK);
        Town.Step(1);
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_REGISTER);
        Town.Step(0.5);
        Town.Accept();
        var clerk = Town.Step(0.5).Look<UICastleSiegeNPC>().Tab(2);
        StandBeside();
        Other.Session.Bags.Give(new Thing(Item.Pennant, 77));
        Other.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, static packet => packet.AddInt32(77));
        Town.Step(0.5);
        Assert.Contains("77", clerk.Texts);

        void StandBeside()
        {
            Other.Session.TalksTo = Own.TalksTo;
            realm.World.Put(Other.Session.Person!, Own.Person!.Place);
        }
    }
}
