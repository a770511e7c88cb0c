using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class EventTogetherTests : TwoPlayers
{
    [Fact]
    public void An_event_has_all_its_fighters_even_if_many_simulated_players_are_in_parties()
    {
        const int FIGHTERS = 10, MEMBERS = 4;

        var parties = Town.Realm.Get<PartyAnswers>();
        foreach (var player in (Session[])[Own, Other.Session])
            foreach (var member in parties.Free(player).Take(MEMBERS)) parties.Take(player, member);
        Town.Realm.World.Warp(Other.Session, World.HUNTING_GROUND);
        Other.Send(PacketCode.WORLD_LOADED);
        Town.Warp(World.HUNTING_GROUND, 68, 130);
        Town.Command("event hold").Until(() => Own.Person?.Map.Number == Grounds.CHAOS_HOLD);
        Town.Step(1);
        Assert.Equal(FIGHTERS, Town.Realm.World.On(Own.Person!.Map).OfType<Person>().Count());
    }

    [Fact]
    public void The_open_list_of_the_guilds_fighters_shows_new_registrations()
    {
        const int OWN_GUILD = 5;

        Town.Command("beacons signed");
        ShareGuild();
        var keeper = Town.Step(1).Look<UIArkaWarNPC>().Click($"_tabs{OWN_GUILD}");
        Town.Step(0.5);
        Assert.DoesNotContain(Other.Session.Character.Name, keeper.Texts);
        StandBeside();
        Other.Send(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER);
        Town.Step(0.5);
        Assert.Contains(Other.Session.Character.Name, keeper.Texts);
    }

    [Fact]
    public void The_open_list_of_the_sieges_guilds_shows_pennants_that_another_player_hands_in()
    {
        const ushort CLERK = 52;
        const int GUILD_LIST = 2, PENNANTS = 77;

        ShareGuild();
        Town.TalkTo(CLERK);
        Town.Step(1);
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_REGISTER);
        Town.Step(0.5);
        Town.Accept();
        var clerk = Town.Step(0.5).Look<UICastleSiegeNPC>().Tab(GUILD_LIST);
        StandBeside();
        Other.Session.Bags.Give(new Thing(Item.Pennant, PENNANTS));
        Other.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, static packet => packet.AddInt32(PENNANTS));
        Town.Step(0.5);
        Assert.Contains($"{PENNANTS}", clerk.Texts);
    }

    /// <summary>Adds the other player to the player's guild, which is created if necessary.</summary>
    void ShareGuild()
    {
        var guilds = Town.Realm.Get<Guilds>();
        guilds.Join(guilds.Provide(Own), Other.Session.Person!);
    }

    /// <summary>Lets the other player talk to the same NPC as the player.</summary>
    void StandBeside()
    {
        Other.Session.TalksTo = Own.TalksTo;
        Town.Realm.World.Put(Other.Session.Person!, Own.Person!.Place);
    }
}
