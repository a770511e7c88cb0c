using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class DuelTogetherTests : TwoPlayers
{
    [Fact]
    public void A_duel_can_be_refused_or_accepted()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, NO);
        Assert.Contains("Bertram does not want to fight.", Town.Look<UIChat>().Tab((int)ChatType.System).Texts);

        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Other.Send(PacketCode.WORLD_LOADED);
        Town.Until(() => Town.Look("UIUpperTimer").IsShown);
        Assert.Equal("Corva: 0<br>Bertram: 0", Town.Look("UIUpperTimer").Text("_descriptionText"));
        Assert.Contains("Click your opponent; the first to fall twice loses.", Town.Look<UIChat>().Tab((int)ChatType.System).Texts);
        Assert.Equal(Own.Index, Other.Last(PacketCode.DUEL_START).GetUInt32());
    }

    [Fact]
    public void A_player_who_arrives_after_the_start_of_a_duel_has_a_coloured_ring()
    {
        Other.Send(PacketCode.DUEL_REQUEST, packet => packet.AddUInt32(Own.Index));
        Town.Step(0.5).Look<UIPlayerRequest>().Click("_acceptButton");
        Other.Send(PacketCode.WORLD_LOADED);
        Assert.Null(Own.Person);
        Town.Realm.Step(6);
        Town.AwaitMap(Grounds.DRY_DOCK);
        Town.Until(() => ViewportManager.Me!.HasProjector(EntityProjectorId.PvP), 5);
    }

    [Fact]
    public void A_player_who_accepts_a_duel_is_told_that_the_other_has_left()
    {
        Other.Send(PacketCode.DUEL_REQUEST, packet => packet.AddUInt32(Own.Index));
        Other.Session.Close();
        Town.Step(0.5).Look<UIPlayerRequest>().Click("_acceptButton");
        Assert.Contains("Bertram has left.", Town.Step(0.5).Look<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void A_player_is_told_that_the_opponent_cannot_come()
    {
        Choose("Duel");
        Town.Realm.World.Kill(Other.Session.Person!);
        Answer(PacketCode.DUEL_ANSWER, YES);
        Assert.Contains("Your opponent cannot come just now.", Town.Look<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void The_winner_sees_the_whole_banner_although_the_loser_leaves_earlier()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Other.Send(PacketCode.WORLD_LOADED);
        var duel = Town.Realm.Get<Ring>().Bout!;
        var world = Town.Realm.World;
        for (var points = 1; points <= 2; points++)
        {
            // The first round begins after 5 seconds, the second one 3 seconds after the death.
            Town.Step(points == 1 ? 6 : 3.3);
            Other.Send(PacketCode.WORLD_LOADED);
            world.Kill(Other.Session.Person!);
            Assert.Equal(points, duel.Score[0]);
        }
        // The loser returns to town after 4.5 seconds, the winner after 7.
        Town.Step(3);
        Assert.Equal(Grounds.DRY_DOCK, Other.Session.Character.World);
        Town.Step(2);
        Assert.Equal(World.TOWN, Other.Session.Character.World);
        Assert.True(TestGame.IsOpen<UIPVPMessage>());
        Assert.Equal(Grounds.DRY_DOCK, Own.Person?.Map.Number);

        Town.Until(() => Own.Person?.Map.Number == World.TOWN, 5);
    }

    [Fact]
    public void Simulated_players_are_hidden_in_town_while_they_duel()
    {
        var tolvar = Town.Realm.World.Townsfolk.First(static person => person.Name == "Tolvar");
        var view = Own.Person!.InView;
        Town.Realm.World.Put(Own.Person, tolvar.Place);
        Town.Step(0.5);
        Assert.Contains(tolvar, view);
        Town.Realm.Get<CommandAnswers>().Obey(Other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Town.Step(0.5);
        Assert.DoesNotContain(tolvar, view);
        Town.Realm.Leave(Other.Session);
        Town.Step(0.5);
        Assert.Contains(tolvar, view);
    }

    [Fact]
    public void A_spectator_of_a_duel_can_neither_attack_nor_heal()
    {
        var ring = Town.Realm.Get<Ring>();
        var blows = Town.Realm.Get<Blows>();
        Town.Realm.Get<CommandAnswers>().Obey(Other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Town.Step(0.5);
        Other.Send(PacketCode.WORLD_LOADED);
        ring.Watch(Own);
        Town.AwaitMap(Grounds.DRY_DOCK);
        Town.Step(6);
        var friend = Other.Session.Person!;
        var enemy = ring.Bout!.Fighters.Single(static one => one.Player is null).Person!;
        Assert.True(blows.CanMeet(friend, enemy));
        Assert.False(blows.CanMeet(Own.Person!, enemy));
        Assert.False(blows.CanMeet(friend, Own.Person!));

        friend.Life = 1;
        Town.Realm.Get<AttackAnswers>().Attack(Own.Person!, SkillInfo.Of(SkillDef.HEAL), rank: 1, friend, aim: friend.Place, motion: 0);
        Town.Step(0.1);
        Assert.InRange(friend.Life, 0, 1);

        // Several attacks show only one message with the reason.
        AttackManager.IsPVP = true;
        for (var attack = 0; attack < 2; attack++) Town.Until(() => AttackManager.ProcessAttack(enemy.Index, false, AttackManager.NoPoint));
        Town.Step(0.5);
        Assert.Single(Town.Look<UIChat>().Tab((int)ChatType.System).Texts, static line => line.Contains("neither harm nor help"));
    }
}
