/*
 * Checks that what one player does reaches another player on the same realm. The own player acts
 * through a real client, while the other session is moved by the test, which sends its packets by
 * hand. In the two list tests, the window opens first and the other player acts afterwards, so the
 * new text can only come from an update of the open window. ShareGuild needs both players in the
 * realm, and StandBeside has to follow the talk to the NPC, because it copies the NPC of that
 * moment.
 */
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

        var parties = GameInTown.Realm.Get<PartyAnswers>();
        // Two parties of four take eight of the fourteen simulated players. The second search runs
        // after the first party is full.
        foreach (var player in (Session[])[OwnSession, Other.Session])
            foreach (var member in parties.FindCandidates(player).Take(MEMBERS)) parties.AddMember(player, member);
        // The members follow, so only six simulated players stay in town.
        GameInTown.Realm.World.Warp(Other.Session, World.HUNTING_GROUND);
        Other.Send(PacketCode.WORLD_LOADED);
        GameInTown.Warp(World.HUNTING_GROUND, 68, 130);
        GameInTown.Command("event hold").WaitUntil(() => OwnSession.Person?.Map.Number == EventMaps.CHAOS_HOLD);
        GameInTown.Step(1);
        Assert.Equal(FIGHTERS, GameInTown.Realm.World.On(OwnSession.Person!.Map).OfType<Person>().Count());
    }

    [Fact]
    public void The_open_list_of_the_guilds_fighters_shows_new_registrations()
    {
        const int OWN_GUILD = 5;

        GameInTown.Command("beacons signed");
        ShareGuild();
        var keeper = GameInTown.Step(1).Locate<UIArkaWarNPC>().Click($"_tabs{OWN_GUILD}");
        GameInTown.Step(0.5);
        // Without this check, the last one could pass because the name was listed from the start.
        Assert.DoesNotContain(Other.Session.Character.Name, keeper.Texts);
        StandBeside();
        Other.Send(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER);
        GameInTown.Step(0.5);
        Assert.Contains(Other.Session.Character.Name, keeper.Texts);
    }

    [Fact]
    public void The_open_list_of_the_sieges_guilds_shows_pennants_that_another_player_hands_in()
    {
        const ushort CLERK = 52;
        const int GUILD_LIST = 2, PENNANTS = 77;

        ShareGuild();
        GameInTown.TalkTo(CLERK);
        GameInTown.Step(1);
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_REGISTER);
        GameInTown.Step(0.5);
        GameInTown.Accept();
        var clerk = GameInTown.Step(0.5).Locate<UICastleSiegeNPC>().Tab(GUILD_LIST);
        StandBeside();
        // The packet below carries just a number, so the pennants must already be in the bags.
        Other.Session.Bags.Give(new Thing(Item.Pennant, PENNANTS));
        Other.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, static packet => packet.AddInt32(PENNANTS));
        GameInTown.Step(0.5);
        // The texts are compared as a whole, so one of them has to be exactly "77".
        Assert.Contains($"{PENNANTS}", clerk.Texts);
    }

    /// <summary>Adds the other player to the player's guild, which is created if necessary.</summary>
    void ShareGuild()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        guilds.Join(guilds.GetOrCreate(OwnSession), Other.Session.Person!);
    }

    /// <summary>Lets the other player talk to the same NPC as the player.</summary>
    void StandBeside()
    {
        Other.Session.CurrentNpc = OwnSession.CurrentNpc;
        GameInTown.Realm.World.Teleport(Other.Session.Person!, OwnSession.Person!.Place);
    }
}
